#pragma once

#include "platform/types.h"

namespace platform {

class PixelSurface;
class Region;

// A device context that draws on one window's part of a top-level surface. `origin` is where the
// window's (0, 0) lies on the surface; `visible`, in surface coordinates, is what drawing may
// touch. The surface must outlive the context.
HDC OpenSurfaceDC(PixelSurface& surface, POINT origin, const Region& visible);
// For a window that was moved or covered while its context is open; the context keeps its state.
void MoveSurfaceDC(HDC dc, POINT origin, const Region& visible);
void CloseSurfaceDC(HDC dc);

// The whole display, for measuring and as a reference only: drawing on it does nothing.
HDC OpenDisplayDC();

// What the display tells about itself from now on: its size, which follows the native window.
void SetDisplaySize(SIZE pixels, SIZE millimetres);

// The pixels behind a region handle; null for none.
Region* RegionOf(HRGN region);

} // namespace platform
