#pragma once

#include "score/notes/note.h"

#include <optional>

class StaveState;

// The note that a place on a stave means, as far from its middle as given (1/32 spaces, upwards):
// with the accidental in force there, on tablature the open string, on percussion staves the first
// sound. Nothing beyond the range of notes or strings.
std::optional<Note> NoteAtHeight(const StaveState& state, int height);
