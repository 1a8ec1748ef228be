#pragma once

#include "platform/gdi/pixel_surface.h"

#include <vector>

// Pictures of one size, such as those of a toolbar, with transparent parts.
struct ImageListObject {
    int width;
    int height;
    COLORREF background; // CLR_NONE: shows what is there
    std::vector<platform::PixelSurface> images;
};
