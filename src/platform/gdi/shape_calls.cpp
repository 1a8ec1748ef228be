/*
 * Draws shapes, lines, pixels and paths on a device context by converting logical points to device
 * coordinates and handing rectangles or paths to its target. Drawing goes through a DrawingAccess,
 * and the call fails when that tests false. Between BeginPath and EndPath the line and curve calls
 * extend the context's path; afterwards one painting call takes that path and leaves it empty. The
 * current position stays in logical coordinates and is converted only when used.
 */
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/pixel_target.h"

#include <algorithm>

using namespace platform;

namespace {

// A mapping or a caller can give corners in reverse order; the target gets them sorted.
RECT Ordered(POINT a, POINT b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

RECT DeviceRectangle(HDC dc, const RECT& r) {
    return Ordered(dc->ToDevice(r.left, r.top), dc->ToDevice(r.right, r.bottom));
}

PathPoint DevicePoint(HDC dc, const POINT& point) {
    const POINT p = dc->ToDevice(point.x, point.y);
    return {double(p.x), double(p.y)};
}

// Fills with the current brush and then draws the outline with the current pen; while a path is
// collected, the shape becomes part of it instead.
BOOL PaintShape(HDC dc, const Path& shape, const Path& fill) {
    DrawingAccess target(dc);
    if (!target) return FALSE;
    const DrawingState& state = dc->state;
    // The fill comes first so that the outline stays on top where they meet. A null brush or pen
    // skips its half, and the call still succeeds.
    if (!state.brush->IsNull())
        target->FillPath(fill, ColourOf(state.brush->colour), state.drawingMode);
    if (!state.pen->IsNull()) target->StrokePath(shape, *state.pen.Get(), state.drawingMode);
    return TRUE;
}

// The first point is read without a check, so count must be at least 1.
Path PathOf(HDC dc, const POINT* points, int count) {
    Path path;
    path.MoveTo(DevicePoint(dc, points[0]));
    for (int i = 1; i < count; ++i)
        path.LineTo(DevicePoint(dc, points[i]));
    return path;
}

// Curves from where the path stands.
void AppendCurves(HDC dc, Path& path, const POINT* points, DWORD count) {
    // Each curve takes three points, two controls and an end, and starts where the last one ended.
    // Callers check the count, as leftover points would be ignored.
    for (DWORD i = 0; i + 2 < count; i += 3)
        path.CurveTo(DevicePoint(dc, points[i]), DevicePoint(dc, points[i + 1]),
                     DevicePoint(dc, points[i + 2]));
}

BOOL Stroke(HDC dc, const Path& path) {
    DrawingAccess target(dc);
    if (!target) return FALSE;
    target->StrokePath(path, *dc->state.pen.Get(), dc->state.drawingMode);
    return TRUE;
}

// The collected path, which painting uses up.
Path TakePath(HDC dc) {
    // While collecting is still on, the path stays in place and the caller gets an empty one,
    // which it reports as failure.
    if (!dc || dc->isCollectingPath) return {};
    return std::exchange(dc->path, Path());
}

} // namespace

int FillRect(HDC dc, const RECT* rectangle, HBRUSH brush) {
    DrawingAccess target(dc);
    if (!target || !rectangle || !brush || brush->IsNull()) return 0;
    // Copies the brush colour whatever drawing mode the context has.
    target->FillRect(DeviceRectangle(dc, *rectangle), ColourOf(brush->colour), R2_COPYPEN);
    return 1;
}

int FrameRect(HDC dc, const RECT* rectangle, HBRUSH brush) {
    if (!dc || !rectangle) return 0;
    const RECT r =
        Ordered({rectangle->left, rectangle->top}, {rectangle->right, rectangle->bottom});
    // Each side is one logical unit thick and passes through FillRect, which converts it. The
    // sides share corners, which is harmless when copying a colour.
    const RECT sides[] = {{r.left, r.top, r.right, r.top + 1},
                          {r.left, r.bottom - 1, r.right, r.bottom},
                          {r.left, r.top, r.left + 1, r.bottom},
                          {r.right - 1, r.top, r.right, r.bottom}};
    int drawn = 0;
    for (const RECT& side : sides)
        drawn = FillRect(dc, &side, brush);
    return drawn;
}

BOOL InvertRect(HDC dc, const RECT* rectangle) {
    DrawingAccess target(dc);
    if (!target || !rectangle) return FALSE;
    // R2_NOT ignores the colour, and a second call on the same pixels restores them.
    target->FillRect(DeviceRectangle(dc, *rectangle), 0, R2_NOT);
    return TRUE;
}

// Every other pixel of the frame turns to its opposite.
BOOL DrawFocusRect(HDC dc, const RECT* rectangle) {
    // Works in device pixels so that the dots stay one pixel apart. Drawing the same frame twice
    // removes it, provided each pixel turns only once per call.
    DrawingAccess target(dc);
    if (!target || !rectangle) return FALSE;
    const RECT r = DeviceRectangle(dc, *rectangle);
    const auto turn = [&](int x, int y) {
        if ((x + y) % 2 == 0) target->FillRect({x, y, x + 1, y + 1}, 0, R2_NOT);
    };
    for (int x = r.left; x < r.right; ++x) {
        turn(x, r.top);
        // In a frame one row high, top and bottom are the same row, and turning it twice would
        // undo it. The loop below likewise leaves out the corners and guards a single column.
        if (r.bottom - 1 > r.top) turn(x, r.bottom - 1);
    }
    for (int y = r.top + 1; y < r.bottom - 1; ++y) {
        turn(r.left, y);
        if (r.right - 1 > r.left) turn(r.right - 1, y);
    }
    return TRUE;
}

BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation) {
    DrawingAccess target(dc);
    if (!target) return FALSE;
    // Picture operations that need no source map to drawing modes. Valid modes start at 1, so 0
    // can mark the rest, which fail.
    const int mode = operation == PATCOPY     ? R2_COPYPEN
                     : operation == PATINVERT ? R2_XORPEN
                     : operation == DSTINVERT ? R2_NOT
                     : operation == BLACKNESS ? R2_BLACK
                     : operation == WHITENESS ? R2_WHITE
                                              : 0;
    const BrushObject& brush = *dc->state.brush.Get();
    // A null brush matters only for the two modes that use its colour; inverting, black and white
    // work without one.
    if (mode == 0 || (brush.IsNull() && (mode == R2_COPYPEN || mode == R2_XORPEN))) return FALSE;
    target->FillRect(DeviceRectangle(dc, {x, y, x + width, y + height}), ColourOf(brush.colour),
                     mode);
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    if (!dc) return FALSE;
    const RECT r = DeviceRectangle(dc, {left, top, right, bottom});
    // The outline runs through pixel centres, so its last column is right - 1, while the fill goes
    // to right because that edge is exclusive. For 0 to 10 the pen follows 0 to 9 and the fill
    // covers the same pixels.
    const POINT outline[] = {
        {r.left, r.top}, {r.right - 1, r.top}, {r.right - 1, r.bottom - 1}, {r.left, r.bottom - 1}};
    const POINT inside[] = {
        {r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
    return PaintShape(dc, Path::OfPolygon(outline), Path::OfPolygon(inside));
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom) {
    if (!dc) return FALSE;
    const RECT r = DeviceRectangle(dc, {left, top, right, bottom});
    // An ellipse without width or height draws nothing but counts as success.
    if (r.left == r.right || r.top == r.bottom) return TRUE;
    const Path outline = Path::OfEllipse(r.left, r.top, r.right - 1, r.bottom - 1);
    // Without an outline the colour reaches the edges of the outer pixels.
    const Path inside = dc->state.pen->IsNull() ? Path::OfEllipse(r.left - 0.5, r.top - 0.5,
                                                                  r.right - 0.5, r.bottom - 0.5)
                                                : outline;
    return PaintShape(dc, outline, inside);
}

BOOL Polygon(HDC dc, const POINT* points, int count) {
    if (!dc || !points || count < 2) return FALSE;
    Path path = PathOf(dc, points, count);
    // Closing adds the side from the last point to the first, which callers need not repeat.
    path.Close();
    return PaintShape(dc, path, path);
}

BOOL Polyline(HDC dc, const POINT* points, int count) {
    return dc && points && count >= 2 && Stroke(dc, PathOf(dc, points, count));
}

// One start point and three for each curve make valid counts 4, 7, 10 and so on.
BOOL PolyBezier(HDC dc, const POINT* points, DWORD count) {
    if (!dc || !points || count < 4 || count % 3 != 1) return FALSE;
    Path single;
    // Curves go straight into the collected path when there is one; otherwise a local path is
    // stroked at once.
    Path& path = dc->isCollectingPath ? dc->path : single;
    path.MoveTo(DevicePoint(dc, points[0]));
    AppendCurves(dc, path, points + 1, count - 1);
    return dc->isCollectingPath || Stroke(dc, path);
}

BOOL PolyBezierTo(HDC dc, const POINT* points, DWORD count) {
    if (!dc || !points || count == 0 || count % 3 != 0) return FALSE;
    Path single;
    Path& path = dc->isCollectingPath ? dc->path : single;
    // A collected path that has already begun continues from its own end, and only an empty one
    // starts at the current position.
    if (path.IsEmpty()) path.MoveTo(DevicePoint(dc, dc->state.position));
    AppendCurves(dc, path, points, count);
    // The position moves before stroking, so it changes even if the stroke fails.
    dc->state.position = points[count - 1];
    return dc->isCollectingPath || Stroke(dc, path);
}

BOOL MoveToEx(HDC dc, int x, int y, POINT* previous) {
    if (!dc) return FALSE;
    // The old position is saved before it is overwritten.
    if (previous) *previous = dc->state.position;
    dc->state.position = {x, y};
    if (dc->isCollectingPath) dc->path.MoveTo(DevicePoint(dc, {x, y}));
    return TRUE;
}

BOOL LineTo(HDC dc, int x, int y) {
    if (!dc) return FALSE;
    // The position moves even when nothing can be drawn, and the old one becomes the start of the
    // line.
    const POINT start = std::exchange(dc->state.position, POINT{x, y});
    if (dc->isCollectingPath) {
        if (dc->path.IsEmpty()) dc->path.MoveTo(DevicePoint(dc, start));
        dc->path.LineTo(DevicePoint(dc, {x, y}));
        return TRUE;
    }
    const POINT line[] = {start, {x, y}};
    return Stroke(dc, PathOf(dc, line, 2));
}

COLORREF GetPixel(HDC dc, int x, int y) {
    DrawingAccess target(dc);
    // Only a PixelTarget can be read back. Other targets, and pixels it reports as ~0u, give
    // CLR_INVALID.
    const auto* pixels = target ? dynamic_cast<const PixelTarget*>(dc->target.get()) : nullptr;
    const uint32_t colour = pixels ? pixels->GetPixel(dc->ToDevice(x, y)) : ~0u;
    return colour == ~0u ? CLR_INVALID : ColourOf(colour);
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour) {
    DrawingAccess target(dc);
    if (!target) return CLR_INVALID;
    const POINT p = dc->ToDevice(x, y);
    // One device pixel is filled, ignoring the drawing mode. The result is the colour asked for,
    // not one read back.
    target->FillRect({p.x, p.y, p.x + 1, p.y + 1}, ColourOf(colour), R2_COPYPEN);
    return colour;
}

BOOL BeginPath(HDC dc) {
    if (!dc) return FALSE;
    // Discards a path that was collected earlier but not painted.
    dc->path.Clear();
    dc->isCollectingPath = true;
    return TRUE;
}

BOOL CloseFigure(HDC dc) {
    if (!dc || !dc->isCollectingPath) return FALSE;
    dc->path.Close();
    return TRUE;
}

BOOL EndPath(HDC dc) {
    // Returns FALSE when no path was being collected. The path itself stays for the painting
    // calls.
    return dc && std::exchange(dc->isCollectingPath, false);
}

BOOL StrokePath(HDC dc) {
    const Path path = TakePath(dc);
    return !path.IsEmpty() && Stroke(dc, path);
}

BOOL FillPath(HDC dc) {
    // Taken before the target is checked, so a failed fill also uses up the path. A null brush
    // paints nothing but succeeds.
    const Path path = TakePath(dc);
    DrawingAccess target(dc);
    if (!target || path.IsEmpty()) return FALSE;
    const BrushObject& brush = *dc->state.brush.Get();
    if (!brush.IsNull()) target->FillPath(path, ColourOf(brush.colour), dc->state.drawingMode);
    return TRUE;
}

BOOL StrokeAndFillPath(HDC dc) {
    // One call has to do both jobs, since painting uses up the path and a second call would find
    // it empty.
    const Path path = TakePath(dc);
    return !path.IsEmpty() && PaintShape(dc, path, path);
}
