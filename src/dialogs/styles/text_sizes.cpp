/*
 * Turns stored text sizes and distances into the points and millimetres that users see, and back,
 * in proportion to the stave height; values going back are rounded and kept within 16 bits.
 */
#include "dialogs/styles/text_sizes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kUnitsPerStave = 128;
constexpr float kSizePerPoint = kUnitsPerStave * 25.4f / 72; // on a stave of 1 mm
constexpr int kSmallestSize = 3;
constexpr float kNearlyWhole = 0.08f;

int16_t ToUnits(float value) {
    using Limits = std::numeric_limits<int16_t>;
    return static_cast<int16_t>(
        std::lround(std::clamp<float>(value, Limits::min(), Limits::max())));
}

} // namespace

float GetTextPoints(int size, float staveHeight) {
    const float points =
        staveHeight * static_cast<float>(std::max(size, kSmallestSize)) / kSizePerPoint;
    // Stored sizes are whole numbers, so a typed 10 on a 7 mm stave becomes 64.5, is kept as 65
    // and comes back as 10.08. Being within 0.08 of 10, it still reads 10.
    const float whole = std::round(points);
    return std::abs(points - whole) <= kNearlyWhole ? whole : std::round(points * 10) / 10;
}

String FormatTextSize(int size, float staveHeight) {
    return String(GetTextPoints(size, staveHeight), 1, true);
}

int16_t TextSizeFromPoints(float points, float staveHeight) {
    return std::max(ToUnits(points * kSizePerPoint / staveHeight), int16_t{kSmallestSize});
}

float UnitsToMillimetres(int units, float staveHeight) {
    return static_cast<float>(units) * staveHeight / kUnitsPerStave;
}

int16_t MillimetresToUnits(float mm, float staveHeight) {
    return ToUnits(mm * kUnitsPerStave / staveHeight);
}
