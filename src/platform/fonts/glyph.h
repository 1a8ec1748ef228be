#pragma once

#include <cstdint>

namespace platform {

class FontFace;

// A character at one size: how far it moves on, and the mask of its ink (0 to 255).
struct Glyph {
    const uint8_t* mask; // null: blank, or so large that it is drawn from its outline
    int left;            // of the mask from the drawing point on the baseline, y down
    int top;
    int width;
    int height;
    int rowSize; // of the mask: the width and up to three empty pixels
    int advance; // whole pixels
    float exactAdvance;
    FontFace* face;
    unsigned index; // in the face
};

} // namespace platform
