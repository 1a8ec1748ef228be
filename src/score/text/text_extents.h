#pragma once

#include <cstdint>

// The size of a text in 1/32 spaces, from its first line's start.
struct TextExtents {
    int32_t width = 0;
    int32_t height = 0; // of the first line above its baseline
    int32_t depth = 0;  // from there to the bottom of the last line

    int32_t FullHeight() const { return height + depth; }
    bool operator==(const TextExtents&) const = default;
};

// A text without what stands before its first and after its last letter (digits, dots, brackets):
// syllables are centred on their letters.
struct TextEdgeWidths {
    int32_t leading = 0;
    int32_t trailing = 0;
};
