/*
 * Paints solid rectangles and outlines with a brush that lives for one call, so callers have no
 * GDI object to release.
 */
#include "platform/window/plain_drawing.h"

#include "platform/gdi.h"

namespace platform {

void FillArea(HDC dc, const RECT& area, COLORREF colour) {
    HBRUSH brush = CreateSolidBrush(colour);
    FillRect(dc, &area, brush);
    DeleteObject(brush);
}

void OutlineArea(HDC dc, const RECT& area, COLORREF colour) {
    HBRUSH brush = CreateSolidBrush(colour);
    FrameRect(dc, &area, brush);
    DeleteObject(brush);
}

} // namespace platform
