#include "gui/surfaces/window_surface.h"

#include "platform/window.h"

WindowSurface::WindowSurface(HWND window) : GraphicSurface(nullptr, true), window_(window) {
    AttachDC(::GetDC(window));
}

WindowSurface::~WindowSurface() {
    DetachDC();
    ReleaseDC(window_, dc_);
    AttachDC(nullptr);
}
