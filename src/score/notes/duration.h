#pragma once

#include <cstdint>

class String;

// A note value as chords store it: 2^code units (8 is a quarter), lengthened by up to 3 dots.
struct NoteValue {
    static constexpr int kQuarter = 8; // and longer ones: never beamed
    static constexpr int kMaxDots = 3;

    int code = kQuarter;
    int dots = 0;

    // The longest value that is not longer than the duration; at least 1.
    static NoteValue FromDuration(int duration);
    int Duration() const;
    bool operator==(const NoteValue&) const = default;
};

// "quarter + dot"
String DurationName(const NoteValue& value);
// "q."; empty for values that have no letter.
String DurationLetterCode(const NoteValue& value);
