#pragma once

#include "graphics/graphic_surface.h"

// Stands for the whole display, to measure texts when no window is at hand.
class DisplaySurface : public GraphicSurface {
public:
    DisplaySurface();
    ~DisplaySurface() override;

    double GetPixelsPerMm() const;
};
