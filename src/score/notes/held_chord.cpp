#include "score/notes/held_chord.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>

bool IsHeldChord(const NoteRest& chord) {
    if (!chord.HasNotes() || !chord.GetBar()) return false;
    int bar = chord.GetBar()->GetIndex();
    const NoteRest* const before =
        chord.GetBar()->GetStave().FindPrevNoteRest(&chord, chord.Voices(), true, bar);
    return before && IsHeldFrom(*before, chord);
}

bool IsHeldFrom(const NoteRest& before, const NoteRest& chord) {
    const auto isHeld = [&](const Note& note) {
        return std::ranges::any_of(before.Notes(), [&](const Note& other) {
            return other.IsTied() && !other.IsTiedWithSlide() && other.Chrom2() == note.Chrom2();
        });
    };
    return chord.HasNotes() && std::ranges::all_of(chord.Notes(), isHeld);
}
