#pragma once

#include <cstdint>

class String;

// Rhythmic positions and durations count 1/1024 of a whole note: a quarter lasts 256. The position
// of an item counts from the start of its bar; two values stay with the edges of the bar whatever
// its length is.
constexpr int16_t kBarStart = -1;
constexpr int16_t kBarEnd = 0x7f00;
// For searches: behind everything in a bar, and before everything.
constexpr int16_t kPastBarEnd = 0x7f01;
constexpr int16_t kBeforeBarStart = -2;

constexpr int kQuarterNote = 256;
constexpr int kWholeNote = 1024;

// Voices 1 to 4 are the bits 0 to 3 of a mask.
constexpr uint8_t kAllVoices = 15;
constexpr uint8_t kUpperVoices = 1 | 4; // whose stems go up where voices share a stave

constexpr int32_t ResolveBarPosition(int16_t position, int32_t barStart, int32_t barLength) {
    if (position == kBarStart) return barStart;
    if (position == kBarEnd) return barStart + barLength;
    return barStart + position;
}

constexpr bool PositionNotAfter(int16_t a, int16_t b) {
    if (a == kBarStart) return true;
    return b != kBarStart && a <= b;
}

// Durations as letters: y x e q h w W for 32 to 2048 units. "h." is 768, "h.." 896, "w+q" 1280.
int DurationFromText(const String& text);
enum class DurationTextForm { FirstLetter, FirstLetterWithDot, Whole };
String DurationToText(int units, DurationTextForm form);
