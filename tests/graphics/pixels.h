/*
 * Gives tests a white picture in memory to draw on, and copies its bitmap back out of GDI to look
 * at single pixels or at the box around the drawing.
 */
#pragma once

#include "graphics/memory_surface.h"
#include "platform/gdi.h"

#include <vector>

// A white memory surface whose pixels can be looked at.
class PixelPicture : public MemorySurface {
public:
    PixelPicture(int width, int height)
        : MemorySurface(width, height), width_(width), height_(height) {
        FillRect(RECT{0, 0, width, height}, GuiColors::White);
    }

    std::vector<GuiColor> Pixels() const {
        BITMAPINFO info{};
        // The negative height asks for the top row first, so that pixel x, y is found at y *
        // width_ + x.
        info.bmiHeader = {40, width_, -height_, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
        std::vector<GuiColor> pixels(static_cast<size_t>(width_) * height_);
        GetDIBits(GetDC(), GetBitmap().GetHandle(), 0, height_, pixels.data(), &info,
                  DIB_RGB_COLORS);
        return pixels;
    }
    // Copies the whole picture for one pixel, so a loop does better to call Pixels once.
    GuiColor At(int x, int y) const { return Pixels()[static_cast<size_t>(y) * width_ + x]; }
    // The smallest box that holds every pixel that is not white.
    RECT Ink() const {
        const std::vector<GuiColor> pixels = Pixels();
        // Starts inside out, so a blank picture yields a left edge beyond the right one.
        RECT box{width_, height_, 0, 0};
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x)
                if (pixels[static_cast<size_t>(y) * width_ + x] != GuiColors::White)
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
        return box;
    }

private:
    int width_;
    int height_;
};

inline void SetSmoothingOf(Surface& surface, uint32_t smoothing) {
    surface.Control(Surface::SetSmoothing, &smoothing);
}

inline bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}
