#include "graphics/display_surface.h"

#include "platform/gdi.h"

DisplaySurface::DisplaySurface() : GraphicSurface(nullptr, true) {
    AttachDC(CreateDC(u"DISPLAY", nullptr, nullptr, nullptr));
}

DisplaySurface::~DisplaySurface() {
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}
