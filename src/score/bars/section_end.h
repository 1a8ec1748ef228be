#pragma once

#include <cstdint>

class Music;

// Whether clef, key and time are written anew behind a bar that ends a section: at the start of the
// next system, or behind a gap, as after an incipit. No sign before tells then what they will be.
bool IsSectionBegunAnew(const Music& music, int lastBar, int32_t part);
