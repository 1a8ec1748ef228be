#pragma once

#include "graphics/graphic_surface.h"
#include "graphics/gui_bitmap.h"

// A picture in memory to draw on.
class MemorySurface : public GraphicSurface {
public:
    // Of the same kind as the surface's; black and white only when `isColour` is false. Without
    // memory it has no context and draws nothing.
    MemorySurface(const Surface& surface, int width, int height, bool isColour = true);
    // For the screen, with no window at hand.
    MemorySurface(int width, int height);
    ~MemorySurface() override;

    const GuiBitmap& GetBitmap() const { return bitmap_; }

private:
    GuiBitmap bitmap_;
    HGDIOBJ previousBitmap_ = nullptr;
};
