/*
 * Turns the drawing calls into paths and paints them through a Canvas that lives for one call. Two
 * shared helpers check the graphics object and the pen or brush, and answer Ok for an empty path
 * before a Canvas is made. Lines along an axis skip cairo and fill a rectangle on the target,
 * provided that no clip or transform is set.
 */
#include "platform/gdiplus/canvas.h"

#include <algorithm>
#include <cmath>

using namespace platform;

namespace {

GpStatus Stroke(GpGraphics* graphics, const GpPen* pen, const Path& path) {
    if (!graphics || !pen) return InvalidParameter;
    if (path.IsEmpty()) return Ok;
    Canvas canvas(*graphics);
    canvas.Add(path);
    canvas.Stroke(*pen);
    return Ok;
}

GpStatus Fill(GpGraphics* graphics, const GpBrush* brush, const Path& path) {
    if (!graphics || !brush) return InvalidParameter;
    if (path.IsEmpty()) return Ok;
    Canvas canvas(*graphics);
    canvas.Add(path);
    canvas.Fill(brush->colour);
    return Ok;
}

// The direct line code reads neither clip nor transform, so the comparison is exact: the slightest
// scale or shift sends the line through Canvas instead.
bool IsPlain(const GpGraphics& graphics) {
    const GpMatrix& m = graphics.world;
    return !graphics.hasClip && m.m11 == 1 && m.m22 == 1 && m.m12 == 0 && m.m21 == 0 && m.dx == 0 &&
           m.dy == 0;
}

// Level and upright lines have no steps to smooth: they fill whole pixels, both ends included.
GpStatus DrawAxisParallelLine(GpGraphics& graphics, const GpPen& pen, int x1, int y1, int x2,
                              int y2) {
    DrawingAccess target(graphics.dc);
    if (!target) return Ok;
    const int width = std::max(static_cast<int>(std::lround(pen.width)), 1);
    // The right and bottom edges of a RECT are exclusive, so the 1 added brings in the far end.
    RECT line{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2) + 1, std::max(y1, y2) + 1};
    if (y1 == y2) {
        // Centres the thickness on the line: width 3 at y = 10 fills rows 9 to 11, and width 2
        // fills rows 9 and 10.
        line.top = y1 - width / 2;
        line.bottom = line.top + width;
    } else {
        line.left = x1 - width / 2;
        line.right = line.left + width;
    }
    target->FillRect(line, pen.colour & 0xFFFFFF, R2_COPYPEN);
    return Ok;
}

} // namespace

GpStatus GdipDrawLineI(GpGraphics* graphics, GpPen* pen, int x1, int y1, int x2, int y2) {
    if (!graphics || !pen) return InvalidParameter;
    if ((x1 == x2 || y1 == y2) && IsPlain(*graphics))
        return DrawAxisParallelLine(*graphics, *pen, x1, y1, x2, y2);
    Path line;
    line.MoveTo({double(x1), double(y1)});
    line.LineTo({double(x2), double(y2)});
    return Stroke(graphics, pen, line);
}

GpStatus GdipDrawPath(GpGraphics* graphics, GpPen* pen, GpPath* path) {
    return path ? Stroke(graphics, pen, path->path) : InvalidParameter;
}

GpStatus GdipDrawBeziers(GpGraphics* graphics, GpPen* pen, const GpPointF* points, int count) {
    GpPath path;
    // The add call checks points and count, and its failure status is passed on before anything is
    // drawn.
    const GpStatus status = GdipAddPathBeziers(&path, points, count);
    return status == Ok ? Stroke(graphics, pen, path.path) : status;
}

GpStatus GdipDrawBeziersI(GpGraphics* graphics, GpPen* pen, const GpPoint* points, int count) {
    GpPath path;
    const GpStatus status = GdipAddPathBeziersI(&path, points, count);
    return status == Ok ? Stroke(graphics, pen, path.path) : status;
}

GpStatus GdipDrawEllipseI(GpGraphics* graphics, GpPen* pen, int x, int y, int width, int height) {
    // Widening to double before adding keeps a large x plus width from overflowing int.
    return Stroke(graphics, pen, Path::OfEllipse(x, y, double(x) + width, double(y) + height));
}

GpStatus GdipFillPath(GpGraphics* graphics, GpBrush* brush, GpPath* path) {
    return path ? Fill(graphics, brush, path->path) : InvalidParameter;
}

GpStatus GdipFillPolygonI(GpGraphics* graphics, GpBrush* brush, const GpPoint* points, int count) {
    if (!points || count < 0) return InvalidParameter;
    Path path;
    for (int i = 0; i < count; ++i) {
        const PathPoint p{double(points[i].x), double(points[i].y)};
        i == 0 ? path.MoveTo(p) : path.LineTo(p);
    }
    // Joins the last point to the first, so callers need not repeat the first one.
    path.Close();
    return Fill(graphics, brush, path);
}
