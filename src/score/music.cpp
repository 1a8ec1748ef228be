/*
 * Holds the staves of a score and keeps parts, undo history and observers in step with them. Stave
 * edits mark what they touch in the ChangedBars of their edit and, while it records, add an action
 * that reverses them. UpdatePartPositions reads those marks when the edit is done: it first gives
 * tablature notes their strings and then respaces the bars concerned. NotifyChanges hands the same
 * edit to the observers.
 */
#include "score/music.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument_list.h"
#include "score/music_callback.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/joined_strings.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/undo/edit_history.h"
#include "score/undo/stave_list_action.h"

#include <algorithm>
#include <numeric>
#include <set>

// Members are built in the order in which the header declares them. Those that get *this receive a
// music whose later members do not exist yet, so their constructors cannot use these.
Music::Music()
    : houseStyle_(std::make_unique<HouseStyle>()), rules_(std::make_unique<MusicOptions>()),
      extras_(std::make_unique<MusicExtras>()), playback_(std::make_unique<PlaybackData>()),
      parts_(std::make_unique<MusicParts>(*this)),
      systemStave_(std::make_unique<SystemStave>(*this)),
      instruments_(std::make_unique<InstrumentList>(*this)),
      summary_(std::make_unique<MusicSummary>()),
      textSource_(std::make_unique<ScoreTextSource>(*this)),
      selection_(std::make_unique<MusicSelectionList>(*this)),
      history_(std::make_unique<EditHistory>(*this)) {
    // The place before the first real bar.
    bars_.push_back(std::make_shared<BarSpacing>(0, 0));
    // The system stave's bar refers to entry 0 of bars_, which therefore has to be there first.
    systemStave_->AppendBar(std::make_shared<Bar>(*systemStave_, *bars_[0]));
}

Music::~Music() = default;

// The number has to be -1 or the index of a stave; it is not checked here.
StaveBase& Music::GetStave(int number) const {
    if (number == kSystemStaveNumber) return *systemStave_;
    return *staves_[number];
}

// A stave that is not in the score also gives -1, and ContainsStave relies on that.
int Music::GetStaveNumber(const StaveBase& stave) const {
    const auto place = std::find_if(staves_.begin(), staves_.end(),
                                    [&](const auto& kept) { return kept.get() == &stave; });
    return place == staves_.end() ? kSystemStaveNumber : static_cast<int>(place - staves_.begin());
}

bool Music::ContainsStave(const Stave& stave) const {
    return GetStaveNumber(stave) != kSystemStaveNumber;
}

// Playback has to begin anew, since it keeps a state for each of them.
static void MarkStavesChanged(ChangedBars& changes) {
    changes.RedrawAllStaves();
    changes.SetPlaybackChanged();
    changes.SetSpacingChanged(true); // all staves share the columns of their notes
}

// The last line moves the pointer away, so the action and the parts have to get the stave before
// it.
void Music::InsertStave(std::shared_ptr<Stave> stave, int index, const EditContext& edit) {
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<StaveListAction>(Action::Kind::Added, *this, stave, index));
    MarkStavesChanged(edit.Changes());
    parts_->InsertScoreStave(*stave, index);
    staves_.insert(staves_.begin() + index, std::move(stave));
}

void Music::RemoveStave(Stave& stave, const EditContext& edit) {
    const int index = GetStaveNumber(stave);
    if (index == kSystemStaveNumber) return;
    parts_->RemoveStave(stave, edit);
    // Keeps the stave alive once it is erased: the parts and the action still need it below.
    const std::shared_ptr<Stave> removed = staves_[index];
    staves_.erase(staves_.begin() + index);
    parts_->RemoveScoreStave(stave);
    MarkStavesChanged(edit.Changes());
    if (edit.IsRecording())
        edit.AddAction(
            std::make_unique<StaveListAction>(Action::Kind::Removed, *this, removed, index));
}

namespace {

// Undoing is a move back to the old index. When the context given to Undo records, MoveStave adds
// the action for the opposite way by itself.
class StaveMoveAction : public Action {
public:
    StaveMoveAction(Music& music, Stave& stave, int index)
        : Action(Kind::Changed), music_(music), stave_(stave), index_(index) {}

    void Undo(const EditContext& context) override { music_.MoveStave(stave_, index_, context); }

private:
    Music& music_;
    Stave& stave_;
    int index_;
};

} // namespace

void Music::MoveStave(Stave& stave, int index, const EditContext& edit) {
    const int before = GetStaveNumber(stave);
    if (before == kSystemStaveNumber || before == index) return;
    if (edit.IsRecording()) edit.AddAction(std::make_unique<StaveMoveAction>(*this, stave, before));
    MarkStavesChanged(edit.Changes());
    edit.Changes().SetStavesReordered(true);
    const std::shared_ptr<Stave> moved = staves_[before];
    staves_.erase(staves_.begin() + before);
    // The index is the one the stave has afterwards. With A, B, C, moving A to 2 leaves B, C and
    // then gives B, C, A; moving it back to 0 restores the order.
    staves_.insert(staves_.begin() + index, moved);
    parts_->RemoveScoreStave(stave);
    parts_->InsertScoreStave(stave, index);
}

// Notes that came onto tablature, or were moved there, may lack a string that reaches them. The
// full score is the first of the parts: where it shows notes, a part can still show the strings.
void Music::ChooseMissingStrings(int barIndex, const EditContext& edit) {
    // For each stave, the first part that shows tablature in this bar settles the strings, and
    // later parts are not asked.
    for (const auto& stave : staves_)
        for (int32_t part : parts_->GetPartsOfStave(*stave))
            if (ChooseMissingStrings(*stave, PartSelection(part), barIndex, edit)) break;
}

bool Music::ChooseMissingStrings(const Stave& stave, const PartSelection& part, int barIndex,
                                 const EditContext& edit) {
    const Bar& bar = *stave.GetBarAt(barIndex);
    const StaveType* type = stave.GetStaveTypeAt(barIndex, kBeforeBarStart, part);
    bool isTab = type && type->IsTab();
    // Neither tablature at the start nor a change of type within the bar: no chord here can stand
    // on strings.
    if (!isTab && !bar.HasStaveTypeChanges()) return false;
    // The type follows the changes as they are passed, so a chord is judged by the last one that
    // comes before it in the list.
    for (Item* item : bar.Items()) {
        if (item->TypeId() == TypeCode::StaveTypeChange)
            type = stave.GetStaveTypeAt(barIndex, item->Position(), part);
        auto* chord = As<NoteRest>(item);
        if (!type || !type->IsTab() || !chord) continue;
        isTab = true;
        const FretChooser chooser(*type->GetTuning(), extras_->frets);
        if (chooser.IsPlayable(chord->Notes())) continue;
        NoteList notes = chord->Notes();
        chooser.ChooseStrings(notes);
        // Chords that the chooser leaves as they were are not set again, so the edit does not
        // touch them.
        if (!(notes == chord->Notes())) chord->SetNoteList(notes, bar.Context(edit));
    }
    // Tells whether tablature was seen, not whether a string was changed; the caller stops at that
    // part.
    return isTab;
}

// The joined notes of all bars are gathered before any get strings, so that they can be chosen
// together. Only then does ChooseMissingStrings go over the chords that still are not playable.
// Bars outside 1 to GetNumBars() are skipped, since InsertScoreBars can name the one just past the
// end.
void Music::ChooseStrings(const std::vector<int>& bars, const EditContext& edit) {
    JoinedStrings joined(extras_->frets);
    for (int bar : bars)
        for (const auto& stave : staves_)
            if (bar > 0 && bar < GetNumBarEntries()) joined.AddMissing(*stave, bar);
    joined.Choose(edit);
    for (int bar : bars)
        if (bar > 0 && bar < GetNumBarEntries()) ChooseMissingStrings(bar, edit);
    joined.PartVoices(edit);
}

void Music::UpdatePartPositions(const EditContext& edit) {
    std::vector<int> changed = edit.Changes().RespacedBars();
    if (edit.Changes().StaveTypesChanged()) { // they hold for all that follows
        // A score of 3 bars gives 1, 2, 3.
        changed.resize(static_cast<size_t>(GetNumBars()));
        std::iota(changed.begin(), changed.end(), 1);
    }
    ChooseStrings(changed, edit);
    // Accidentals are tied over into the next bar.
    std::set<int> spaced;
    // Read anew, not taken from the copy above, because ChooseStrings has worked with the same
    // edit since. A respaced bar 4 brings in 4 and 5; the set drops duplicates and keeps the bars
    // in rising order.
    for (int bar : edit.Changes().RespacedBars())
        spaced.insert({bar, bar + 1});
    if (edit.Changes().SpacingChanged()) {
        TellTextStylesStaveHeights();
        for (int bar = 1; bar <= GetNumBars(); ++bar)
            spaced.insert(bar);
    }
    Respacer respacer(*this, edit);
    for (int bar : spaced)
        respacer.UpdateBar(bar);
}

// Texts of a fixed size keep it on paper, whatever the staves become.
void Music::TellTextStylesStaveHeights() {
    for (const auto& style : houseStyle_->TextStyles())
        for (int32_t part : parts_->GetPartIds())
            style->SetStaveHeightInForce(PartSelection(part), rules_->GetStaveHeightmm(part));
}

// Selection and text styles are put right first, so that observers find them up to date when they
// are told.
void Music::NotifyChanges(const EditContext& edit) {
    selection_->DropMissing();
    if (edit.Changes().StaveSizeChanged() || edit.Changes().TextStylesChanged())
        TellTextStylesStaveHeights();
    callbacks_.TellAll([&](MusicCallback& callback) { callback.Changed(edit); });
    if (edit.Changes().PartNameChanged())
        callbacks_.TellAll([](MusicCallback& callback) { callback.PartsChanged(); });
}

void Music::NotifyPartCreated(const EditContext& inPart) {
    callbacks_.TellAll([&](MusicCallback& callback) { callback.PartCreated(inPart); });
}

void Music::NotifySelectionChanged() {
    callbacks_.TellAll([](MusicCallback& callback) { callback.SelectionChanged(); });
}
