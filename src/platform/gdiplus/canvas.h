#pragma once

#include "platform/gdi/device_context_object.h"
#include "platform/gdiplus/records.h"

#include <cairo.h>

namespace platform {

// A cairo context on the pixels of a graphics object, with its clip, transform and smoothing, for
// one drawing call.
class Canvas {
public:
    explicit Canvas(GpGraphics& graphics);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    void Add(const Path& path);
    void Fill(ARGB colour);
    void Stroke(const GpPen& pen);

private:
    void UseColour(ARGB colour);
    void Touch(double left, double top, double right, double bottom);

    DrawingAccess target_;
    cairo_t* cairo_ = nullptr;
    cairo_matrix_t fromPixels_{}; // to the target's coordinates
};

} // namespace platform
