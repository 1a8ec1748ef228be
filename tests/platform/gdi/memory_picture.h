/*
 * Pairs a memory device context with a bitmap of the display's depth, so that tests can draw
 * through the usual calls and then read the pixels directly. The bitmap stays selected for the
 * whole life of the object.
 */
#pragma once

#include "platform/gdi.h"
#include "platform/gdi/device_context_object.h"

// A white picture in memory to draw on and look at.
class MemoryPicture {
public:
    MemoryPicture(int width, int height) : dc(CreateCompatibleDC(nullptr)) {
        // A new memory context alone would give a bitmap of one bit per pixel.
        const HDC display = CreateDC(u"DISPLAY", nullptr, nullptr, nullptr);
        bitmap = CreateCompatibleBitmap(display, width, height);
        DeleteDC(display);
        first_ = SelectObject(dc, bitmap);
        const RECT all{0, 0, width, height};
        FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    }
    ~MemoryPicture() {
        // The first bitmap goes back before ours is deleted, and the context goes last.
        SelectObject(dc, first_);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }

    // The top byte is no part of the colour. The place must lie inside the picture, as nothing is
    // checked here.
    uint32_t At(int x, int y) const { return bitmap->pixels.Row(y)[x] & 0xFFFFFF; }
    // The smallest box that holds every pixel that is not white.
    RECT Ink() const {
        // Starts inside out, so any pixel replaces all four sides, and a blank picture returns
        // these values unchanged.
        RECT box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
        for (int y = 0; y < bitmap->pixels.Height(); ++y)
            for (int x = 0; x < bitmap->pixels.Width(); ++x)
                if (At(x, y) != 0xFFFFFF)
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
        return box;
    }
    std::vector<uint32_t> Pixels() const {
        // Reads all rows in one stretch, which relies on their lying side by side without gaps.
        const uint32_t* first = bitmap->pixels.Row(0);
        return {first, first + bitmap->pixels.Width() * bitmap->pixels.Height()};
    }

    HDC dc;
    HBITMAP bitmap;

private:
    HGDIOBJ first_;
};
