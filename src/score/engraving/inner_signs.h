#pragma once

#include <cstdint>
#include <vector>

class Bar;
struct PartSelection;

// A clef or a key that is shown within a bar, where its place has a column of its own. It reaches
// from left to right of that, and from the middle of the stave to its top and bottom, in 1/32
// spaces.
struct InnerSign {
    int16_t position = 0;
    int left = 0;
    int right = 0;
    int top = 0;
    int bottom = 0;
};
// In their order.
std::vector<InnerSign> FindInnerSigns(const Bar& bar, const PartSelection& part);
