#pragma once

#include <cstdint>

class Music;

// A bar whose system is indented has a gap before it when it comes to stand within a system, as a
// coda does. What is narrower, in 1/32 spaces, only moved the start of its system a little.
constexpr int kLeastGapInSystem = 64;
constexpr bool IsGapInSystem(int indent) {
    return indent >= kLeastGapInSystem;
}

// Whether clef, key and time are written anew behind a bar that ends a section: at the start of the
// next system, or behind a gap, as after an incipit. No sign before tells then what they will be.
bool IsSectionBegunAnew(const Music& music, int lastBar, int32_t part);
// Lines also end there because they are full, or by an automatic break. The last bar, which is laid
// out, doesn't get the room then that it has for these signs.
bool IsRoomForSignsLeftOut(const Music& music, int lastBar, int32_t part);
// Either of them.
bool IsNextSectionElsewhere(const Music& music, int lastBar, int32_t part);
