/*
 * Builds the curve of a slur as a chain of Bézier pieces through its shape points, and measures,
 * cuts and inverts that curve. MakeSlurCurve lays it out as a start followed by three points for
 * each piece, with the end of one piece serving as the start of the next; CutSlurCurve and
 * SlurCurveHeightAt rely on that layout. HeightForWidth turns stored heights into distances on the
 * page, and HeightFromOffset turns them back. GetHandlePlace tells where a curve passes, and
 * ShapeThrough uses it on trial curves to find the height that passes a wanted place.
 */
#include "score/lines/slur_shape.h"

#include "graphics/geometry/bezier_curve.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int kShortWidth = 64;       // below it, the bulge grows with the width
constexpr double kFlattening = 768.0; // the width at which it has grown by two thirds
constexpr int kFullPosition = 255;
constexpr int kOne = 8192;
constexpr int kJointShoulder = 4096;
constexpr int kMostShoulder = 8 * kOne; // files may ask for any
constexpr int kLevelDifference = 8; // ends closer than this count as level
constexpr int kLevelShoulder = 15;
constexpr size_t kPointsInPiece = 3;

// For a sloping slur the height is measured at right angles to the baseline: with a baseline of
// (300, 400), 100 along and a bulge of 100 give (-20, 140) from the start. The bulge depends on
// the horizontal width, not on the length.
PagePoint PointOfShape(PagePoint from, PagePoint to, const SlurShapePoint& point) {
    const int width = to.x - from.x;
    const int rise = to.y - from.y;
    const int height = HeightForWidth(width, point.height);
    if (std::abs(rise) < kLevelDifference)
        return {from.x + width * point.position / kFullPosition, from.y + height};

    // The rise is at least 8 here, so the length cannot be zero in the divisions below.
    const int length = static_cast<int>(std::hypot(width, rise));
    const int along = length * point.position / kFullPosition;
    return {from.x + (width * along - rise * height) / length,
            from.y + (rise * along + width * height) / length};
}

// The control points lie on a line through the shape point that runs parallel to the baseline.
void AppendPiece(PointList& curve, PagePoint start, PagePoint shape, PagePoint end,
                 int startShoulder, int endShoulder) {
    // The list already ends with the start, so a piece adds three points: two control points and
    // its end.
    const int dx = end.x - start.x;
    const int dy = end.y - start.y;
    if (std::abs(dy) <= kLevelShoulder) {
        curve.push_back({shape.x + startShoulder * (start.x - shape.x) / kOne, shape.y});
        curve.push_back({shape.x + endShoulder * (end.x - shape.x) / kOne, shape.y});
    } else {
        const double squared = static_cast<double>(dx) * dx + static_cast<double>(dy) * dy;
        // The share of the baseline at which the shape point stands. Between (0, 0) and (300,
        // 400), a shape point at (110, 230) gives 0.5; shoulders of 4096 then put the control
        // points a quarter of the baseline to either side, at (35, 130) and (185, 330).
        const double place = ((shape.y - start.y) * static_cast<double>(dy) +
                              (shape.x - start.x) * static_cast<double>(dx)) /
                             squared;
        const auto along = [&](double part) {
            return PagePoint{shape.x + static_cast<int>(std::lround(dx * part)),
                             shape.y + static_cast<int>(std::lround(dy * part))};
        };
        curve.push_back(along(-place * startShoulder / kOne));
        curve.push_back(along((1 - place) * endShoulder / kOne));
    }
    curve.push_back(end);
}

// Turns the control points beside each joint into one line through it.
void SmoothJoints(PointList& curve) {
    for (size_t i = kPointsInPiece; i + 1 < curve.size(); i += kPointsInPiece) {
        PagePoint& before = curve[i - 1];
        PagePoint& after = curve[i + 1];
        const PagePoint joint = curve[i];
        // The joint becomes the middle between its neighbours, so that the slur has no kink there.
        // With the joint at (100, 50), neighbours at (80, 40) and (140, 60) both move 10 to the
        // left.
        const int half = (after.y - before.y) / 2;
        const int width = after.x - before.x;
        before.y = joint.y - half;
        after.y = joint.y + half;
        const int shift = joint.x - width / 2 - before.x;
        before.x += shift;
        after.x += shift;
    }
}

std::vector<Vector2> PieceAt(const PointList& curve, size_t first) {
    std::vector<Vector2> points;
    // The bound is inclusive: a piece has four points, the last of which also starts the next
    // piece.
    for (size_t i = first; i <= first + kPointsInPiece; ++i)
        points.push_back({static_cast<double>(curve[i].x), static_cast<double>(curve[i].y)});
    return points;
}

// Slurs run from left to right, so an x has one place on a piece.
double ParameterAtX(const BezierCurve& piece, double x) {
    double low = 0;
    double high = 1;
    constexpr int steps = 12;
    // Twelve halvings narrow the parameter to 1/4096. The lower bound is returned, so an x before
    // the piece gives exactly 0.
    for (int i = 0; i < steps; ++i) {
        const double middle = (low + high) / 2;
        (piece.PointAt(middle).x < x ? low : high) = middle;
    }
    return low;
}

} // namespace

// A height of 1024 bulges by 64 at a width of 32, by 128 at 64 and by 451 at 832. Both formulas
// give an eighth of the height at a width of 64, so the bulge does not jump there.
int HeightForWidth(int width, int height) {
    constexpr int scale = 512;
    if (width < kShortWidth) return height * width / scale;
    const double growth = (1 - std::exp((kShortWidth - width) / kFlattening)) * height / 2;
    return height * kShortWidth / scale + static_cast<int>(growth);
}

// An offset of 64 at a width of 32 gives 1024 again. A slur without width has no bulge to go by
// and gets 0.
int HeightFromOffset(int width, int offset) {
    constexpr int scale = 512;
    if (width == 0) return 0;
    if (width < kShortWidth) return offset * scale / width;
    const double growth = (1 - std::exp((kShortWidth - width) / kFlattening)) / 2;
    return static_cast<int>(offset / (growth + static_cast<double>(kShortWidth) / scale));
}

PointList MakeSlurCurve(PagePoint from, PagePoint to, std::span<const SlurShapePoint> points,
                        int shoulder) {
    shoulder = std::clamp(shoulder, -kMostShoulder, kMostShoulder);
    PointList curve{from};
    PagePoint start = from;
    // Even indices are shape points and odd ones joints, so three points make two pieces that meet
    // at the second. With no points at all, the curve is only its start.
    for (size_t i = 0; i < points.size(); i += 2) {
        const bool isLast = i + 2 >= points.size();
        const PagePoint end = isLast ? to : PointOfShape(from, to, points[i + 1]);
        // The slur's own shoulder shapes its two outer ends; the sides at joints take a fixed one.
        AppendPiece(curve, start, PointOfShape(from, to, points[i]), end,
                    i == 0 ? shoulder : kJointShoulder, isLast ? shoulder : kJointShoulder);
        start = end;
    }
    SmoothJoints(curve);
    return curve;
}

double SlurHeightShare(double along, int shoulder) {
    // The curve is modelled on a width and height of 1. At 8192 the control points stand right
    // above the ends, at 4096 a quarter of the way in; halfway along, the share is about 0.75 in
    // both cases.
    const double inner = (1 - static_cast<double>(shoulder) / kOne) / 2;
    const Vector2 points[] = {{0, 0}, {inner, 1}, {1 - inner, 1}, {1, 0}};
    const BezierCurve curve(points);
    return curve.PointAt(ParameterAtX(curve, along)).y;
}

PointList CutSlurCurve(const PointList& curve, int from, int to) {
    const double width = curve.back().x - curve.front().x;
    const double left = curve.front().x + width * from / kFullPosition;
    const double right = curve.front().x + width * to / kFullPosition;
    PointList cut;
    for (size_t i = 0; i + kPointsInPiece < curve.size(); i += kPointsInPiece) {
        // Pieces that merely touch the cut from outside are left out, as they would add a piece
        // without width.
        if (curve[i + kPointsInPiece].x <= left || curve[i].x >= right) continue;
        const BezierCurve piece(PieceAt(curve, i));
        const double start = curve[i].x < left ? ParameterAtX(piece, left) : 0;
        const double end = curve[i + kPointsInPiece].x > right ? ParameterAtX(piece, right) : 1;
        const BezierCurve part = piece.Part(start, end);
        // The first point of a further piece is the joint that the piece before has already added;
        // keeping it would break the count of three points a piece.
        for (const Vector2& point : part.GetControlPoints())
            if (cut.empty() || &point != &part.GetControlPoints().front())
                cut.push_back({static_cast<int32_t>(std::lround(point.x)),
                               static_cast<int32_t>(std::lround(point.y))});
    }
    return cut;
}

int SlurCurveHeightAt(const PointList& curve, int x) {
    if (x <= curve.front().x) return curve.front().y;
    for (size_t i = 0; i + kPointsInPiece < curve.size(); i += kPointsInPiece) {
        // The first piece that reaches the x is the one that holds it, as the pieces run from left
        // to right.
        if (x > curve[i + kPointsInPiece].x) continue;
        const BezierCurve piece(PieceAt(curve, i));
        return static_cast<int>(std::lround(piece.PointAt(ParameterAtX(piece, x)).y));
    }
    return curve.back().y;
}

// --- Handles ---

PagePoint ToPoint(PagePoint baseline, const SlurHandlePlace& place) {
    // A baseline shorter than 1 counts as 1, so that ends in the same place do not divide by zero.
    const double length = std::max(std::hypot(baseline.x, baseline.y), 1.0);
    const double x = baseline.x / length;
    const double y = baseline.y / length;
    return {static_cast<int32_t>(std::lround(x * place.along - y * place.across)),
            static_cast<int32_t>(std::lround(y * place.along + x * place.across))};
}

// Undoes ToPoint, apart from rounding: on a baseline of (300, 400), 100 along and 50 across is the
// point (20, 110), and that point gives 100 and 50 again.
SlurHandlePlace ToHandlePlace(PagePoint baseline, PagePoint point) {
    const double length = std::max(std::hypot(baseline.x, baseline.y), 1.0);
    const double x = baseline.x / length;
    const double y = baseline.y / length;
    return {x * point.x + y * point.y, x * point.y - y * point.x};
}

// A joint lies between two shape points, and a shape point between two joints or ends: where its
// handle has room.
struct Room {
    int from;
    int to;
};
static Room RoomOf(std::span<const SlurShapePoint> points, size_t index) {
    const int first = index > 0 ? points[index - 1].position : 0;
    const int last = index + 1 < points.size() ? points[index + 1].position : kFullPosition;
    const bool isJoint = index % 2 != 0;
    // A shape point keeps a sixteenth of its room free on both sides: a lone one may stand from 15
    // to 240.
    const int margin = isJoint ? 0 : (last - first) / 16;
    // Keeps the range in order even if the neighbours are not, since std::clamp in ShapeThrough
    // needs that.
    return {first + margin, std::max(last - margin, first + margin)};
}

SlurHandlePlace GetHandlePlace(PagePoint baseline, std::span<const SlurShapePoint> points,
                               size_t index, int shoulder) {
    const Room room = RoomOf(points, index);
    const int own = points[index].position;
    const bool hasRoom = own >= room.from && own <= room.to;
    const double length = std::hypot(baseline.x, baseline.y);
    // A shape point outside its room shows its handle in the middle of the room; a joint's handle
    // stays at its own position.
    const double along =
        length * (hasRoom || index % 2 != 0 ? own : (room.from + room.to) / 2) / kFullPosition;
    // Turning the control points so that the baseline is level turns the whole curve with them, so
    // its height at an x is then the distance across.
    PointList level = MakeSlurCurve({0, 0}, baseline, points, shoulder);
    for (PagePoint& point : level) {
        const SlurHandlePlace place = ToHandlePlace(baseline, point);
        point = {static_cast<int32_t>(std::lround(place.along)),
                 static_cast<int32_t>(std::lround(place.across))};
    }
    return {along, static_cast<double>(SlurCurveHeightAt(level, static_cast<int>(along)))};
}

SlurShapePoint ShapeThrough(PagePoint baseline, std::span<const SlurShapePoint> points,
                            size_t index, int shoulder, const SlurHandlePlace& place) {
    const double length = std::max(std::hypot(baseline.x, baseline.y), 1.0);
    const Room room = RoomOf(points, index);
    SlurShapePoint shape;
    shape.position = std::clamp(static_cast<int>(std::lround(place.along / length * kFullPosition)),
                                room.from, room.to);

    // The curve follows its mid point in proportion.
    constexpr int trial = 1024;
    std::vector<SlurShapePoint> tried(points.begin(), points.end());
    const auto acrossWith = [&](int height) {
        tried[index] = {shape.position, height};
        return GetHandlePlace(baseline, tried, index, shoulder).across;
    };
    const double flat = acrossWith(0);
    // The distance across grows in proportion to the height, so two trials give the slope. If a
    // height of 0 passes at 0 and 1024 at 300, a place 150 across needs 512. The flat value need
    // not be 0, as other points may bulge.
    const double perUnit = (acrossWith(trial) - flat) / trial;
    if (perUnit <= 0) return {shape.position, points[index].height}; // at an end nothing bulges
    constexpr double most = 4 * trial;
    shape.height =
        static_cast<int>(std::lround(std::clamp((place.across - flat) / perUnit, -most, most)));
    return shape;
}
