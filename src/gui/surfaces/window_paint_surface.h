#pragma once

#include "graphics/graphic_surface.h"
#include "graphics/gui_region.h"
#include "platform/window.h"

// Answers a window's request to be painted: what is drawn shows only where the window needs it.
class WindowPaintSurface : public GraphicSurface {
public:
    explicit WindowPaintSurface(HWND window);
    ~WindowPaintSurface() override;

    const RECT& GetPaintRect() const { return paint_.rcPaint; }
    const GuiRegion& GetRegion() const { return region_; } // the same area exactly

private:
    HWND window_;
    GuiRegion region_;
    PAINTSTRUCT paint_{};
};
