/*
 * Holds a device context for the whole display during the object's life and derives from it how
 * many pixels make a millimetre.
 */
#include "graphics/display_surface.h"

#include "platform/gdi.h"

DisplaySurface::DisplaySurface() : GraphicSurface(nullptr, true) {
    AttachDC(CreateDC(u"DISPLAY", nullptr, nullptr, nullptr));
}

double DisplaySurface::GetPixelsPerMm() const {
    const int millimetres = GetDeviceCaps(dc_, HORZSIZE);
    // Falls back to 1 if the display reports no width.
    return millimetres > 0 ? static_cast<double>(GetDeviceCaps(dc_, HORZRES)) / millimetres : 1;
}

DisplaySurface::~DisplaySurface() {
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}
