/*
 * Records figures as a list of verbs and a list of the points they take, and turns them into
 * polylines. The two lists have no links between them: Flatten walks them in step, so whatever
 * adds a verb must add exactly the points it takes, in the same order. OfPolygon and OfEllipse
 * build closed figures through the same methods that callers use.
 */
#include "platform/gdi/path.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

double Distance(PathPoint a, PathPoint b) {
    return std::hypot(b.x - a.x, b.y - a.y);
}

// A cubic Bézier curve, with weights that add up to 1: halfway, at t = 0.5, they are 1/8, 3/8, 3/8
// and 1/8.
PathPoint OnCurve(const PathPoint* p, double t) {
    const double s = 1 - t;
    const double a = s * s * s, b = 3 * s * s * t, c = 3 * s * t * t, d = t * t * t;
    return {a * p[0].x + b * p[1].x + c * p[2].x + d * p[3].x,
            a * p[0].y + b * p[1].y + c * p[2].y + d * p[3].y};
}

// Segments a little over two pixels long: closer than anyone sees without smoothing.
void AppendCurve(std::vector<PathPoint>& points, const PathPoint* curve) {
    // The way along the control points is at least as long as the curve, so the estimate errs
    // towards more segments.
    const double length =
        Distance(curve[0], curve[1]) + Distance(curve[1], curve[2]) + Distance(curve[2], curve[3]);
    // A way of 100 pixels gives 40 steps; tiny curves still get 4 and huge ones stop at 400. The
    // length is limited before the cast because a larger double might not fit an int.
    const int steps = std::clamp(static_cast<int>(std::min(length, 1e6) / 2.5), 4, 400);
    // Starts at 1, since the curve's first point already ends the figure.
    for (int i = 1; i < steps; ++i)
        points.push_back(OnCurve(curve, static_cast<double>(i) / steps));
    // The end is taken as given, not calculated, so the next segment starts without a rounding
    // error.
    points.push_back(curve[3]);
}

} // namespace

void Path::MoveTo(PathPoint point) {
    verbs_.push_back(Verb::Move);
    points_.push_back(point);
}

void Path::LineTo(PathPoint point) {
    verbs_.push_back(Verb::Line);
    points_.push_back(point);
}

void Path::CurveTo(PathPoint control1, PathPoint control2, PathPoint end) {
    verbs_.push_back(Verb::Curve);
    points_.insert(points_.end(), {control1, control2, end});
}

void Path::Close() {
    // Closing an empty or just closed path adds nothing, so OfPolygon without points gives an
    // empty path.
    if (!verbs_.empty() && verbs_.back() != Verb::Close) verbs_.push_back(Verb::Close);
}

void Path::Append(const Path& other) {
    verbs_.insert(verbs_.end(), other.verbs_.begin(), other.verbs_.end());
    points_.insert(points_.end(), other.points_.begin(), other.points_.end());
}

void Path::Clear() {
    verbs_.clear();
    points_.clear();
}

Path Path::OfPolygon(std::span<const POINT> points) {
    Path path;
    for (const POINT& p : points)
        path.IsEmpty() ? path.MoveTo({double(p.x), double(p.y)})
                       : path.LineTo({double(p.x), double(p.y)});
    path.Close();
    return path;
}

Path Path::OfEllipse(double left, double top, double right, double bottom) {
    // How far the control points of a quarter circle lie from its ends.
    constexpr double kQuarter = 0.5522847498;
    const double x = (left + right) / 2, y = (top + bottom) / 2;
    const double rx = (right - left) / 2, ry = (bottom - top) / 2;
    // In a box from 0 to 10 both are about 2.76, so the first control point lies at (10, 2.24).
    // The four curves run from the right over the top, the left and the bottom back to the right.
    const double cx = rx * kQuarter, cy = ry * kQuarter;
    Path path;
    path.MoveTo({right, y});
    path.CurveTo({right, y - cy}, {x + cx, top}, {x, top});
    path.CurveTo({x - cx, top}, {left, y - cy}, {left, y});
    path.CurveTo({left, y + cy}, {x - cx, bottom}, {x, bottom});
    path.CurveTo({x + cx, bottom}, {right, y + cy}, {right, y});
    path.Close();
    return path;
}

std::vector<Polyline> Flatten(const Path& path) {
    std::vector<Polyline> figures;
    const PathPoint* next = path.Points().data();
    PathPoint start;
    for (const Path::Verb verb : path.Verbs()) {
        if (verb == Path::Verb::Move) {
            start = *next++;
            figures.push_back({{start}});
            continue;
        }
        // A line or curve that follows a Close without a Move opens a new figure where the closed
        // one began. Without any Move before it, that is (0, 0).
        if (figures.empty() || figures.back().closed) figures.push_back({{start}});
        Polyline& figure = figures.back();
        if (verb == Path::Verb::Close) {
            figure.closed = true;
        } else if (verb == Path::Verb::Line) {
            figure.points.push_back(*next++);
        } else {
            // The points are copied first, because AppendCurve grows the very vector that the
            // curve's start lies in, which may move its storage.
            const PathPoint curve[] = {figure.points.back(), next[0], next[1], next[2]};
            AppendCurve(figure.points, curve);
            next += 3;
        }
    }
    return figures;
}

} // namespace platform
