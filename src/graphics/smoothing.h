#pragma once

#include <cstdint>

// What is drawn with smoothed edges: bits of one word, set through Surface::Control.
enum Smoothing : uint32_t {
    SmoothsDiagonalLines = 0x002,
    SmoothsHorizontalLines = 0x004,
    SmoothsVerticalLines = 0x008,
    SmoothsCircles = 0x020,
    SmoothsPolygons = 0x040,
    SmoothsCurves = 0x180,         // either bit
    SmoothsTextLikeSystem = 0x200, // large text, when the system smooths text
    SmoothsLargeText = 0x400,
    TextModeMask = 0x600, // both bits count as none
    SmoothsAllText = 0x800,

    SmoothsPaths = 0x1CE, // all of these together
};
