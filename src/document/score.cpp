/*
 * Ties the music to those who show it. The music reports edits through Changed, which marks the
 * score as modified, invalidates the page layouts and passes the news on to the listeners. While
 * one listener holds the score, it alone hears of changed pages; what the others miss gathers in
 * pendingChanges_ until ReleaseHold hands it out. The rest keeps the document's settings, gives
 * new parts their starting options and strips templates.
 */
#include "document/score.h"

#include "document/document_actions.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <random>

Score::Identity Score::DrawIdentity() {
    std::random_device random;
    Identity identity;
    for (int32_t& number : identity)
        number = static_cast<int32_t>(random());
    return identity;
}

Score::Score() : music_(std::make_unique<Music>()) {
    music_->AddCallback(*this);
}

Score::~Score() {
    // Undoes the constructor's AddCallback while the music still exists: the members go after this
    // body.
    music_->RemoveCallback(*this);
}

void Score::SetScoreOptions(const ScoreOptions& options, const EditContext& edit) {
    // Recorded before the assignment, while options_ still has the old value. Putting that value
    // back runs through this same method, which then records the one it replaces.
    RecordDocumentValue<ScoreOptions>(edit, options_, [this](const auto& old, const auto& context) {
        SetScoreOptions(old, context);
    });
    edit.Changes().RedrawAllStaves();
    options_ = options;
}

void Score::SetDefaultPartAppearance(const PartAppearance& appearance, const EditContext& edit) {
    if (appearance.Equals(partAppearance_)) return;
    RecordDocumentValue<PartAppearance>(
        edit, partAppearance_,
        [this](const auto& old, const auto& context) { SetDefaultPartAppearance(old, context); });
    partAppearance_ = appearance;
}

void Score::SetPrintSettings(int32_t part, const PrintSettings& settings) {
    if (settings == GetPrintSettings(part)) return;
    printSettings_.Set(PartSelection(part), settings);
}

void Score::SetModified(bool on) {
    // Listeners hear of real changes only, so Changed can call this after every edit that modifies
    // the score.
    if (on == isModified_) return;
    isModified_ = on;
    TellListeners([&](ScoreCallback& listener) { listener.ModifiedChanged(on); });
}

template <typename Tell>
void Score::TellListeners(Tell tell, const ScoreCallback* except) const {
    listeners_.TellAll([&](ScoreCallback& listener) {
        if (&listener != except) tell(listener);
    });
}

void Score::Changed(const EditContext& edit) {
    const ChangedBars& changes = edit.Changes();
    if (changes.ModifiesScore()) SetModified(true);
    // Done before any listener is told, so that one that asks for pages in answer doesn't meet
    // outdated layouts.
    const PageLayouts::PartChanges pages = pages_.Invalidate(edit);
    const auto tellPages = [&](ScoreCallback& listener) {
        for (const auto& [part, change] : pages)
            listener.PagesChanged(part, change);
    };
    if (!holder_) {
        TellListeners([&](ScoreCallback& listener) {
            listener.ScoreChanged(edit);
            tellPages(listener);
        });
        return;
    }

    // The holder learns of the pages at once but gets no ScoreChanged; the other listeners get
    // neither.
    tellPages(*holder_);
    for (const auto& [part, change] : pages) {
        // One entry for each part: two edits of the same part during a hold are merged, and end as
        // a single PagesChanged when it is released.
        const auto pending = std::find_if(pendingChanges_.begin(), pendingChanges_.end(),
                                          [&](const auto& entry) { return entry.first == part; });
        if (pending == pendingChanges_.end())
            pendingChanges_.emplace_back(part, change);
        else
            pending->second.Add(change);
    }
}

void Score::SelectionChanged() {
    TellListeners([](ScoreCallback& listener) { listener.SelectionChanged(); });
}

void Score::PartsChanged() {
    TellListeners([](ScoreCallback& listener) { listener.PartsChanged(); });
}

void Score::TakeHold(ScoreCallback& holder) {
    // There is room for one holder: a second call takes the place of the first.
    holder_ = &holder;
    TellListeners([](ScoreCallback& listener) { listener.RedrawSuspended(true); }, &holder);
}

void Score::ReleaseHold(ScoreCallback& holder) {
    // The list is taken out and the hold ended before anyone is told. A listener that edits the
    // score in answer then goes the usual way through Changed, and the list walked here stays as
    // it is.
    const PageLayouts::PartChanges pending = std::move(pendingChanges_);
    pendingChanges_.clear();
    holder_ = nullptr;
    TellListeners(
        [&](ScoreCallback& listener) {
            listener.RedrawSuspended(false);
            for (const auto& [part, change] : pending)
                listener.PagesChanged(part, change);
        },
        &holder);
}

static bool HasSeveralPlayers(const Music& music, int32_t part) {
    const MusicParts::StaveList& staves = music.GetParts().GetPartStaves(part);
    // Without staves any_of is false at once, so front() isn't called on an empty list.
    return std::ranges::any_of(staves, [&](const Stave* stave) {
        return stave->GetInstrument() != staves.front()->GetInstrument();
    });
}

// What a new dynamic part starts with.
void Score::PartCreated(const EditContext& created) {
    // A context for the new part; of the one passed in, just the part number is used.
    const EditContext edit{PartSelection(created.part), nullptr};
    options_.MakeOverridesForPart(edit.part);
    options_.ResetViewState(edit);

    const auto nameFormat = [&](int32_t ofScore) {
        // A part whose staves share one instrument gets no names; otherwise it takes over the full
        // score's format.
        return HasSeveralPlayers(*music_, edit.part) ? ofScore : ScoreOptions::NoNames;
    };
    options_.SetNameAtStart(nameFormat(options_.GetNameAtStart(kFullScore)), edit);
    options_.SetNameSubsequently(nameFormat(options_.GetNameSubsequently(kFullScore)), edit);
    options_.SetNameAtNewSection(nameFormat(options_.GetNameAtNewSection(kFullScore)), edit);
    options_.SetFirstPageNumber(1, edit);
    options_.SetUseAutoSystemBreaks(true, edit);
    options_.SetAutoSystemBreakRule(ScoreOptions::BreakAtEvents, edit);
    options_.SetAutoSystemBreaksAtRehearsalMarks(true, edit);
    options_.SetAutoSystemBreaksAtTempoText(true, edit);
    options_.SetAutoSystemBreaksAtDoubleBarlines(true, edit);
    options_.SetAutoSystemBreaksAtKeyChanges(true, edit);
    options_.SetAutoSystemBreaksAtMultiRests(false, edit);
    options_.SetMinFullSystemForAutoSystemBreaks(0.5f, edit);
    options_.SetShowMultiRests(true, edit);
    options_.SetUseTacetMultiRests(true, edit);
    options_.SetAutoSplitMultiRests(false, edit);
    options_.SetUseAutoPageBreaks(true, edit);
    options_.SetAutoPageBreaksAtBarRests(true, edit);
    options_.SetAutoPageBreaksAtFinalBarlines(true, edit);
    options_.SetAutoPageBreaksEveryPage(false, edit);
    options_.SetAutoPageBreaksMinBarRests(1, edit);
    options_.SetAutoPageBreaksMinPageFull(0.6f, edit);
    options_.SetPreferLongerRestBeforeAutoPageBreak(true, edit);
    options_.SetPrintBadAutoPageBreaks(true, edit);
    options_.SetBadAutoPageBreaksUseSymbol(false, edit);
    // Comes last, so that whatever the default appearance sets wins over the values above.
    partAppearance_.ApplyToScore(*this, edit);
}

void Score::ConvertToTemplate() {
    const EditContext converting;
    // Searches each bar from its start again after every removal, as the removal changes what
    // there is to walk through. The loop ends when no item of the type is left.
    const auto removeAll = [&](const StaveBase& stave, int type) {
        for (const auto& bar : stave.Bars())
            while (Item* const item = bar->FindItem(type, kBarStart, kBarEnd))
                bar->RemoveItem(*item, converting);
    };
    for (const auto& stave : music_->Staves())
        removeAll(*stave, TypeCode::HighLight);
    removeAll(music_->GetSystemStave(), TypeCode::RehearsalMark);
    options_.SimplifyLayoutOptions();
    options_.SetOriginalProgramVersion(ProgramVersion::Number);
}
