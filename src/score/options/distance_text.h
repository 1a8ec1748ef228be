#pragma once

#include "core/text/text.h"
#include "score/options/part_number.h"

class MusicOptions;

// Distances as users read and type them, in the unit that they prefer.
enum class DistanceUnit : int32_t { Millimetre, Inch, Point, Space };

// The user's units: for pages, for staves, and for single objects in the properties window.
enum class DistanceUse { Document, Staff, Properties, Count };
DistanceUnit GetDistanceUnit(DistanceUse use);
void SetDistanceUnit(DistanceUse use, DistanceUnit unit);

// Distances are 1/32 spaces of the part's staves; those on a small stave are shown as they come
// out.
String FormatDistance(const MusicOptions& rules, PartNumber part, DistanceUse use, int16_t distance,
                      bool onSmallStave, bool trim);
// 0 for a text that is no number.
int16_t ParseDistance(const MusicOptions& rules, PartNumber part, DistanceUse use,
                      const String& text);
