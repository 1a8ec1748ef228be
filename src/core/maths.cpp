/*
 * Rounds and scales numbers, shapes a curve, moves an interval to show another and names pitches.
 * The integer results rest on RoundToInt, which limits the value before it converts it.
 */
#include "core/maths.h"

#include <climits>
#include <cmath>

int RoundToInt(double value) {
    // NaN would pass through Clamp, as its comparisons are false, and the cast would be undefined.
    if (std::isnan(value)) return 0;
    return static_cast<int>(Clamp<double>(std::round(value), INT_MIN, INT_MAX));
}

int LinearMapClamped(double value, double fromLow, double fromHigh, int toLow, int toHigh) {
    if (fromLow == fromHigh) return toLow;
    const double fraction = (value - fromLow) / (fromHigh - fromLow);
    // Subtracting as double keeps a wide target range from overflowing int.
    const int mapped = RoundToInt(toLow + fraction * (static_cast<double>(toHigh) - toLow));
    // Clamp needs the lower limit first, so a falling range such as 100 to 0 is swapped.
    return toLow < toHigh ? Clamp(mapped, toLow, toHigh) : Clamp(mapped, toHigh, toLow);
}

float ShapeCurve(float curvature, float fraction) {
    constexpr float kNearEnd = 0.001f;
    // The 4 makes the bulge equal `curvature` in the middle: 0.25 at 0.5 gives 0.75.
    const float height = fraction + 4 * curvature * fraction * (1 - fraction);
    if (std::abs(height) <= kNearEnd) return 0;
    return std::abs(height - 1) <= kNearEnd ? 1 : height;
}

void Span::Reveal(const Span& target, int32_t margin) {
    const int32_t length = Length();
    const auto startAt = [&](int32_t at) { *this = {at, at + length}; };
    const auto endAt = [&](int32_t at) { *this = {at - length, at}; };
    const bool startsBefore = target.start < start + margin;
    const bool endsAfter = target.end > end - margin;
    // The target fits with its margins: for 0 to 100, target 120 to 130 and margin 10, the result
    // is 40 to 140.
    if (target.Length() + 2 * margin < length) {
        if (startsBefore)
            startAt(target.start - margin);
        else if (endsAfter)
            endAt(target.end + margin);
        return;
    }
    if (target.start <= start && target.end >= end) return;
    // Too long to fit, so its nearer end is shown.
    if (startsBefore)
        endAt(target.end + margin);
    else if (endsAfter)
        startAt(target.start - margin);
}

const String& PitchClassName(int pitch, bool sharps) {
    static const String kSharps[12] = {u"C"_s,  u"C#"_s, u"D"_s,  u"D#"_s, u"E"_s,  u"F"_s,
                                       u"F#"_s, u"G"_s,  u"G#"_s, u"A"_s,  u"A#"_s, u"B"_s};
    static const String kFlats[12] = {u"C"_s,  u"Db"_s, u"D"_s,  u"Eb"_s, u"E"_s,  u"F"_s,
                                      u"Gb"_s, u"G"_s,  u"Ab"_s, u"A"_s,  u"Bb"_s, u"B"_s};
    // Two quarter tones make a semitone: 121 gives 60, thus C; -1 gives -1, thus 11, B.
    const int semitone = (pitch >> 1) % 12;
    return (sharps ? kSharps : kFlats)[semitone < 0 ? semitone + 12 : semitone];
}
