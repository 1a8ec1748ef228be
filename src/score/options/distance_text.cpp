/*
 * Turns distances in 1/32 spaces into text in the user's unit, and typed text back into distances.
 * Both ways look up the unit chosen for the given use; spaces convert by a fixed factor, the other
 * units through millimetres and the stave size of the part.
 */
#include "score/options/distance_text.h"

#include "core/text/typed_number.h"
#include "score/options/music_options.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cmath>

namespace {

// The height of a stave in 1/32 spaces: four spaces of 32.
constexpr int kStave = 128;

struct UnitForm {
    float millimetres;
    int decimals;
    int exactDecimals; // in the properties window
};
UnitForm FormOf(DistanceUnit unit) {
    switch (unit) {
    case DistanceUnit::Inch:
        return {25.4f, 2, 3};
    case DistanceUnit::Point:
        return {0.35277778f, 1, 1};
    // Serves millimetres and spaces. For spaces only the decimals matter, as both conversions
    // treat that unit apart.
    default:
        return {1, 1, 2};
    }
}

DistanceUnit& Unit(DistanceUse use) {
    // One set for the whole program, not for each score. The order has to follow DistanceUse.
    static DistanceUnit units[static_cast<int>(DistanceUse::Count)] = {
        DistanceUnit::Millimetre, DistanceUnit::Millimetre, DistanceUnit::Space};
    return units[static_cast<int>(use)];
}

} // namespace

DistanceUnit GetDistanceUnit(DistanceUse use) {
    return Unit(use);
}

void SetDistanceUnit(DistanceUse use, DistanceUnit unit) {
    Unit(use) = unit;
}

String FormatDistance(const MusicOptions& rules, PartNumber part, DistanceUse use, int16_t distance,
                      bool onSmallStave, bool trim) {
    const DistanceUnit unit = GetDistanceUnit(use);
    const UnitForm form = FormOf(unit);
    float value = unit == DistanceUnit::Space
                      ? static_cast<float>(distance) / kSpace
                      : rules.UnitsToMmForPart(part, distance) / form.millimetres;
    // The scale is a percentage: at 75, a distance of 2 is shown as 1.5.
    if (onSmallStave) value *= rules.GetSmallStaveScale(part) / 100.0f;
    return String(value, use == DistanceUse::Properties ? form.exactDecimals : form.decimals, trim);
}

int16_t ParseDistance(const MusicOptions& rules, PartNumber part, DistanceUse use,
                      const String& text) {
    const DistanceUnit unit = GetDistanceUnit(use);
    const float number = static_cast<float>(TypedNumber(text));
    // On a stave of 7 mm, 3.5 mm give 3.5 * 128 / 7 = 64, which is two spaces.
    const float distance = unit == DistanceUnit::Space ? number * kSpace
                                                       : number * FormOf(unit).millimetres *
                                                             kStave / rules.GetStaveHeightmm(part);
    // The nearest: what is shown has lost some decimals, and arrows step through it by 1/32 space.
    return static_cast<int16_t>(std::lround(std::clamp(distance, -32768.0f, 32767.0f)));
}
