/*
 * Makes, changes and frees the graphics, path, pen and brush records. Nothing is drawn here: the
 * setters only store state in the graphics object, and the drawing calls read it each time they
 * run. The setters and delete calls mostly go through two small templates that turn a null record
 * into InvalidParameter. Transform changes are composed in front of the stored matrix.
 */
#include "platform/gdi/device_context.h"
#include "platform/gdiplus/records.h"

#include <cmath>

namespace {

// What `first` does, followed by `second`.
GpMatrix Multiply(const GpMatrix& first, const GpMatrix& second) {
    // The product of two 3 by 3 matrices whose third column is 0, 0, 1. The order matters: a shift
    // of (5, 0) followed by a scale of 2 gives dx = 5 * 2 = 10, while the reverse order gives 5.
    return {first.m11 * second.m11 + first.m12 * second.m21,
            first.m11 * second.m12 + first.m12 * second.m22,
            first.m21 * second.m11 + first.m22 * second.m21,
            first.m21 * second.m12 + first.m22 * second.m22,
            first.dx * second.m11 + first.dy * second.m21 + second.dx,
            first.dx * second.m12 + first.dy * second.m22 + second.dy};
}

// The member pointer picks the field to write, and its type must agree with that of the value, as
// both deduce Value.
template <class Record, class Value>
GpStatus Set(Record* record, Value Record::*member, Value value) {
    if (!record) return InvalidParameter;
    record->*member = value;
    return Ok;
}

template <class Record>
GpStatus Delete(Record* record) {
    // Deleting null is harmless in C++, so only the status tells the caller that there was no
    // record.
    delete record;
    return record ? Ok : InvalidParameter;
}

} // namespace

GpStatus GdiplusStartup(uintptr_t* token, UINT version) {
    if (!token || version != 1) return InvalidParameter;
    *token = 1; // there is nothing to start
    return Ok;
}

void GdiplusShutdown(uintptr_t) {}

// The empty braces in the initialiser override the record's own default for smoothing with 0,
// which names no mode, so None is stored afterwards. The world matrix still becomes the identity,
// from the defaults inside GpMatrix.
GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics) {
    if (!dc || !graphics) return InvalidParameter;
    *graphics = new GpGraphics{dc, {}, {}, {}, {}, {}};
    (*graphics)->smoothing = SmoothingModeNone;
    return Ok;
}

GpStatus GdipDeleteGraphics(GpGraphics* graphics) {
    return Delete(graphics);
}

GpStatus GdipFlush(GpGraphics* graphics) {
    return graphics ? Ok : InvalidParameter;
}

GpStatus GdipGetDC(GpGraphics* graphics, HDC* dc) {
    if (!graphics || !dc) return InvalidParameter;
    *dc = graphics->dc;
    return Ok;
}

GpStatus GdipReleaseDC(GpGraphics* graphics, HDC dc) {
    // Nothing was locked when the handle was given out, so there is only a check that the same one
    // comes back.
    return graphics && graphics->dc == dc ? Ok : InvalidParameter;
}

GpStatus GdipSetSmoothingMode(GpGraphics* graphics, GpSmoothingMode mode) {
    return Set(graphics, &GpGraphics::smoothing, mode);
}

GpStatus GdipSetTextRenderingHint(GpGraphics* graphics, GpTextRenderingHint hint) {
    return Set(graphics, &GpGraphics::textHint, hint);
}

GpStatus GdipGetWorldTransform(GpGraphics* graphics, GpMatrix* matrix) {
    if (!graphics || !matrix) return InvalidParameter;
    *matrix = graphics->world;
    return Ok;
}

GpStatus GdipSetWorldTransform(GpGraphics* graphics, const GpMatrix* matrix) {
    return matrix ? Set(graphics, &GpGraphics::world, *matrix) : InvalidParameter;
}

GpStatus GdipTranslateWorldTransform(GpGraphics* graphics, float dx, float dy) {
    if (!graphics) return InvalidParameter;
    graphics->world = Multiply({1, 0, 0, 1, dx, dy}, graphics->world);
    return Ok;
}

GpStatus GdipRotateWorldTransform(GpGraphics* graphics, float degrees) {
    if (!graphics) return InvalidParameter;
    const float angle = degrees * static_cast<float>(M_PI / 180);
    const float cosine = std::cos(angle), sine = std::sin(angle);
    // At 90 degrees the cosine is about 0 and the sine 1, so (1, 0) goes to (0, 1): downwards on
    // the screen, which is clockwise.
    graphics->world = Multiply({cosine, sine, -sine, cosine, 0, 0}, graphics->world);
    return Ok;
}

GpStatus GdipSetClipHrgn(GpGraphics* graphics, HRGN region) {
    const platform::Region* pixels = platform::RegionOf(region);
    if (!graphics || !pixels) return InvalidParameter;
    graphics->hasClip = true;
    // A copy, so the caller may change or delete the region afterwards. A handle that yields no
    // region fails above and leaves the old clip in force.
    graphics->clip = *pixels;
    return Ok;
}

GpStatus GdipResetClip(GpGraphics* graphics) {
    // Clearing the flag is enough: the old region stays stored, but drawing looks at it only while
    // the flag is set.
    return Set(graphics, &GpGraphics::hasClip, false);
}

GpStatus GdipCreatePath(GpPath** path) {
    if (!path) return InvalidParameter;
    *path = new GpPath;
    return Ok;
}

GpStatus GdipDeletePath(GpPath* path) {
    return Delete(path);
}

GpStatus GdipCreatePen1(ARGB colour, float width, GpPen** pen) {
    if (!pen) return InvalidParameter;
    *pen = new GpPen{colour, width};
    return Ok;
}

GpStatus GdipDeletePen(GpPen* pen) {
    return Delete(pen);
}

GpStatus GdipCreateSolidFill(ARGB colour, GpBrush** brush) {
    if (!brush) return InvalidParameter;
    *brush = new GpBrush{colour};
    return Ok;
}

GpStatus GdipDeleteBrush(GpBrush* brush) {
    return Delete(brush);
}
