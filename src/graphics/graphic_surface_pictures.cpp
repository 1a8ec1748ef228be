/*
 * Copies, tiles and stretches pictures onto dc_, the surface's device context. Copying and tiling
 * take their coordinates as device pixels and copy one to one, and both tiling methods hand each
 * piece to DrawBitmap. Only StretchBitmap passes its corners through Map, and it takes its pixels
 * from a different source when the surface is not a screen.
 */
#include "graphics/graphic_surface.h"
#include "graphics/gui_bitmap.h"
#include "graphics/sheenpaint_library.h"
#include "platform/gdi.h"

#include "platform/rectangles.h"

#include <algorithm>

// Pictures: copied, tiled and stretched.

namespace {

// The first tile that reaches into the rectangle: at or before its edge, in line with the origin.
int FirstTile(int edge, int origin, int size) {
    // The remainder takes the sign of the dividend, so an edge before the origin needs one size
    // added: edge 0, origin 3 and size 5 give -3, then 2, and the tile starts at -2, one size
    // before the origin.
    const int offset = (edge - origin) % size;
    return edge - (offset < 0 ? offset + size : offset);
}

} // namespace

void GraphicSurface::CopyFrom(const RECT& r, const Surface& source, POINT point) {
    BitBlt(dc_, r.left, r.top, r.right - r.left, r.bottom - r.top, source.GetDC(), point.x, point.y,
           SRCCOPY);
}

void GraphicSurface::DrawBitmap(const GuiBitmap& bitmap, int x, int y, int sourceX, int sourceY,
                                int width, int height) {
    BitBlt(dc_, x, y, width, height, bitmap.GetMemoryDC(*this), sourceX, sourceY, SRCCOPY);
}

void GraphicSurface::TileBitmap(const GuiBitmap& bitmap, const RECT& r, POINT origin) {
    int width = 0, height = 0;
    bitmap.GetSize(width, height);
    // A zero size would divide by zero in FirstTile and keep the loops from advancing.
    if (width <= 0 || height <= 0) return;
    for (int y = FirstTile(r.top, origin.y, height); y < r.bottom; y += height) {
        const int top = std::max(y, r.top), bottom = std::min(y + height, r.bottom);
        for (int x = FirstTile(r.left, origin.x, width); x < r.right; x += width) {
            const int left = std::max(x, r.left), right = std::min(x + width, r.right);
            // Only the part inside the rectangle is copied: a tile that starts at -2 with the edge
            // at 0 is read from its column 2 on.
            DrawBitmap(bitmap, left, top, left - x, top - y, right - left, bottom - top);
        }
    }
}

void GraphicSurface::TileBitmapAt(const GuiBitmap& bitmap, int left, int top, int width, int height,
                                  const RECT& clip) {
    int tileWidth = 0, tileHeight = 0;
    bitmap.GetSize(tileWidth, tileHeight);
    if (tileWidth <= 0 || tileHeight <= 0) return;
    for (int y = top; y < top + height; y += tileHeight) {
        for (int x = left; x < left + width; x += tileWidth) {
            const int right = std::min(x + tileWidth, left + width);
            const int bottom = std::min(y + tileHeight, top + height);
            // The clip only saves work. A tile that misses it is skipped; one that crosses it is
            // still drawn up to the edge of the area.
            if (platform::Overlap({x, y, right, bottom}, clip))
                DrawBitmap(bitmap, x, y, 0, 0, right - x, bottom - y);
        }
    }
}

void GraphicSurface::StretchBitmap(const GuiBitmap& bitmap, int x1, int y1, int x2, int y2,
                                   BitmapLook look) {
    const POINT a = Map(x1, y1), b = Map(x2, y2);
    int width = 0, height = 0;
    bitmap.GetSize(width, height);
    // Shrinking drops surplus rows and columns instead of combining their colours. The earlier
    // mode is put back at the end, since dc_ outlives this call.
    const int previousMode = SetStretchBltMode(dc_, COLORONCOLOR);
    if (options_ & IsScreen) {
        StretchBlt(dc_, a.x, a.y, b.x - a.x, b.y - a.y, bitmap.GetMemoryDC(*this, look), 0, 0,
                   width, height, SRCCOPY);
    } else {
        BITMAPINFO info{};
        // Away from the screen the pixels go over as a device-independent bitmap described by the
        // header. No bits means nothing is drawn.
        const std::vector<BYTE> bits = bitmap.GetBits(*this, look, info.bmiHeader);
        if (!bits.empty())
            StretchDIBits(dc_, a.x, a.y, b.x - a.x, b.y - a.y, 0, 0, width, height, bits.data(),
                          &info, DIB_RGB_COLORS, SRCCOPY);
    }
    SetStretchBltMode(dc_, previousMode);
}

void GraphicSurface::DrawTransparentBitmap(const GuiBitmap& bitmap, int x, int y,
                                           GuiColor transparent) {
    int width = 0, height = 0;
    bitmap.GetSize(width, height);
    TransparentBlt(dc_, x, y, width, height, bitmap.GetMemoryDC(*this), 0, 0, width, height,
                   ToColorRef(transparent));
}
