#pragma once

#include <cstdint>

// What is drawn with smoothed edges: bits of one word, set through Surface::Control.
constexpr uint32_t SmoothsDiagonalLines = 0x002;
constexpr uint32_t SmoothsHorizontalLines = 0x004;
constexpr uint32_t SmoothsVerticalLines = 0x008;
constexpr uint32_t SmoothsCircles = 0x020;
constexpr uint32_t SmoothsPolygons = 0x040;
constexpr uint32_t SmoothsCurves = 0x180;         // either bit
constexpr uint32_t SmoothsTextLikeSystem = 0x200; // large text, when the system smooths text
constexpr uint32_t SmoothsLargeText = 0x400;
constexpr uint32_t TextModeMask = 0x600; // both bits count as none
constexpr uint32_t SmoothsAllText = 0x800;

constexpr uint32_t SmoothsPaths = 0x1CE; // all of these together
