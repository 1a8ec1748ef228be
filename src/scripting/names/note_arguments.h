#pragma once

#include "score/notes/note.h"

#include <cstdint>
#include <optional>

class StaveState;

constexpr int kHighestKey = 127; // of MIDI

// A note as scripts give it.
struct NoteArguments {
    int pitch = 0; // a MIDI key
    int step = 0;  // 0: as the key of the stave asks for
    int string = kNoString;
    bool isTied = false;
};

// None when a value is out of range. Without a string the tablature chooses one; there is no state
// on the system stave.
std::optional<Note> MakeNote(const NoteArguments& values, const std::optional<StaveState>& state);

int ClampToInteger(int64_t value);
