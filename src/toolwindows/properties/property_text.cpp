/*
 * Turns property values into the text of a field and typed text back into values, with the kind of
 * the property choosing the conversion. The two functions are inverses except for rounding.
 * Distances and text sizes also depend on the options and the part, so both directions need the
 * same ones.
 */
#include "toolwindows/properties/property_text.h"

#include "core/text/typed_number.h"
#include "score/options/distance_text.h"
#include "score/options/music_options.h"
#include "score/parts/part_selection.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kWholePercentage = 8192; // 100 %
// An inch is 72 points or 25.4 mm.
constexpr double kPointsPerMm = 72 / 25.4;
constexpr double kStaveUnits = 128; // a stave's height in 1/32 spaces, which sizes of text are in
constexpr double kSmallestText = 1; // points

// Points to a unit of the part's texts.
double GetTextScale(const MusicOptions& rules, const PartSelection& part) {
    // With a stave 7 mm high a unit is about 0.155 points. Typed 12 points thus become 77 units,
    // which are about 11.9 points when shown again.
    return rules.GetStaveHeightmm(part) * kPointsPerMm / kStaveUnits;
}

bool IsNumber(const String& text) {
    // One digit anywhere is enough, so a unit or sign beside it does no harm, while an empty field
    // or a lone minus gives no value.
    return std::any_of(text.begin(), text.end(), IsDigitChar);
}

} // namespace

String FormatProperty(PropertyKind kind, const ItemCreateSpec& value, const MusicOptions& rules,
                      const PartSelection& part) {
    if (value.IsEmpty()) return {};
    switch (kind) {
    case PropertyKind::Distance:
        // The low 16 bits are read as a signed number: 65535 is shown as the distance -1.
        return FormatDistance(rules, part, DistanceUse::Properties,
                              static_cast<int16_t>(value.AsInt()), false, false);
    case PropertyKind::Percentage:
        return String(static_cast<int>(std::lround(value.AsInt() * 100 / kWholePercentage)));
    case PropertyKind::TextSize:
        // A negative size leaves the field empty.
        return value.AsInt() < 0 ? String()
                                 : String(value.AsInt() * GetTextScale(rules, part), 1, false);
    default:
        return String(value.AsInt());
    }
}

ItemCreateSpec ParseProperty(const PropertyControl& control, const String& text,
                             const MusicOptions& rules, const PartSelection& part) {
    if (!IsNumber(text)) return {};
    const double number = TypedNumber(text);
    // The cast drops the fraction: 33 % is 2703.36 and is stored as 2703, which FormatProperty
    // rounds to 33 again.
    const auto whole = [&](double value) {
        return ItemCreateSpec::FromInteger(control.property, static_cast<int32_t>(value));
    };
    switch (control.kind) {
    case PropertyKind::Distance:
        return whole(ParseDistance(rules, part, DistanceUse::Properties, text));
    case PropertyKind::Percentage:
        return whole(std::clamp(number, 0.0, 100.0) * kWholePercentage / 100);
    case PropertyKind::TextSize:
        // At least one point, and no more units than a signed 16-bit number holds.
        return whole(std::min(
            std::round(std::max(number, kSmallestText) / GetTextScale(rules, part)), 32767.0));
    default:
        return whole(text.ToInt());
    }
}
