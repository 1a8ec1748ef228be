#pragma once

#include "graphics/pixels.h"
#include "platform/gdi/pixel_surface.h"

// PixelSurface holds the same pixels as the memory surface, and can be saved.
inline void SavePicture(const PixelPicture& picture, int width, int height, const char* path) {
    const std::vector<GuiColor> pixels = picture.Pixels();
    platform::PixelSurface copy(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            copy.Row(y)[x] = 0xFF000000 | pixels[static_cast<size_t>(y) * width + x];
    copy.SavePng(path);
}
