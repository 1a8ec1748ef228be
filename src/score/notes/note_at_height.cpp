/*
 * Turns a height on a stave into a note by rounding to the nearest place. On tablature the place
 * is a string, which gives its open pitch; elsewhere it is a step, whose pitch the stave state
 * supplies and whose notehead comes from the pitch map, if the stave type has one.
 */
#include "score/notes/note_at_height.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/stave_type.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cmath>

namespace {

std::optional<Note> OpenStringAt(const StaveState& state, int height) {
    const StaveType& type = *state.GetStaveType();
    const StaveType::Tuning& tuning = *type.GetTuning();
    const int separation = std::max<int>(type.StaveLineSeparation, 1);
    // With Height() 240, a separation of 48 and notes on lines, height 30 is 150 from the bottom,
    // 3.125 separations, so string 3.
    const int fromBottom = height + type.Height() / 2 - (type.NotesOnSpaces ? separation / 2 : 0);
    const long string = std::lround(static_cast<double>(fromBottom) / separation);
    if (string < 0 || string >= static_cast<long>(tuning.size())) return std::nullopt;
    Note note = Note::FromPitch(tuning[string]);
    note.SetStringNum(static_cast<int>(string));
    return note;
}

int NoteheadAt(const PitchMap& sounds, int position) {
    const int place = sounds.GetCentralPosIndex() + position;
    if (place < 0 || place >= sounds.Count() || sounds.At(place).empty()) return 0;
    return sounds.At(place).front().NoteHead;
}

} // namespace

std::optional<Note> NoteAtHeight(const StaveState& state, int height) {
    if (state.IsOnTablature()) return OpenStringAt(state, height);
    const Note reference(kHighestStep / 2, 0);
    const int position = static_cast<int>(std::lround(static_cast<double>(height) / kHalfSpace));
    // If the reference, step 37, sits at position -4, position 0 means step 41.
    const int step = reference.Diat() + position - state.GetNoteStavePosition(reference);
    // Tested before the note is made, since SetPitch would move it by octaves instead.
    if (step < 0 || step > kHighestStep) return std::nullopt;
    Note note(step, state.PitchInForce(step));
    const StaveType* const type = state.GetStaveType();
    if (type && type->GetPitchMap()) note.SetNoteStyle(NoteheadAt(*type->GetPitchMap(), position));
    return note;
}
