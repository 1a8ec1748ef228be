#pragma once

#include "score/housestyle/style_id.h"

#include <cstdint>

class Music;
class TextStyle;
class XMLNode;

enum class TextSide { Above, Below, OfStyle };
// What is not below the stave says so.
TextSide GetPlacement(const XMLNode& element);

// Where a text is to stand, in 1/32 spaces.
struct TextPlacement {
    static constexpr int16_t kNotGiven = INT16_MIN;

    TextStyle* style = nullptr;
    int16_t dx = kNotGiven;
    int16_t dy = kNotGiven;

    // What the element says about it.
    static TextPlacement FromAttributes(const XMLNode& element);
    // An offset to the side takes the place of the style's, one upwards is added to it.
    void Complete(const Music& music, const StyleId& styleId, TextSide side);
};
