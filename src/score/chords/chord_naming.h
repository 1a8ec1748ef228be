#pragma once

#include "score/chords/chord_name.h"

#include <optional>
#include <vector>

class Note;

// The name of what some notes sound together, over the lowest of them; none when no chord has these
// notes. A fifth may be missing.
std::optional<ChordName> NameChord(const std::vector<Note>& notes);
