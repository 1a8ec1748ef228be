/*
 * Places the note input caret and moves it, and starts and ends note input. PlaceAt derives a
 * place from the selection, Move takes one step from the present caret, and both hand the result
 * to the owner, which keeps the caret, the input mode and the tool. On a tablature the caret also
 * has a string. The selection follows the caret, so PlaceAt has to read it before StartNoteInput
 * clears or replaces it.
 */
#include "view/edit/caret_mover.h"

#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/edits/append_bars.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/selected_place.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>

// Words, lines and tuplets come before the notes of their place.
static const Selection* FindFirstRhythmic(MusicSelectionListIterator& walk) {
    // Leaves the iterator behind the entry that it answers, so a second call goes on from there.
    while (const Selection* const each = walk.Next())
        if (each->GetObject()->IsRhythmic()) return each;
    return nullptr;
}

CaretMover::CaretMover(ScoreView& view)
    : view_(view), owner_(view.GetOwner()), music_(view.GetMusic()) {}

// 0 for a stave that is no tablature.
int CaretMover::CountStrings(const Stave& stave, Place place) const {
    // The stave type is looked up at the place, not once for the stave, since it can change along
    // the way and depend on the part.
    const StaveType* const type =
        stave.GetStaveTypeAt(place.bar, static_cast<int16_t>(place.position), view_.GetPart());
    return type && type->IsTab() ? static_cast<int>(type->GetTuning()->size()) : 0;
}

bool CaretMover::IsShown(int stave) const {
    // The range is tested first, because GetStaveAt is called with the number right after.
    return stave >= 0 && stave < music_.GetNumStaves() &&
           music_.GetParts().IsStaveInPart(view_.GetPart().part, music_.GetStaveAt(stave));
}

bool CaretMover::IsOnShownStave() const {
    return IsShown(owner_.GetCaret().stave);
}

// The caret comes in by value, so whatever is not set here, such as its mode, is kept from the
// caller's copy.
void CaretMover::Set(Caret caret, int stave, Place place, const EditContext& edit) {
    caret.stave = stave;
    caret.bar = static_cast<int16_t>(place.bar);
    caret.position = static_cast<int16_t>(place.position);
    caret.isPastSelection = false;
    const int strings = CountStrings(music_.GetStaveAt(stave), place);
    caret.isOnTab = strings > 0;
    // Keeps the string within the tablature: string 5 becomes 3 on a stave with four strings. Off
    // a tablature it becomes 0.
    caret.string = std::clamp(caret.string, 0, std::max(strings - 1, 0));
    owner_.SetCaret(caret, edit);
}

void CaretMover::PlaceInSight(const EditContext& edit) {
    if (music_.GetNumStaves() == 0) return;
    // If nothing is in sight, bar 1 of the first shown stave serves instead.
    const StaveBar place =
        FindFirstInSight(view_).value_or(StaveBar{FindFirstShownStave(view_, 1), 1});
    Set(owner_.GetCaret(), place.stave, {place.bar, 0}, edit);
}

void CaretMover::GoToFreeString(const NoteRest& chord, const EditContext& edit) {
    Caret caret = owner_.GetCaret();
    const int strings = CountStrings(music_.GetStaveAt(caret.stave), {caret.bar, caret.position});
    for (int i = 0; i < strings; ++i) {
        // Tries the caret's own string first, then the next ones around the end: from string 4 of
        // six, the order is 4, 5, 0, 1, 2, 3. If the chord uses them all, the caret stays as it
        // is.
        const int string = (caret.string + i) % strings;
        if (chord.Notes().FindString(string) != NoteList::kNotFound) continue;
        caret.string = string;
        return owner_.SetCaret(caret, edit);
    }
}

// Goes by what is selected, in this order: a passage gives its start, an empty selection the start
// of the score, an item without rhythm a bar start, and a note or rest its own place or its end.
void CaretMover::PlaceAt(Where where, const EditContext& edit) {
    const MusicSelectionList& selection = music_.GetSelectionList();
    Caret caret = owner_.GetCaret();
    const auto set = [&](int stave, int bar, int position) {
        Set(caret, stave, {bar, position}, edit);
    };
    if (music_.GetNumStaves() == 0) return;
    const SelectionRange& range = selection.GetRange();
    const bool isPassage =
        selection.IsRange() && !range.FilteredStaves(music_, edit).IsEmpty(); // may hold nothing
    if (isPassage)
        return set(FindSelectedStave(view_), range.GetStartBar(),
                   std::max<int>(range.GetStartSr(), 0));
    const Selection* const first = selection.GetFirst(edit);
    if (!first) {
        // A fresh start does not keep the string of an earlier caret.
        caret.string = 0;
        return set(FindFirstShownStave(view_, 1), 1, 0);
    }

    // A note or rest anywhere in the selection is preferred to a word or line that comes first in
    // it.
    MusicSelectionListIterator walk(edit, selection);
    const Selection* const rhythmic = FindFirstRhythmic(walk);
    const Selection* const entry = rhythmic ? rhythmic : first;
    const Item* const item = entry->GetItem();
    // Such an item has no end to type after, so the caret goes to the start of the bar that
    // follows the one FindBarBefore answers, and at most to the last bar.
    if (!item || !item->IsRhythmic())
        return set(FindSelectedStave(view_),
                   std::min(FindBarBefore(view_, *entry) + 1, music_.GetNumBars()), 0);
    const int stave = std::max(entry->GetStaveNumber(music_), 0);
    const int bar = std::max(entry->GetBarNumber(), 1);

    const bool isTab = CountStrings(music_.GetStaveAt(stave), {bar, item->Position()}) > 0;
    const int start = std::max<int>(item->Position(), 0);
    if (const auto* chord = As<NoteRest>(item)) {
        const NoteList& notes = chord->Notes();
        // The lowest bit of the mask is the first selected note of the chord. The caret takes over
        // its string if that index exists.
        const int selected = entry->GetMask().NextBit(0);
        if (isTab && selected >= 0 && selected < notes.Count())
            caret.string = notes[selected].StringNum();
    }
    // After a selected chord, the caret stays on it on a tablature, where further strings may be
    // filled, and goes behind it elsewhere.
    const bool stays = where == Where::AtSelection || (where == Where::AfterSelection && isTab);
    if (stays) return set(stave, bar, start);

    const int length = music_.GetBarLength(bar);
    const auto* noteRest = As<NoteRest>(item);
    // A rhythmic item that is no NoteRest, such as a bar rest, lasts to the end of the bar.
    const int end = noteRest ? entry->GetBar()->GetNoteRestEnd(*noteRest) : length;
    // At the end of the score or of a song, the caret remains in its bar: a chord that fills bar 4
    // leads to the start of bar 5, but to the end of bar 4 if bar 5 begins a song.
    const bool goesOn = bar < music_.GetNumBars() && !BeginsSong(music_, bar + 1);
    if (end >= length && goesOn) return set(stave, bar + 1, 0);
    set(stave, bar, end);
}

// On a tablature, the user may want it to go from note to note alone.
int CaretMover::GetStep(const Stave& stave, const Place& place) const {
    const bool isTab = CountStrings(stave, place) > 0;
    const ViewOptions& options = owner_.GetViewOptions();
    // A step as long as the bar leaves no grid point inside it, so that just the items stop the
    // caret.
    return isTab && !options.snapsTabInput ? music_.GetBarLength(place.bar) : options.snapValue;
}

// The item before, or a step of the caret when that is nearer.
CaretMover::Place CaretMover::FindLeft(const Stave& stave, Place from) const {
    const auto isInTuplet = [&](int bar, int position) {
        return stave.GetBarAt(bar)->IsInsideTupletInVoices(static_cast<int16_t>(position),
                                                           kAllVoices);
    };
    const auto itemBefore = [&](int bar, int position) {
        return stave.GetBarAt(bar)->FindPrevItem(static_cast<int16_t>(position), Bar::kAnyType,
                                                 Bar::Filter::RhythmOnly, kAllVoices);
    };
    if (from.position > 0) {
        const int step = GetStep(stave, from);
        // The 1 taken off makes a caret that is on the grid move a full step. With a step of 256,
        // 600 goes to 512, and 512 goes to 256.
        const int snapped = (from.position - 1) / step * step;
        const Item* const item = itemBefore(from.bar, from.position);
        // The start of the bar stands in when no item comes before.
        const int other = item ? std::max<int>(item->Position(), 0) : 0;
        // The grid does not fit the uneven positions in a tuplet, so there the caret goes from
        // item to item. Outside one, the later of grid point and item wins: from 600, an item at
        // 560 is nearer than 512.
        const bool maySnap =
            !isInTuplet(from.bar, snapped) && !isInTuplet(from.bar, from.position - 1);
        return {from.bar, maySnap ? std::max(snapped, other) : other};
    }
    // Nothing comes before the start of the first bar, so the caret stays.
    if (from.bar <= 1) return from;
    const int bar = from.bar - 1;
    const int length = music_.GetBarLength(bar);
    const int step = GetStep(stave, {bar, length - 1});
    // The last grid point before the barline: 1023 / 256 * 256 = 768 in a bar of 1024.
    const int snapped = std::max((length - 1) / step * step, 0);
    const Item* const last = itemBefore(bar, kBarEnd);
    // A bar rest begins at the start of the bar but holds nothing to stop at, so its bar counts as
    // empty.
    const bool isEmpty = !last || last->TypeId() == TypeCode::BarRest;
    return {bar, isEmpty ? snapped : std::max<int>(last->Position(), snapped)};
}

// Behind the selected chord, which was typed there as a rule: in its middle, the next one would cut
// it short.
CaretMover::Place CaretMover::FindRight(const Stave& stave, Place from,
                                        const EditContext& edit) const {
    const int step = GetStep(stave, from);
    const Bar& bar = *stave.GetBarAt(from.bar);
    const auto position = static_cast<int16_t>(from.position);
    const Selection* const selected = music_.GetSelectionList().GetFirst(edit);
    const Item* const item = selected ? selected->GetItem() : nullptr;
    const bool isHere = item && item->GetBar() == &bar && item->Position() == position;
    const NoteRest* const chord = isHere ? As<NoteRest>(item) : nullptr;
    // A chord counts here if it is the first selected item and stands at the caret. Otherwise the
    // next grid point is the target: from 300 with a step of 256, that is 512. Grace notes have no
    // length to go past.
    int target = chord && !chord->IsGraceNote() ? bar.GetNoteRestEnd(*chord)
                                                : (from.position / step + 1) * step;
    const Item* const next = bar.FindNextItem(static_cast<int16_t>(position + 1), Bar::kAnyType,
                                              Bar::Filter::RhythmOnly, kAllVoices);
    const bool isInTuplet = bar.IsInsideTupletInVoices(position, kAllVoices);
    // An item before the target stops the caret early. In a tuplet the next item is the target
    // even when it is further away than the step.
    if (next && (next->Position() < target || isInTuplet)) target = next->Position();
    if (target < bar.GetLength()) return {from.bar, target};
    // Moving right out of the last bar adds a new one; if that fails, the caret does not move.
    if (from.bar == music_.GetNumBars() &&
        !AppendBars(music_, 1, music_.GetLengthOfNewBars(), edit))
        return from;
    return {from.bar + 1, 0};
}

void CaretMover::Move(Step step, bool selects, const EditContext& edit) {
    // Without an input mode, the caret may be far from the selection. It is brought there first,
    // and the step is then taken from that place.
    if (owner_.GetInputMode() == Caret::None) PlaceAt(Where::AtSelection, edit);
    Caret caret = owner_.GetCaret();
    if (caret.stave < 0 || caret.stave >= music_.GetNumStaves() || music_.GetNumBars() == 0) return;
    const Stave& stave = music_.GetStaveAt(caret.stave);
    Place place{std::clamp<int>(caret.bar, 1, music_.GetNumBars()), caret.position};
    const int strings = CountStrings(stave, place);
    switch (step) {
    case Step::NextString:
        if (strings > 0) caret.string = (caret.string + 1) % strings;
        break;
    case Step::PreviousString:
        // Adding the count first keeps the number from going below 0: with six strings, 0 leads to
        // 5.
        if (strings > 0) caret.string = (caret.string + strings - 1) % strings;
        break;
    case Step::Left:
        place = FindLeft(stave, place);
        break;
    case Step::Right:
        place = FindRight(stave, place, edit);
        break;
    }
    caret.bar = static_cast<int16_t>(place.bar);
    caret.position = static_cast<int16_t>(place.position);

    Bar& bar = *stave.GetBarAt(place.bar);
    NoteRest* const chord = bar.FindNoteRestAt(caret.position, kAllVoices);
    // On a tablature the chord must have a note on the caret's string. Elsewhere index 0 is taken,
    // so finding a chord or rest is enough.
    const int note = chord && strings > 0 ? chord->Notes().FindString(caret.string) : 0;
    const bool hasNote = chord && note != NoteList::kNotFound;
    MusicSelectionList& selection = music_.GetSelectionList();
    // If there is a note but selects is false, the selection stays as it was.
    if (hasNote && selects) {
        selection.SelectItem(const_cast<Stave&>(stave), bar, *chord, note, edit);
    } else if (!hasNote) {
        // With nothing to select, the caret is ready for typing. A chord that lacks a note on this
        // string still lends its values to the tool.
        PrepareNoteTool(chord, edit);
        if (!selection.IsEmpty()) selection.Clear(edit);
    }
    // PrepareNoteTool may have changed the mode since the caret was copied; the old one would
    // otherwise be put back.
    caret.mode = owner_.GetInputMode();
    owner_.SetCaret(caret, edit);
}

void CaretMover::PrepareNoteTool(const Item* like, const EditContext& edit) {
    const Tool* const current = owner_.GetTool();
    // A note tool that is in use already is kept, with the values the user has chosen on it.
    if (owner_.GetInputMode() == Caret::NoteInput && current && current->IsNoteInputTool()) return;
    owner_.SetInputMode(Caret::NoteInput, edit);
    auto tool = std::make_unique<NoteRestTool>(view_.GetPart(), owner_, view_.GetScore());
    if (like) tool->StartFrom(*like);
    owner_.SetTool(std::move(tool), edit);
}

void StartNoteInput(ScoreView& view, const EditContext& edit) {
    ScoreViewOwner& owner = view.GetOwner();
    if (owner.GetInputMode() == Caret::NoteInput) return;
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    // Done while the selection is still untouched, as the caret's place and string come from it.
    CaretMover(view).PlaceAt(CaretMover::Where::AtSelection, edit);
    owner.SetInputMode(Caret::NoteInput, edit);

    auto tool = std::make_unique<NoteRestTool>(view.GetPart(), owner, view.GetScore());
    MusicSelectionListIterator walk(edit, selection);
    const Selection* const entry =
        selection.IsRange() ? FindFirstRhythmic(walk) : selection.GetFirst(edit);
    Item* const item = entry ? entry->GetItem() : nullptr;
    if (item) tool->StartFrom(*item);
    // Known once PlaceAt has set the caret. On a tablature the selection is cleared and the caret
    // moves to a string the chord leaves free, so that typing adds to the chord.
    const bool isOnTab = item && owner.GetCaret().isOnTab;
    if (const auto* chord = As<NoteRest>(item); isOnTab && chord)
        CaretMover(view).GoToFreeString(*chord, edit);
    // True for a bar rest and for a passage without notes or rests. In the last branch below, item
    // and entry are therefore not null, and the passage shrinks to its first note or rest.
    const bool isEmpty = item ? item->TypeId() == TypeCode::BarRest : selection.IsRange();
    if (isOnTab || isEmpty)
        selection.Clear(edit);
    else if (selection.IsRange())
        selection.SelectItem(*entry->GetStave(), *entry->GetBar(), *item, 0, edit);
    owner.SetTool(std::move(tool), edit);
    owner.RefreshToolProperties();
}

void StopNoteInput(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    // Leaves the user's tool alone when no input was going on.
    if (owner.GetInputMode() == Caret::None) return;
    const EditContext edit(view.GetPart(), nullptr);
    owner.SetInputMode(Caret::None, edit);
    owner.SelectDefaultTool(edit);
}

void SelectAtCaret(ScoreView& view) {
    const Caret caret = view.GetOwner().GetCaret();
    Music& music = view.GetMusic();
    // The caret can outlast the stave or bar it stood in, so both are checked before they are
    // looked up.
    const bool isThere = caret.stave >= 0 && caret.stave < music.GetNumStaves() && caret.bar >= 1 &&
                         caret.bar <= music.GetNumBars();
    if (!isThere) return;
    Stave& stave = music.GetStaveAt(caret.stave);
    Bar& bar = *stave.GetBarAt(caret.bar);
    Item* const item =
        bar.FindNextItem(caret.position, Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices);
    // The search may answer a later item, and just one that begins at the caret counts.
    if (!item || item->Position() != caret.position) return;
    const auto* const chord = As<NoteRest>(item);
    // A string without a note, if the answer is negative, falls back to the first note of the
    // chord.
    const int note = chord ? std::max(chord->Notes().FindString(caret.string), 0) : 0;
    const ScopedEdit edit = view.BeginEdit(Texts::MoveSelection);
    music.GetSelectionList().SelectItem(stave, bar, *item, note, edit);
}
