#pragma once

#include "core/text/text.h"

#include <cstdint>

// Sizes of texts as users know them: in points, on staves of a height in mm. Scores keep 1/32
// spaces.
constexpr float kReferenceStaveHeight = 7;

// The number that users see: whole, when it nearly is, else with one decimal.
float GetTextPoints(int size, float staveHeight);
String FormatTextSize(int size, float staveHeight);
int16_t TextSizeFromPoints(float points, float staveHeight);

// Distances in mm.
float UnitsToMillimetres(int units, float staveHeight);
int16_t MillimetresToUnits(float mm, float staveHeight);
