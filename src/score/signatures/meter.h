#pragma once

#include <vector>

// A metre as bars and playback use it. Lengths count 1024 to a whole note.
struct Meter {
    int numerator = 4;
    int denominator = 4;
    std::vector<int> groups; // sizes in units, for short units alone

    int GetUnitLength() const;
    int GetBarLength() const { return numerator * GetUnitLength(); }
    // Three units where the metre is a compound one.
    int GetBeatLength() const;
    int GetGroupLength(int index) const; // a beat where there are no groups

    bool operator==(const Meter&) const = default;
};

// The smallest common denominator (4, 8 or 16) in which a bar of that length can be written. False,
// and 4 for the denominator, when there is none.
bool MeterFromBarLength(int length, Meter& meter);
