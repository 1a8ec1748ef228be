#pragma once

#include <cstdint>

// The note styles that every house style begins with: notes hold these numbers.
enum class Notehead : uint8_t {
    Ordinary,
    Cross,
    Diamond,
    Beat,
    BeatWithoutStem,
    Triangle,
    Harmonic,
    Headless,
    CircledCross,
    BackSlanted,
    WithoutStem
};
