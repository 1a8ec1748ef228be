/*
 * Appends lines, curves and ellipses to a path record, widening float and int coordinates to
 * double. Lines and curves first pass through a helper that either starts a new figure or carries
 * on the open one, so consecutive calls form one connected outline until the figure is closed.
 */
#include "platform/gdiplus/records.h"

using platform::Path;
using platform::PathPoint;

namespace {

template <class Point>
PathPoint At(const Point& p) {
    return {double(p.x), double(p.y)};
}

// A line to a figure that is being drawn goes on from it; where both meet there is one point.
void Continue(Path& path, PathPoint start) {
    // The test for an empty path has to come first, since there is no last verb to look at then.
    const bool isOpen = !path.IsEmpty() && path.Verbs().back() != Path::Verb::Close;
    if (!isOpen) {
        path.MoveTo(start);
        return;
    }
    const PathPoint last = path.Points().back();
    // Lines (0, 0)-(10, 0) and (10, 0)-(10, 5) share their middle point; had the second begun at
    // (12, 0), a joining line to it would be added.
    if (last.x != start.x || last.y != start.y) path.LineTo(start);
}

template <class Point>
GpStatus AddBeziers(GpPath* path, const Point* points, int count) {
    if (!path || !points || count < 4 || count % 3 != 1) return InvalidParameter;
    Continue(path->path, At(points[0]));
    // With 7 points, i takes the values 1 and 4, and each curve begins where the previous one
    // ended.
    for (int i = 1; i + 2 < count; i += 3)
        path->path.CurveTo(At(points[i]), At(points[i + 1]), At(points[i + 2]));
    return Ok;
}

} // namespace

GpStatus GdipClosePathFigure(GpPath* path) {
    if (!path) return InvalidParameter;
    path->path.Close();
    return Ok;
}

GpStatus GdipAddPathLine(GpPath* path, float x1, float y1, float x2, float y2) {
    if (!path) return InvalidParameter;
    Continue(path->path, {x1, y1});
    path->path.LineTo({x2, y2});
    return Ok;
}

GpStatus GdipAddPathLineI(GpPath* path, int x1, int y1, int x2, int y2) {
    if (!path) return InvalidParameter;
    Continue(path->path, {double(x1), double(y1)});
    path->path.LineTo({double(x2), double(y2)});
    return Ok;
}

GpStatus GdipAddPathBeziers(GpPath* path, const GpPointF* points, int count) {
    return AddBeziers(path, points, count);
}

GpStatus GdipAddPathBeziersI(GpPath* path, const GpPoint* points, int count) {
    return AddBeziers(path, points, count);
}

GpStatus GdipAddPathEllipse(GpPath* path, float x, float y, float width, float height) {
    if (!path) return InvalidParameter;
    path->path.Append(Path::OfEllipse(x, y, double(x) + width, double(y) + height));
    return Ok;
}

GpStatus GdipAddPathEllipseI(GpPath* path, int x, int y, int width, int height) {
    if (!path) return InvalidParameter;
    // The ellipse is given by its edges, and adding in double avoids integer overflow.
    path->path.Append(Path::OfEllipse(x, y, double(x) + width, double(y) + height));
    return Ok;
}
