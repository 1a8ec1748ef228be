#pragma once

#include "platform/types.h"

#include <vector>

// A cursor or an icon: one of the system's own shapes, or a picture.
struct CursorObject {
    WORD standard = 0; // an IDC_ or IDI_ number; 0: a picture
    int width = 0;
    int height = 0;
    int density = 1; // pixels on a side for each that it takes on an ordinary screen
    POINT hotspot{};
    std::vector<uint32_t> pixels; // 0xAARRGGBB rows from the top, colours multiplied by alpha
};
