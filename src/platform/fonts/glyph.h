#pragma once

#include <cstdint>

namespace platform {

class FontFace;

// A character at one size: how far it moves on, and the mask of its ink (0 to 255).
struct Glyph {
    const uint8_t* mask;
    int left; // of the mask from the drawing point on the baseline, y down
    int top;
    int width;
    int height;
    int advance;
    FontFace* face;
    unsigned index; // in the face
};

} // namespace platform
