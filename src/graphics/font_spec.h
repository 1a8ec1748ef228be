#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

// What a font is asked for by.
struct FontSpec {
    static constexpr int One = 8192; // of angles (a degree) and factors

    String faceName;
    int32_t size = 0;  // height in drawing units
    int32_t angle = 0; // 1/8192 degrees, counter-clockwise
    bool bold = false;
    bool italic = false;
    bool underline = false;
    int32_t width = 0;       // of an average character, 0: natural
    bool cellHeight = false; // the size is that of the cell, not of the characters
    int32_t factor = One;    // only tells fonts apart

    bool operator==(const FontSpec&) const = default;
    uint32_t Hash() const;
};
