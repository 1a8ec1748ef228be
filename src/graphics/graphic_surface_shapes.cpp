/*
 * Draws rectangles, circles, lines, curves and paths, either with GDI on dc_ or through the calls
 * of a Sheenpaint canvas. Coordinates go through Map, pen and brush are selected, and then
 * CanvasFor or CanvasForPath decides: a canvas gets the call, null leaves it to GDI. Path calls
 * have to come in order: BeginPath, moves and segments, EndPath, then a stroke or fill. DrawLine
 * uses the same MoveTo and LineTo outside a path.
 */
#include "graphics/graphic_surface.h"

#include "core/maths.h"
#include "graphics/sheenpaint_library.h"
#include "graphics/smoothing.h"
#include "platform/gdi.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

// Rectangles, circles, lines, curves and paths.

namespace {

// The points are passed on without a copy, which works only while both types have the same layout;
// the assertion compares their sizes. The pointer is good for as long as the vector is alive and
// unchanged.
const GpPoint* CanvasPoints(const std::vector<POINT>& points) {
    static_assert(sizeof(GpPoint) == sizeof(POINT));
    return reinterpret_cast<const GpPoint*>(points.data());
}

// The library's real calls take single precision, so the doubles are narrowed into an array of
// their own.
std::vector<GpPointF> CanvasPoints(const std::vector<RealPoint>& points) {
    std::vector<GpPointF> single;
    for (const RealPoint& p : points)
        single.push_back({static_cast<float>(p.x), static_cast<float>(p.y)});
    return single;
}

// GDI takes whole pixels. The cast cuts toward zero, so 2.9 becomes 2 and -2.9 becomes -2. The
// real MoveTo and LineTo cut the same way, so curves and lines of one path meet at the same pixel.
std::vector<POINT> Truncated(const std::vector<RealPoint>& points) {
    std::vector<POINT> whole;
    for (const RealPoint& p : points)
        whole.push_back({static_cast<LONG>(p.x), static_cast<LONG>(p.y)});
    return whole;
}

DWORD CountOf(const std::vector<POINT>& points) {
    return static_cast<DWORD>(points.size());
}

} // namespace

// The coordinates' type picks the overload of Map: whole points stay whole, real ones keep their
// fractions. Order and count are kept, which the curve calls depend on.
template <class Point>
std::vector<Point> GraphicSurface::MapAll(std::span<const Point> points) const {
    std::vector<Point> mapped;
    mapped.reserve(points.size());
    for (const Point& p : points)
        mapped.push_back(Map(p.x, p.y));
    return mapped;
}

// --- Rectangles ---

void GraphicSurface::FillRect(const RECT& rectangle, GuiColor colour) {
    if (colour == GuiColors::None) return;
    const POINT a = Map(rectangle.left, rectangle.top), b = Map(rectangle.right, rectangle.bottom);
    // GDI leaves out the right and bottom edges, so a rectangle that maps to no width or height is
    // widened to one pixel: both sides at 7 become 7 to 8. Without this, thin rules would vanish
    // when zoomed out.
    const RECT pixels{a.x, a.y, b.x == a.x ? b.x + 1 : b.x, b.y == a.y ? b.y + 1 : b.y};
    // PlainPaper is painted as white. The brush is compared with the colour really painted, so a
    // run of fills in one colour reuses one brush.
    const GuiColor drawn = colour == GuiColors::PlainPaper ? GuiColors::White : colour;
    if (fillBrush_.GetColour() != drawn) fillBrush_ = GuiBrush(drawn);
    ::FillRect(dc_, &pixels, fillBrush_.GetHandle());
}

void GraphicSurface::FillRect(const RealRect& r, GuiColor colour) {
    FillRect(RECT{RoundToInt(r.left), RoundToInt(r.top), RoundToInt(r.right), RoundToInt(r.bottom)},
             colour);
}

void GraphicSurface::DrawRectangle(const RECT& r, const GuiPen& pen) {
    if (pen.IsNone()) return;
    // The hollow brush keeps Rectangle from painting over the inside. It is made once and kept for
    // later calls.
    static const GuiBrush hollow(GuiColors::None);
    SelectBrush(hollow);
    SelectPen(pen);
    // A canvas gets the outline as a closed path, so the last corner is joined like the others.
    // MoveTo and LineTo do the mapping, which is why the corners are passed on unmapped.
    if (CanvasForPath()) {
        BeginPath();
        MoveTo(r.left, r.top);
        LineTo(r.right, r.top);
        LineTo(r.right, r.bottom);
        LineTo(r.left, r.bottom);
        CloseFigure();
        EndPath();
        StrokePath(pen);
        return;
    }
    const POINT a = Map(r.left, r.top), b = Map(r.right, r.bottom);
    Rectangle(dc_, a.x, a.y, b.x, b.y);
}

// Swapping x1 and x2 mirrors the shape: the arms now start at x2 and the upright stands at x1.
void GraphicSurface::DrawLeftBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) {
    DrawRightBracket(x2, y1, x1, y2, pen);
}

// Arm, upright and arm form one open path, so both corners are joined and the side at x1 stays
// open.
void GraphicSurface::DrawRightBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) {
    if (pen.IsNone()) return;
    BeginPath();
    MoveTo(x1, y1);
    LineTo(x2, y1);
    LineTo(x2, y2);
    LineTo(x1, y2);
    EndPath();
    StrokePath(pen);
}

// --- Circles ---

void GraphicSurface::FillCircle(int x, int y, int radius, GuiColor colour) {
    if (FillTinyCircle(x, y, radius, colour)) return;
    const POINT centre = Map(x, y);
    // The scales are logical units per pixel: radius 30 at scale 10 gives 3 pixels, and a box 6
    // pixels wide around the centre. A radius of 0 counts as 1. Each axis has its own scale, so
    // the result may be an ellipse.
    const int rx = RoundToInt(std::max(radius, 1) / double(scaleX_));
    const int ry = RoundToInt(std::max(radius, 1) / double(scaleY_));
    SelectForFill(colour);
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCircles))
        canvas->Call(&SheenpaintCalls::CircleFill, centre.x - rx, centre.y - ry, 2 * rx, 2 * ry);
    else
        Ellipse(dc_, centre.x - rx, centre.y - ry, centre.x + rx, centre.y + ry);
}

void GraphicSurface::FillCircle(double x, double y, double radius, GuiColor colour) {
    if (FillTinyCircle(static_cast<int>(x), static_cast<int>(y), static_cast<int>(radius), colour))
        return;
    // The canvas gets the fractions, while GDI gets the corners cut to whole pixels. The test for
    // tiny circles above works on cut values too.
    const RealPoint centre = Map(x, y);
    const double rx = (radius == 0 ? 1 : radius) / scaleX_;
    const double ry = (radius == 0 ? 1 : radius) / scaleY_;
    SelectForFill(colour);
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCircles))
        canvas->Call(&SheenpaintCalls::CircleFillReal, static_cast<float>(centre.x - rx),
                     static_cast<float>(centre.y - ry), static_cast<float>(2 * rx),
                     static_cast<float>(2 * ry));
    else
        Ellipse(dc_, static_cast<int>(centre.x - rx), static_cast<int>(centre.y - ry),
                static_cast<int>(centre.x + rx), static_cast<int>(centre.y + ry));
}

// True when nothing is left to draw: on a screen, circles of hardly a pixel are squares.
bool GraphicSurface::FillTinyCircle(int x, int y, int radius, GuiColor colour) {
    if (colour == GuiColors::None) return true;
    // With 10 units to a pixel the limit is 15 units, a radius of one and a half pixels. A canvas
    // that smooths circles can show such sizes as they are, so then the caller goes on to draw.
    const bool isTiny = options_ & IsScreen && radius <= static_cast<int>(scaleX_ * 1.5f);
    if (!isTiny || CanvasFor(SmoothsCircles)) return false;
    // The square reaches three quarters of the radius each way: radius 12 gives 9, so it is 18
    // units wide instead of 24. Radius 1 gives 0, and FillRect still paints one pixel.
    const int reach = 3 * radius / 4;
    FillRect(RECT{x - reach, y - reach, x + reach, y + reach}, colour);
    return true;
}

// Skips making a brush when the current one already has the colour. brush_ counts only once
// hasBrush_ is set.
void GraphicSurface::SelectForFill(GuiColor colour) {
    SelectPen(DefaultPen());
    if (!hasBrush_ || brush_.GetColour() != colour) SelectBrush(GuiBrush(colour));
}

void GraphicSurface::DrawCircle(int x, int y, int radius, const GuiPen& pen) {
    if (pen.IsNone()) return;
    static const GuiBrush hollow(GuiColors::None);
    SelectBrush(hollow);
    SelectPen(pen);
    const POINT centre = Map(x, y);
    const int rx = RoundToInt(radius / double(scaleX_)), ry = RoundToInt(radius / double(scaleY_));
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCircles))
        canvas->Call(&SheenpaintCalls::CircleOutline, centre.x - rx, centre.y - ry, 2 * rx, 2 * ry);
    else
        Ellipse(dc_, centre.x - rx, centre.y - ry, centre.x + rx, centre.y + ry);
}

// --- Lines ---

void GraphicSurface::DrawLine(const GuiPen& pen, int x1, int y1, int x2, int y2, GuiColor colour,
                              int gap, int dash) {
    // A colour of None stands for the pen's own, so only None together with an empty pen leaves
    // nothing to draw.
    if (colour == GuiColors::None && pen.IsNone()) return;
    if (gap > 0) {
        DrawDashes(pen, {double(x1), double(y1)}, {double(x2), double(y2)}, colour, gap, dash);
        return;
    }
    const bool isLevel = y1 == y2, isUpright = x1 == x2;
    // Only level and upright lines can be filled as rectangles along the axes; slanted ones go on
    // to the pen.
    if (drawsLinesAsRectangles_ && !(options_ & IsScreen) && (isLevel || isUpright)) {
        DrawLineAsRectangle(pen, x1, y1, x2, y2, colour);
        return;
    }
    // Upright is tested first, so a line whose ends coincide counts as upright.
    const uint32_t wanted = isUpright ? SmoothsVerticalLines
                            : isLevel ? SmoothsHorizontalLines
                                      : SmoothsDiagonalLines;
    // MoveTo and LineTo also serve paths, so these members mark that a single line is under way
    // and whether it wants smoothing. They have to be set before the first of the two calls, and
    // isInLine_ cleared after the last, or later path calls would still be marked as part of a
    // line.
    isLineSmoothed_ = smoothing_ & wanted;
    isInLine_ = true;
    // The pen is used as it is unless another colour is asked for; then a pen like it is made in
    // that colour.
    SelectPen(colour == GuiColors::None || colour == pen.GetColour() ? pen
                                                                     : MakePenLike(pen, colour));
    MoveTo(x1, y1);
    LineTo(x2, y2);
    isInLine_ = false;
}

// Steps along the line by distance, so dashes keep their length at every slope. Length 100, dash
// 10 and gap 5 start dashes at 0, 15, 30 and so on up to 90, the last one ending at 100. A dash of
// 0 or less asks for dots as wide as the pen.
void GraphicSurface::DrawDashes(const GuiPen& pen, RealPoint from, RealPoint to, GuiColor colour,
                                int gap, int dash) {
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    // Without a length there is no direction, and the division below would fail.
    if (length == 0) return;
    const double dx = (to.x - from.x) / length, dy = (to.y - from.y) / length;
    const bool isDotted = dash <= 0;
    const int drawn = isDotted ? std::max(pen.GetWidth(), 1) : dash;
    const GuiColor dotColour = colour == GuiColors::None ? pen.GetColour() : colour;
    // DrawLine calls this only with a gap above 0 and drawn is at least 1, so the loop always
    // advances. The dashes go back to DrawLine with a gap of 0, which ends the recursion.
    for (double start = 0; start < length; start += drawn + gap) {
        const double end = std::min(start + drawn, length);
        // Each position is rounded from the exact distance, so rounding errors don't add up along
        // the line.
        const int x1 = RoundToInt(from.x + dx * start), y1 = RoundToInt(from.y + dy * start);
        if (isDotted)
            FillCircle(x1, y1, drawn / 2, dotColour);
        else
            DrawLine(pen, x1, y1, RoundToInt(from.x + dx * end), RoundToInt(from.y + dy * end),
                     colour, 0, 0);
    }
}

void GraphicSurface::DrawLineAsRectangle(const GuiPen& pen, int x1, int y1, int x2, int y2,
                                         GuiColor colour) {
    // Halving rounds down, and the odd unit falls before the line: width 3 at y 10 covers 8 to 11.
    // Width 0 gives an empty rectangle, which FillRect widens to one pixel. The smaller end goes
    // first, whichever way the line runs.
    const int width = pen.GetWidth(), half = width / 2;
    const RECT line = y1 == y2
                          ? RECT{std::min(x1, x2), y1 + half - width, std::max(x1, x2), y1 + half}
                          : RECT{x1 + half - width, std::min(y1, y2), x1 + half, std::max(y1, y2)};
    FillRect(line, colour == GuiColors::None ? pen.GetColour() : colour);
}

// --- Curves and polygons ---

void GraphicSurface::Bezier(std::span<const POINT> points, const GuiPen& pen) {
    if (pen.IsNone()) return;
    SelectPen(pen);
    // PolyBezier wants a start point and then three points for each curve, so 4, 7 or 10 points
    // make one, two or three curves.
    const std::vector<POINT> mapped = MapAll(points);
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCurves))
        canvas->Call(&SheenpaintCalls::Bezier, CanvasPoints(mapped),
                     static_cast<int>(mapped.size()));
    else
        PolyBezier(dc_, mapped.data(), CountOf(mapped));
}

void GraphicSurface::Bezier(std::span<const RealPoint> points, const GuiPen& pen) {
    if (pen.IsNone()) return;
    SelectPen(pen);
    const std::vector<RealPoint> mapped = MapAll(points);
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCurves)) {
        // The array has to be a named variable, because the call gets only a pointer into it.
        const std::vector<GpPointF> single = CanvasPoints(mapped);
        canvas->Call(&SheenpaintCalls::BezierReal, single.data(), static_cast<int>(single.size()));
        return;
    }
    const std::vector<POINT> whole = Truncated(mapped);
    PolyBezier(dc_, whole.data(), CountOf(whole));
}

void GraphicSurface::BezierFilled(std::span<const POINT> points, const GuiBrush& brush) {
    if (brush.IsNone()) return;
    SelectPen(DefaultPen());
    SelectBrush(brush);
    const std::vector<POINT> mapped = MapAll(points);
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsCurves)) {
        canvas->Call(&SheenpaintCalls::BezierFilled, CanvasPoints(mapped),
                     static_cast<int>(mapped.size()));
        return;
    }
    ::BeginPath(dc_);
    // PolyBezier only strokes, so the curve is recorded as a path and then filled; GDI closes an
    // open figure by itself when filling. The calls around it are GDI's own, since the members of
    // the same names could choose a canvas instead.
    PolyBezier(dc_, mapped.data(), CountOf(mapped));
    ::EndPath(dc_);
    ::FillPath(dc_);
}

void GraphicSurface::FillPolygon(std::span<POINT> points, const GuiPen& pen,
                                 const GuiBrush& brush) {
    if (pen.IsNone() && brush.IsNone()) return;
    SelectPen(pen);
    SelectBrush(brush);
    // The points are mapped in place, so the caller's array holds device pixels afterwards.
    // Passing the same array again would map it twice.
    for (POINT& p : points)
        p = Map(p.x, p.y);
    const int count = static_cast<int>(points.size());
    if (const SheenpaintCanvas* canvas = CanvasFor(SmoothsPolygons))
        canvas->Call(&SheenpaintCalls::FillPolygon, reinterpret_cast<const GpPoint*>(points.data()),
                     count);
    else
        Polygon(dc_, points.data(), count);
}

// --- Paths ---

void GraphicSurface::BeginPath() {
    // Each path method asks CanvasForPath anew. The answer has to stay the same from here to the
    // stroke or fill, or parts of one path would end up in different places.
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::BeginPath);
    else
        ::BeginPath(dc_);
}

void GraphicSurface::MoveTo(int x, int y) {
    const POINT p = Map(x, y);
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::MoveTo, p.x, p.y);
    else
        MoveToEx(dc_, p.x, p.y, nullptr);
}

void GraphicSurface::MoveTo(double x, double y) {
    // The fraction survives on a canvas; GDI gets it cut off, as in Truncated.
    const RealPoint p = Map(x, y);
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::MoveToReal, static_cast<float>(p.x),
                     static_cast<float>(p.y));
    else
        MoveToEx(dc_, static_cast<int>(p.x), static_cast<int>(p.y), nullptr);
}

void GraphicSurface::LineTo(int x, int y) {
    const POINT p = Map(x, y);
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::LineTo, p.x, p.y);
    else
        ::LineTo(dc_, p.x, p.y);
}

void GraphicSurface::LineTo(double x, double y) {
    const RealPoint p = Map(x, y);
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::LineToReal, static_cast<float>(p.x),
                     static_cast<float>(p.y));
    else
        ::LineTo(dc_, static_cast<int>(p.x), static_cast<int>(p.y));
}

// The curve goes on from the current point, so a MoveTo or segment comes first and the points come
// in threes with no start: 3 for one curve, 6 for two.
void GraphicSurface::PolyBezierTo(std::span<const POINT> points) {
    const std::vector<POINT> mapped = MapAll(points);
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::PolyBezierTo, CanvasPoints(mapped),
                     static_cast<int>(mapped.size()));
    else
        ::PolyBezierTo(dc_, mapped.data(), CountOf(mapped));
}

void GraphicSurface::PolyBezierTo(std::span<const RealPoint> points) {
    const std::vector<RealPoint> mapped = MapAll(points);
    if (const SheenpaintCanvas* canvas = CanvasForPath()) {
        const std::vector<GpPointF> single = CanvasPoints(mapped);
        canvas->Call(&SheenpaintCalls::PolyBezierToReal, single.data(),
                     static_cast<int>(single.size()));
        return;
    }
    const std::vector<POINT> whole = Truncated(mapped);
    ::PolyBezierTo(dc_, whole.data(), CountOf(whole));
}

// Joins the end of the figure to its start with a proper corner, which a LineTo back to the start
// would not give.
void GraphicSurface::CloseFigure() {
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::CloseFigure);
    else
        ::CloseFigure(dc_);
}

void GraphicSurface::EndPath() {
    if (const SheenpaintCanvas* canvas = CanvasForPath())
        canvas->Call(&SheenpaintCalls::EndPath);
    else
        ::EndPath(dc_);
}

void GraphicSurface::StrokePath(const GuiPen& pen) {
    SelectPen(pen);
    const SheenpaintCanvas* canvas = CanvasForPath();
    // GDI is called even with an empty pen, which also discards the finished path from dc_. A
    // canvas is simply not asked to stroke then.
    if (!canvas)
        ::StrokePath(dc_);
    else if (!pen.IsNone())
        canvas->Call(&SheenpaintCalls::StrokePath);
}

void GraphicSurface::StrokeAndFillPath(const GuiPen& pen, const GuiBrush& brush) {
    // GDI drops a path once it is stroked or filled, so there one call has to do both. A canvas
    // takes the two one after the other.
    if (CanvasForPath()) {
        StrokePath(pen);
        FillPath(brush);
        return;
    }
    SelectPen(pen);
    SelectBrush(brush);
    ::StrokeAndFillPath(dc_);
}

void GraphicSurface::FillPath(const GuiBrush& brush) {
    // GDI fills with whatever brush dc_ holds, so the selection has to come before the fill.
    SelectBrush(brush);
    const SheenpaintCanvas* canvas = CanvasForPath();
    if (!canvas)
        ::FillPath(dc_);
    else if (!brush.IsNone())
        canvas->Call(&SheenpaintCalls::FillPath);
}
