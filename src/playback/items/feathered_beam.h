#pragma once

#include <optional>

class NoteRest;

// When a note under a feathered beam is played: the notes of the beam get faster or slower within
// the time that they have together. In ticks of the bar.
struct FeatheredTime {
    int start;
    int length;
};

// None for notes that are played as written.
std::optional<FeatheredTime> FindFeatheredTime(const NoteRest& chord);
