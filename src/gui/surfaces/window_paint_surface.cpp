#include "gui/surfaces/window_paint_surface.h"

WindowPaintSurface::WindowPaintSurface(HWND window)
    : GraphicSurface(nullptr, true), window_(window) {
    // BeginPaint clears the area, so it is asked for first.
    GetUpdateRgn(window, region_.GetHandle(), FALSE);
    AttachDC(BeginPaint(window, &paint_));
}

WindowPaintSurface::~WindowPaintSurface() {
    DetachDC();
    EndPaint(window_, &paint_);
    AttachDC(nullptr);
}
