/*
 * Passes the pitch changes of an edited chord on to the notes tied to it. Each moved note goes to
 * ChangeHeldNotes with its old and new state and a test for the notes to leave alone. Grace notes
 * are left out.
 */
#include "score/edits/moved_notes.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/chord_editor.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"

#include <algorithm>
#include <ranges>

void MoveHeldNotes(const ChordEditor& edited, const MusicSelectionList& selection,
                   const EditContext& edit) {
    const std::vector<MovedNote>& moved = edited.GetMoved();
    if (moved.empty() || edited.GetChord().IsGraceNote()) return;
    const auto movesItself = [&](const NoteRest& chord, int note) {
        // In a range, chords before the edited one count as moving themselves, which keeps them as
        // they were. In a list of single objects, the mask has to name this very note.
        if (selection.IsRange())
            return chord.GetStart() < edited.GetChord().GetStart() ||
                   selection.IsSelected(edit, chord, &chord.GetBar()->GetStave(), chord.GetBar());
        const Selection* const entry = selection.FindEntry(edit, chord);
        return entry && entry->GetMask().Test(NoteRestPart::Notes + note);
    };
    const auto follow = [&](const MovedNote& note) {
        if (selection.IsRange() && !note.before.IsHeld()) return;
        ChangeHeldNotes(edited.GetChord(), note.before, note.after, edit, movesItself);
    };
    // The outermost first: none comes to the old pitch of one that still has to go.
    if (moved[0].after.Chrom2() > moved[0].before.Chrom2())
        std::ranges::for_each(moved | std::views::reverse, follow);
    else
        std::ranges::for_each(moved, follow);
}
