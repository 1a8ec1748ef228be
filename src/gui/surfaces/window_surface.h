#pragma once

#include "graphics/graphic_surface.h"

// Draws on a window at once, outside its painting.
class WindowSurface : public GraphicSurface {
public:
    explicit WindowSurface(HWND window);
    ~WindowSurface() override;

private:
    HWND window_;
};

using WindowDCSurface = WindowSurface;
