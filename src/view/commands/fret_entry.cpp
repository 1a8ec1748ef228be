/*
 * Writes a typed fret number into tablature, within an edit that the caller has opened. EnterFret
 * decides between changing the selected notes and entering a note at the caret, and starts note
 * input when a selected rest in tablature shall be replaced. Both ways turn string and fret into a
 * pitch by the tuning of the stave at that place, and look after the ties around the chord. The
 * result is selected, so that the next digit finds it and can change it.
 */
#include "view/commands/fret_entry.h"

#include "score/bars/bar.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "view/commands/selection_edges.h"
#include "view/edit/caret_mover.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>
#include <vector>

namespace {

bool IsCaretOnString(const ScoreViewOwner& owner) {
    return owner.GetInputMode() == Caret::NoteInput && owner.GetCaret().isOnTab;
}

// Spelt as the key asks for: the note may be copied to a stave that shows it.
void SetFret(Note& note, int string, int fret, const StaveState& state) {
    // Pitches count two to a fret: fret 3 on a string tuned to 100 gives 106. The string must have
    // passed HasString, since neither the stave type nor the tuning is checked here.
    const int pitch = (*state.GetStaveType()->GetTuning())[static_cast<size_t>(string)] + 2 * fret;
    note.SetPitch(SpellPitch(state, pitch), pitch);
    note.SetStringNum(string);
}

// False for a stave without a tuning, so that callers need no check of their own. With six
// strings, 0 to 5 are valid.
bool HasString(const StaveState& state, int string) {
    const StaveType::Tuning* const tuning =
        state.GetStaveType() ? state.GetStaveType()->GetTuning() : nullptr;
    return tuning && string >= 0 && string < static_cast<int>(tuning->size());
}

// Answers the notes that changed. Those of a chord can change places, so that they are known by
// their strings.
BitMask192 ChangeFrets(const Selection& entry, int fret, const EditContext& edit) {
    BitMask192 changed;
    auto* chord = As<NoteRest>(entry.GetObject());
    if (!chord) return changed;
    const Bar& bar = *entry.GetBar();
    const StaveState state = static_cast<const Stave*>(entry.GetStave())
                                 ->GetPartStateAtBar(edit, bar.GetIndex(), chord->Position());
    std::vector<int> strings;
    for (int i = 0; i < chord->NoteCount(); ++i)
        if (entry.GetMask().Test(NoteRestPart::Notes + i) &&
            HasString(state, chord->Notes()[i].StringNum()))
            strings.push_back(chord->Notes()[i].StringNum());
    // The ties are noted before the pitches change and looked at again once all notes are
    // replaced.
    TiesAround ties;
    ties.Add(*chord);
    for (const int string : strings) {
        // Looked up anew in each round, as replacing one note can move the others to another
        // index.
        const int index = chord->Notes().FindString(string);
        Note note = chord->Notes()[index];
        SetFret(note, string, fret, state);
        chord->ReplaceNote(index, note, bar.Context(edit));
    }
    ties.EndLoose(edit);
    // The mask is built last, when the notes have their final places. A note that already had this
    // fret counts as changed too.
    for (const int string : strings)
        changed.Set(NoteRestPart::Notes + chord->Notes().FindString(string));
    return changed;
}

// Answers whether there were notes.
bool ChangeSelectedFrets(ScoreView& view, int fret, const EditContext& edit) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    // A single entry is selected anew with the places its notes now have, and is played. With
    // several entries or a passage the frets change without a sound.
    if (!selection.IsRange() && selection.GetNumEntries() == 1) {
        const Selection& entry = *selection.GetFirst(edit);
        const BitMask192 changed = ChangeFrets(entry, fret, edit);
        if (changed.IsEmpty()) return false;
        Stave& stave = static_cast<Stave&>(*entry.GetStave());
        Bar& bar = *entry.GetBar();
        NoteRest& chord = static_cast<NoteRest&>(*entry.GetObject());
        selection.SelectItemWithMask(stave, bar, chord, changed, edit);
        view.GetOwner().PlayNotes(chord, music, stave, bar.GetIndex(), false);
        return true;
    }
    bool hasChanged = false;
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next())
        hasChanged = !ChangeFrets(*entry, fret, edit).IsEmpty() || hasChanged;
    return hasChanged;
}

// The chord that the voice has at the caret keeps its value, and the notes on its other strings.
bool EnterAtCaret(ScoreView& view, int fret, const EditContext& edit) {
    ScoreViewOwner& owner = view.GetOwner();
    Music& music = view.GetMusic();
    const Caret caret = owner.GetCaret();
    NoteRestTool* const tool = NoteRestTool::GetChosen(owner);
    const bool isReady = tool && caret.stave >= 0 && caret.stave < music.GetNumStaves() &&
                         music.GetNumBars() > 0;
    if (!isReady) return false;
    Stave& stave = music.GetStaveAt(caret.stave);
    // Bars count from 1. The caret is brought into the music, and below into the bar: position
    // 1024 in a bar of that length becomes 1023.
    const int barIndex = std::clamp<int>(caret.bar, 1, music.GetNumBars());
    Bar* bar = stave.GetBarAt(barIndex);
    const int last = std::max(bar->GetLength() - 1, 0);
    const int16_t position =
        FindEntryPosition(*bar, static_cast<int16_t>(std::clamp<int>(caret.position, 0, last)),
                          tool->GetVoiceMask());
    const StaveState state = stave.GetPartStateAtBar(edit, barIndex, position);
    if (!HasString(state, caret.string)) return false;
    Note note;
    SetFret(note, caret.string, fret, state);

    NoteRest* chord = bar->FindNoteRestAt(position, tool->GetVoiceMask());
    // A grace note does not join the chord at the caret but is made as one of its own, in the
    // other branch.
    if (chord && chord->HasNotes() && !tool->GetModel().IsGraceNote()) {
        TiesAround ties;
        ties.Add(*chord);
        const int there = chord->Notes().FindString(caret.string);
        // A string sounds one note at a time, so the old one goes before the new one is added.
        if (there != NoteList::kNotFound) chord->RemoveNote(there, bar->Context(edit));
        chord->AddNote(note, bar->Context(edit));
        ties.EndLoose(edit);
    } else {
        const std::shared_ptr<NoteRest> made = tool->MakeChord(note, state);
        // The chord is fitted to the bar before it goes in, and may start elsewhere than at the
        // caret, so start is used from here on.
        const int32_t start = FitTypedNote(music, *bar, position, *made, edit);
        const NoteEntry::CreatedList created =
            NoteEntry(music, stave, edit, NoteEntry::Spelling::AsGiven)
                .InsertNoteRest(*made, start);
        if (created.empty()) return false;
        chord = created.front().noteRest; // the caret stays there
        bar = created.front().bar;
    }
    // If the string is not found, the first note is selected, as an index below 0 would point
    // outside the notes.
    const int index = std::max(chord->Notes().FindString(caret.string), 0);
    music.GetSelectionList().SelectItem(stave, *bar, *chord, NoteRestPart::Notes + index, edit);
    owner.PlayNotes(*chord, music, stave, bar->GetIndex(), false);
    return true;
}

// It comes before the selected fret; the next digit changes it.
bool BeginsGraceNote(const ScoreView& view) {
    const NoteRestTool* const tool = NoteRestTool::GetChosen(view.GetOwner());
    if (!IsCaretOnString(view.GetOwner()) || !tool) return false;
    const Selection* const selected = view.GetFirstSelected();
    const auto* chord = selected ? As<NoteRest>(selected->GetObject()) : nullptr;
    // Once the grace note is entered, it is what is selected. This is then false, and the next
    // digit goes to ChangeSelectedFrets.
    return tool->GetModel().IsGraceNote() && chord && !chord->IsGraceNote();
}

} // namespace

bool IsWritingTablature(const ScoreView& view) {
    const Music& music = view.GetMusic();
    // Without a selection the caret decides; with one, the stave type at its earliest item does,
    // wherever the caret is.
    if (!music.GetSelectionList().GetFirst(view.GetPart())) return IsCaretOnString(view.GetOwner());
    const SelectedItem first = FindSelectionEdge(music, view.GetPart(), SelectionEdge::Earliest);
    if (!first || !first.item->IsRhythmic()) return false;
    const StaveType* const type =
        first.stave->GetStaveTypeAt(first.bar->GetIndex(), first.item->Position(), view.GetPart());
    return type && type->IsTab();
}

bool EnterFret(ScoreView& view, int fret, const EditContext& edit) {
    // Comes first, since the selected fret would otherwise be changed instead of getting a grace
    // note before it.
    if (BeginsGraceNote(view)) return EnterAtCaret(view, fret, edit);
    if (ChangeSelectedFrets(view, fret, edit)) return true;
    // In place of a selected rest.
    if (!IsCaretOnString(view.GetOwner()) && IsWritingTablature(view)) StartNoteInput(view, edit);
    // The caret is asked again, because StartNoteInput may just have put it on a string. False
    // means that no fret was written.
    return IsCaretOnString(view.GetOwner()) && EnterAtCaret(view, fret, edit);
}
