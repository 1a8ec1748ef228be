/*
 * Turns the numbers a script gives into a Note, refusing a bad pitch or step, and narrows 64-bit
 * values to int by saturation.
 */
#include "scripting/names/note_arguments.h"

#include "score/notes/pitch_spelling.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <limits>

std::optional<Note> MakeNote(const NoteArguments& values, const std::optional<StaveState>& state) {
    constexpr int highestString = 126;
    if (values.pitch < 0 || values.pitch > kHighestKey) return std::nullopt;
    if (values.step < 0 || values.step >= kHighestStep) return std::nullopt;
    // Notes count in half semitones, so key 60 becomes 120.
    const int pitch = 2 * values.pitch;
    Note note = Note::FromPitch(pitch);
    if (state) FitNote(*state, note);
    if (values.step > 0) note.SetPitch(values.step, pitch, true);
    // A string outside 0 to 126 is ignored, not refused.
    if (values.string >= 0 && values.string <= highestString) note.SetStringNum(values.string);
    note.SetTied(values.isTied);
    return note;
}

int ClampToInteger(int64_t value) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<int64_t>(value, Limits::min(), Limits::max()));
}
