#pragma once

#include <cstdint>
#include <vector>

class Bar;
struct PartSelection;

// A clef or a key that is shown within a bar, where its place has a column of its own. It reaches
// from left to right of that, in 1/32 spaces.
struct InnerSign {
    int16_t position;
    int left;
    int right;
};
// In their order.
std::vector<InnerSign> FindInnerSigns(const Bar& bar, const PartSelection& part);
