/*
 * Keeps which parts exist and which staves they show, and sets up a new part for its players. The
 * ids in use, the ids that were removed and the stave lists are kept apart, so a removed part
 * leaves its list behind and can come back by its id. A new part has its staves stored first,
 * because its clefs and name are then worked out from that list. Changes to the ids or to a part's
 * staves add an action when the edit is recording, except where staves are stored while a score is
 * built or read.
 */
#include "score/music_parts.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/note_followers.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "score/undo/part_actions.h"

#include <algorithm>
#include <tuple>

// AddNameTexts looks for the style of an entry, IsNameText for its exact text. A change here thus
// touches both what new parts get and what counts as a name text.
static constexpr struct {
    const StyleId& style;
    const WChar* text;
} kNameTexts[] = {{StyleIds::TextSystemPageAlignedInstrnametopleft, u"\\$PartName\\"},
                  {StyleIds::TextSystemPageAlignedHeaderNotp1, u"\\$HeaderPartName\\"}};

bool MusicParts::IsStaveInPart(int32_t part, const StaveBase& stave) const {
    // The system stave and the full score need no lookup. Other staves are found in the part's
    // list by their address.
    if (part == kFullScore || stave.IsSystemStave()) return true;
    const StaveList& staves = staves_.Get(part);
    return std::find(staves.begin(), staves.end(), &stave) != staves.end();
}

PartIdSet MusicParts::GetPartsOfStave(const StaveBase& stave) const {
    PartIdSet parts;
    // The full score passes this test for any stave, so the result holds it too and callers that
    // change parts have to skip it.
    for (int32_t part : partIds_)
        if (IsStaveInPart(part, stave)) parts.Insert(part);
    return parts;
}

void MusicParts::StorePartStaves(int32_t part, StaveList staves) {
    partIds_.Insert(part);
    staves_.Set(PartSelection(part), std::move(staves));
    // Bars that exist at this moment get values for the part, so the bars must be in place before
    // a part is stored.
    for (const auto& bar : music_.ScoreBars())
        bar->MakeOwnValues(part);
}

int32_t MusicParts::Add(StaveList staves, const EditContext& edit) {
    int32_t part = 0;
    // Takes the lowest id that is neither in use nor kept for undo. With 0 and 2 in use and 1
    // removed, the new part becomes 3. Taking 1 would overwrite the staves that its undo needs.
    while (partIds_.Contains(part) || removedPartIds_.Contains(part))
        ++part;
    StorePartStaves(part, std::move(staves));
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<PartListAction>(Action::Kind::Added, *this, part));

    // This gets the caller's edit and not the part's context: the texts stand on the system stave
    // for all parts, so taking this part away would not take them along.
    AddNameTexts(edit);
    // Nothing of this is recorded: undo takes the whole part away.
    const EditContext inPart(PartSelection(part), nullptr);
    // Collected before the clefs and transpositions of the part change, and let follow after
    // Update, when the notes have their new places.
    NoteFollowers followers;
    for (const Stave* const stave : GetPartStaves(part))
        followers.Collect(*stave, 0, music_.GetNumBars());
    SetUpRules(inPart);
    // Listeners hear of the part when its rules stand, but before Update has given it clefs,
    // spacing and a name.
    music_.NotifyPartCreated(inPart);
    for (int bar = 1; bar <= music_.GetNumBars(); ++bar)
        music_.GetScoreBar(bar).KeepPageBreakOfSection(music_.GetEngravingRules(), inPart);
    Update(inPart);
    followers.Follow(inPart);
    edit.Changes().SetPartNameChanged(true);
    return part;
}

// What parts are called stands on their first page, and above the later ones. All parts share these
// texts, which the full score does not show.
void MusicParts::AddNameTexts(const EditContext& edit) {
    // Bar 0 holds the opening signs, so bar 1 is the first with music. A score without it gets no
    // name texts, but the part is still made.
    Bar* const bar = music_.GetSystemStave().GetBarAt(1);
    if (!bar) return;
    for (const auto& [style, text] : kNameTexts) {
        // The style decides, whatever the words are. A second part therefore adds nothing, and if
        // one of the two texts was deleted, just that one is added again.
        const bool isThere = std::any_of(bar->Items().begin(), bar->Items().end(), [&](Item* item) {
            const auto* const words = As<SystemTextItem>(item);
            return words && words->GetTextStyle() && words->GetTextStyle()->GetId() == style;
        });
        if (isThere) continue;
        const auto added = std::make_shared<SystemTextItem>(
            0, StyledString(text, music_.GetHouseStyle().TextStyles().Find(style),
                            &music_.GetTextSource()));
        // Set before the item joins the bar and in a context of its own, so that adding the item
        // is the one step handed to the caller's edit.
        added->SetVisibility(ItemVisibility::PartsOnly, BarEditContext(EditContext(), 1));
        bar->AddItemUndoable(added, edit);
    }
}

bool MusicParts::IsNameText(const Item& item) {
    const auto* const words = As<SystemTextItem>(item);
    // The whole text must match. An item with more words around the wildcard is no name text,
    // though its style still keeps AddNameTexts from adding another.
    return words && std::ranges::any_of(kNameTexts, [&](const auto& name) {
               return words->GetStyledString().GetText() == name.text;
           });
}

void MusicParts::SetUpRules(const EditContext& inPart) {
    MusicOptions& rules = music_.GetEngravingRules();
    // The part gets its overrides before any rule is set, so the values below belong to it and
    // leave the full score's alone.
    rules.MakeOverridesForPart(inPart.part);
    rules.SetFocusOnStaves(false, inPart);
    rules.SetShowBreaks(true, inPart);
    rules.SetTransposingScore(true, inPart);
    rules.SetInitialBarlineOnSingleStaves(false, inPart);
    rules.SetTimecodeStave(-1, inPart);
    rules.SetRespellRemoteKeysInTransposingScore(true, inPart);
    rules.SetDefaultSections(true, inPart);
    rules.SetBottomSection(false, inPart);
}

std::vector<int32_t> MusicParts::GetPartsInScoreOrder() const {
    // Sorted by first stave, then by the negated size, then by id. Part 4 with staves 2 and 3
    // ranks as (2, -2, 4), before part 1 with stave 2 alone, (2, -1, 1).
    std::vector<std::tuple<int, int, int32_t>> ranks; // there may be thousands
    for (const int32_t part : partIds_) {
        if (part == kFullScore) continue;
        const StaveList& staves = GetPartStaves(part);
        // A part without staves goes to the end. The first stave is the front of the list, which
        // need not be the topmost one.
        const int first = staves.empty() ? INT_MAX : music_.GetStaveNumber(*staves.front());
        ranks.emplace_back(first, -static_cast<int>(staves.size()), part);
    }
    std::ranges::sort(ranks);
    std::vector<int32_t> parts;
    for (const auto& rank : ranks)
        parts.push_back(std::get<2>(rank));
    return parts;
}

String MusicParts::GetName(int32_t part) const {
    const PartSelection selection(part);
    String name;
    music_.GetTextSource().ResolveWildcard(u"HeaderPartName", selection, name);
    // A name may hold codes such as the line breaks of MakeName; as plain text it has none of
    // them.
    const String plain = StyledString(name).GetPlainText(selection);
    if (part == kFullScore || plain.Trimmed().IsNotEmpty()) return plain;
    const StaveList& staves = GetPartStaves(part); // players without a name, as on blank paper
    return staves.empty() ? plain
                          : InstrumentDisplayName(staves.front()->GetInstrument(), selection, -1,
                                                  String(), -1, false);
}

// In that clef, notes are written in another octave. Players whose notes the user has transposed
// otherwise keep them as they are.
static void WriteForPlayer(const Stave& stave, int32_t part) {
    // The instrument is used unchecked here: UseClefsOfPlayers has passed over staves without one.
    const DefaultInstrument* const entry =
        GetDefaultInstruments().FindByName(stave.GetInstrument()->GetDefaultInstrumentName());
    auto* const sign =
        As<Transposition>(stave.GetBarAt(0)->FindItem(TypeCode::Transposition, kBarStart, kBarEnd));
    if (!entry || !sign) return;
    const PartSelection score;
    const TransposingInterval inScore = entry->GetIntervalInScore();
    // Both halves of the interval must still be those of the instrument list. If either differs,
    // the user has changed the transposition and the part keeps it.
    if (sign->GetDiatonic(score, true) == inScore.diat &&
        sign->GetChromatic2(score, true) == inScore.chrom2)
        sign->GivePartInterval(part, entry->GetIntervalOfPlayer());
}

// Some players read another clef than the score shows: a bass clarinet's part is in the treble
// clef.
void MusicParts::UseClefsOfPlayers(int32_t part) {
    for (Stave* const stave : GetPartStaves(part)) {
        const Instrument* const instrument = stave->GetInstrument();
        if (!instrument || instrument->GetPartClef().IsEmpty()) continue;
        ClefStyle* const style =
            music_.GetHouseStyle().ClefStyles().Find(StyleId(instrument->GetPartClef()));
        Item* const first = stave->GetBarAt(0)->FindItem(TypeCode::Clef, kBarStart, kBarEnd);
        // Where the clef does not take the part's style, the transposition stays too, so the
        // octave changes just together with the clef.
        if (!style || !first || !static_cast<Clef&>(*first).GivePartStyle(part, style)) continue;
        WriteForPlayer(*stave, part);
        stave->InvalidateStates(0);
    }
}

void MusicParts::UpdateName(const EditContext& inPart) {
    MusicSummary& summary = music_.GetMusicSummary();
    if (!summary.GetPartNameIsDefault(inPart)) return;
    summary.Set(MusicSummary::PartName, MakeName(inPart.part), inPart);
    // The flag stays on for a name that was worked out, so the next change of an instrument may
    // replace it. Rename turns it off, and UpdateName then returns at once.
    summary.SetPartNameIsDefault(true, inPart);
}

void MusicParts::Rename(const String& name, const EditContext& edit) {
    MusicSummary& summary = music_.GetMusicSummary();
    summary.Set(MusicSummary::PartName, name, edit);
    summary.SetPartNameIsDefault(false, edit);
}

void MusicParts::FollowName(const Instrument& instrument, const EditContext& edit) {
    for (const int32_t part : partIds_) {
        const auto isPlayed = [&](const Stave* stave) {
            return stave->GetInstrument() == &instrument;
        };
        // The new context joins this part with the caller's edit, since the summary keeps names by
        // part.
        if (part != kFullScore && std::ranges::any_of(GetPartStaves(part), isPlayed))
            UpdateName(EditContext(PartSelection(part), edit));
    }
}

// Clefs, spacing and name follow the staves.
void MusicParts::Update(const EditContext& inPart) {
    UseClefsOfPlayers(inPart.part);
    Respacer(music_, inPart).ResetRange({1, kBarStart}, {music_.GetNumBars(), kBarEnd});
    UpdateName(inPart);
}

// The names of its instruments, one a line.
String MusicParts::MakeName(int32_t part) const {
    String name;
    const Instrument* previous = nullptr;
    for (const Stave* stave : GetPartStaves(part)) {
        const Instrument* const instrument = stave->GetInstrument();
        // Only neighbours fall together, by address: two staves of one piano give one line, but
        // flute, oboe and the same flute again give three.
        if (!instrument || instrument == previous) continue;
        if (previous) name += u"\\n\\";
        name += instrument->GetNameText(Instrument::FullName, PartSelection(part)).GetText();
        previous = instrument;
    }
    return name;
}

void MusicParts::Remove(int32_t part, const EditContext& edit) {
    if (part == kFullScore || !partIds_.Contains(part)) return;
    partIds_.Remove(part);
    // The stave list is left in place, which is why Restore needs nothing but the id.
    removedPartIds_.Insert(part);
    edit.Changes().SetPartNameChanged(true);
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<PartListAction>(Action::Kind::Removed, *this, part));
}

void MusicParts::Restore(int32_t part, const EditContext& edit) {
    removedPartIds_.Remove(part);
    partIds_.Insert(part);
    edit.Changes().SetPartNameChanged(true);
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<PartListAction>(Action::Kind::Added, *this, part));
}

void MusicParts::SetStaves(int32_t part, StaveList staves, const EditContext& edit) {
    if (part == kFullScore) return;
    // Stored before Update, which reads the new list for clefs and name.
    StoreStaves(part, std::move(staves), edit);
    MusicSelectionList& selection = music_.GetSelectionList();
    if (!selection.IsRange()) selection.Clear(edit);
    Update(EditContext(PartSelection(part), edit));
}

void MusicParts::StoreStaves(int32_t part, StaveList staves, const EditContext& edit) {
    // The old list goes into the action before it is overwritten below.
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<PartStavesAction>(*this, part, GetPartStaves(part)));
    staves_.Override(part) = std::move(staves);
    edit.Changes().RedrawAllStaves();
}

void MusicParts::RemoveStave(Stave& stave, const EditContext& edit) {
    // A set of its own, so Remove can take ids out of partIds_ during the loop.
    const PartIdSet parts = GetPartsOfStave(stave);
    for (int32_t part : parts) {
        if (part == kFullScore) continue;
        StaveList staves = GetPartStaves(part);
        std::erase(staves, &stave);
        // Asked before the list is moved away on the next line.
        const bool isEmpty = staves.empty();
        StoreStaves(part, std::move(staves), edit);
        if (isEmpty) Remove(part, edit);
    }
}

void MusicParts::InsertScoreStave(Stave& stave, int index) {
    // The index must lie between 0 and the size of the list. Nothing is recorded, and the lists of
    // other parts stay as they are.
    StaveList& all = staves_.Override(kFullScore);
    all.insert(all.begin() + index, &stave);
}

void MusicParts::RemoveScoreStave(Stave& stave) {
    std::erase(staves_.Override(kFullScore), &stave);
}
