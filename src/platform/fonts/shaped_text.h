#pragma once

#include "platform/types.h"

#include <string_view>
#include <vector>

namespace platform {

class ScaledFont;
struct Glyph;

// A line whose letters join, carry marks or run to the left. Places are exact, in pixels from the
// start of its baseline, y down.
struct ShapedText {
    // From left to right; marks may come before the letter that carries them.
    struct Letter {
        const Glyph* glyph;
        float x;
        float y;
        int start;  // of the characters that it shows, alone or with those that follow it
        int length; // 0: shows the same as the one before it
        bool isRightToLeft;
    };

    std::vector<Letter> letters;
    std::vector<float> advances; // of each unit as the text has them; letters drawn as one share
    float width = 0;
};

// ScaledFont::Shape keeps the result.
ShapedText ShapeText(ScaledFont& font, std::u16string_view text, bool isRightToLeft);

} // namespace platform
