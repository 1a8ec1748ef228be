#pragma once

#include <cstdint>
#include <optional>
#include <span>

class MIDIInFile;

// When the key of a note was pressed and let go, in ticks of a file.
struct KeyTimes {
    int64_t down;
    int64_t up;
};

// Notation programs begin their notes where note values do. They end there, too, or all hold the
// same part of their lengths: that part, in percent. Null for what was played.
std::optional<int> FindWrittenTouch(std::span<const KeyTimes> notes, const MIDIInFile& file);
