#pragma once

#include <cstdint>

#include "core/text/utf16_string.h"

// To the nearest integer, halves away from 0; out of range gives the nearest limit.
int RoundToInt(double value);
inline int RoundFloatToInt(float value) {
    return RoundToInt(value);
}

// Maps `value` in a straight line from one range onto another, rounds it and keeps it inside.
int LinearMapClamped(double value, double fromLow, double fromHigh, int toLow, int toHigh);
inline int ScaleToRange(int value, int fromLow, int fromHigh, int toLow, int toHigh) {
    return LinearMapClamped(value, fromLow, fromHigh, toLow, toHigh);
}

template <typename T>
constexpr T Clamp(T value, T low, T high) {
    if (value < low) return low;
    return high < value ? high : value;
}
template <typename T>
constexpr T Minimum(T a, T b) {
    return b < a ? b : a;
}

// Rounded down, below 0 too, and what then remains: 0 up to the divisor.
constexpr int FloorDivide(int value, int divisor) {
    return value / divisor - (value % divisor < 0);
}
constexpr int Modulo(int value, int divisor) {
    return (value % divisor + divisor) % divisor;
}

// The height at `fraction` of an arc from (0, 0) to (1, 1) whose middle lies `curvature` above the
// diagonal. Within 0.001 of 0 or 1 it is exactly that.
float ShapeCurve(float curvature, float fraction);

// An interval on one axis, such as what a window shows of it.
struct Span {
    int32_t start = 0;
    int32_t end = 0;

    int32_t Length() const { return end - start; }
    // Moves this interval by the least amount that shows the target with the margin around it.
    void Reveal(const Span& target, int32_t margin);
    bool operator==(const Span&) const = default;
};

// "C" to "B" for a pitch in quarter tones, with sharps or flats.
const String& PitchClassName(int pitch, bool sharps);

// The parts of a colour 0xRRGGBB.
namespace ColourBytes {
constexpr uint32_t Red(uint32_t colour) {
    return colour >> 16 & 0xFF;
}
constexpr uint32_t Green(uint32_t colour) {
    return colour >> 8 & 0xFF;
}
constexpr uint32_t Blue(uint32_t colour) {
    return colour & 0xFF;
}
constexpr uint32_t WithoutHighByte(uint32_t colour) {
    return colour & 0xFFFFFF;
}
constexpr uint32_t WithRed(uint32_t colour, uint32_t red) {
    return (colour & ~0xFF0000u) | (red & 0xFF) << 16;
}
constexpr uint32_t WithGreen(uint32_t colour, uint32_t green) {
    return (colour & ~0xFF00u) | (green & 0xFF) << 8;
}
constexpr uint32_t WithBlue(uint32_t colour, uint32_t blue) {
    return (colour & ~0xFFu) | (blue & 0xFF);
}
} // namespace ColourBytes
