/*
 * Changes how selected notes are written, and the colour of selected items. The commands for notes
 * share EditNoteRests, which walks the selection within one named edit, hands each chord or rest
 * with its bar to a callback and tells whether there was one; most callers turn a false into a
 * message. For colours the view's owner keeps the last choice: ChooseColour stores it there and
 * ReapplyColour reads it back, so a new colour and a repeated one take the same path.
 */
#include "view/commands/notation_commands.h"

#include "gui/cursor.h"
#include "gui/dialogs/colour_chooser.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/joined_strings.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/score_commands.h"
#include "view/commands/selection_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

// In one step to undo. False when no chord or rest is selected.
template <typename Edit>
bool EditNoteRests(ScoreView& view, int nameText, Edit edit) {
    Music& music = view.GetMusic();
    // Opened before the walk, since the iterator and each callback work with it; it lasts until
    // the function returns.
    const ScopedEdit context = view.BeginEdit(nameText);
    bool isAny = false;
    MusicSelectionListIterator walk(context, music.GetSelectionList());
    while (const Selection* entry = walk.Next()) {
        auto* chord = As<NoteRest>(entry->GetObject());
        // Other items, and entries without a bar, are passed over and do not count as found. The
        // callbacks may therefore rely on both references.
        if (!chord || !entry->GetBar()) continue;
        edit(*chord, *entry->GetBar(), context);
        isAny = true;
    }
    return isAny;
}

// The metre is looked up for the bar of each note, so a selection that runs across a change of
// time is beamed by the right one on either side.
void BeamByTimeSignature(NoteRest& noteRest, Bar& bar, const EditContext& edit) {
    const Music& music = bar.GetStave().GetMusic();
    BarEditor(bar, music.GetMeter(bar.GetIndex()), edit).UpdateBeams(noteRest);
}

} // namespace

void ResetBeamGroups(ScoreView& view) {
    if (!EditNoteRests(view, Texts::BeamNotes, BeamByTimeSignature))
        view.ShowTextMessage(Texts::SelectNotesOrRests);
}

void ResetStemsAndBeams(ScoreView& view) {
    const auto reset = [](NoteRest& noteRest, Bar& bar, const EditContext& edit) {
        const BarEditContext context = bar.Context(edit);
        noteRest.SetFlipStem(false, context);
        noteRest.SetForcedStem(false, context);
        noteRest.SetFlipFractionalBeam(false, context);
        // Only for chords with notes: a rest has no stem, so its value is left alone.
        if (noteRest.HasNotes()) noteRest.SetDy(0, context); // the length of its stem
        BeamByTimeSignature(noteRest, bar, edit);
    };
    const bool isAny = EditNoteRests(view, Texts::ResetStemsAndBeams, reset);
    if (!isAny) view.ShowTextMessage(Texts::SelectNotesOrRests);
}

// The result is dropped on purpose of the flow: with no chord or rest selected, nothing happens
// and no message appears.
void ClearArticulations(ScoreView& view) {
    EditNoteRests(view, Texts::Change, [](NoteRest& noteRest, Bar& bar, const EditContext& edit) {
        noteRest.SetArtic(0, bar.Context(edit));
    });
}

// Works in two passes. The walk chooses strings chord by chord and gathers the chords in `joined`;
// only when all of them are known does `joined` choose across them and part the voices. Chords on
// other kinds of stave are skipped.
void RedoTablatureFingering(ScoreView& view) {
    if (!EnsureSelectionInPart(view)) return;
    bool isAnyOnTab = false;
    JoinedStrings joined(view.GetMusic().GetExtras().frets);
    const auto finger = [&](NoteRest& chord, Bar& bar, const EditContext& edit) {
        // Must come before the cast below, which holds only for a stave that is not the system
        // stave.
        if (chord.IsRest() || bar.GetStave().IsSystemStave()) return;
        // Asked at the position of the chord, as the type of a stave can differ from place to
        // place.
        const StaveType* const type = static_cast<const Stave&>(bar.GetStave())
                                          .GetStaveTypeAt(bar.GetIndex(), chord.Position(), edit);
        if (!type || !type->IsTab()) return;
        isAnyOnTab = true;
        NoteList notes = chord.Notes();
        FretChooser(*type->GetTuning(), view.GetMusic().GetExtras().frets).ChooseStrings(notes);
        // The strings were chosen on a copy, so a chord that comes out the same is not written and
        // leaves nothing to undo. It joins the others below all the same.
        if (!(notes == chord.Notes())) chord.SetNoteList(notes, bar.Context(edit));
        joined.Add(chord);
    };
    {
        const BusyCursor busy;
        // EditNoteRests opens an edit of its own inside this one; the outer one is needed to hold
        // the two steps after the walk as well. The braces end it, and the waiting cursor, before
        // a message can appear.
        const ScopedEdit edit = view.BeginEdit(Texts::RedoTablatureFingering);
        EditNoteRests(view, Texts::RedoTablatureFingering, finger);
        joined.Choose(edit);
        joined.PartVoices(edit);
    }
    if (!isAnyOnTab) view.ShowTextMessage(Texts::SelectNotesOnTablature);
}

// --- Colours ---

void ChooseColour(ScoreView& view) {
    const Selection* const entry = view.GetFirstSelected();
    if (!entry) return view.ShowNothingSelected();
    const Item* const item = entry->IsBarItem() ? entry->GetItem() : nullptr;
    // What the chooser starts with: the colour of the first selected item as this part shows it,
    // or black for a selection that is no item in a bar.
    const GuiColor present = item ? item->GetColour(view.GetPart()) : GuiColors::Black;
    ColourChooser chooser(view, present);
    if (!chooser.Run()) return;
    // Stored before ReapplyColour, which takes the colour from there. A cancelled chooser returns
    // above and leaves the earlier choice in place.
    view.GetOwner().GetLastChosenColour() = chooser.GetColour();
    ReapplyColour(view);
}

void ReapplyColour(ScoreView& view) {
    Music& music = view.GetMusic();
    if (!music.GetSelectionList().GetFirst(view.GetPart())) return view.ShowNothingSelected();
    const ScopedEdit edit = view.BeginEdit(Texts::ChangeColour);
    bool isAny = false;
    MusicSelectionListIterator walk(edit, music.GetSelectionList());
    while (const Selection* entry = walk.Next()) {
        // Only items in bars take a colour. If the selection holds nothing else, isAny stays false
        // and the message below says so.
        if (!entry->IsBarItem() || !entry->GetBar()) continue;
        entry->GetItem()->SetColour(view.GetOwner().GetLastChosenColour(),
                                    entry->GetBar()->Context(edit));
        isAny = true;
    }
    if (!isAny) view.ShowTextMessage(Texts::CannotHaveOtherColour);
}
