#pragma once

#include <cstdint>
#include <vector>

// Points and boxes on a page or in an item's own coordinates, in 1/32 spaces. y grows upwards, so
// a box's top is the larger y.

struct PagePoint {
    int32_t x = 0;
    int32_t y = 0;
};
using PointList = std::vector<PagePoint>;

struct PageRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};
