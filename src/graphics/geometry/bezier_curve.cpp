/*
 * Evaluates a Bezier curve and its first three derivatives, and cuts parts out of it. The
 * constructor works out the control points of each derivative from those of the one before, so
 * that each query is a single call of Evaluate. Where the degree runs out the list is empty and
 * the derivative is zero.
 */
#include "graphics/geometry/bezier_curve.h"

namespace {

// A cubic's 4 points give 3 differences, each times 3. One point or none gives an empty list.
std::vector<Vector2> DerivativeOf(const std::vector<Vector2>& points) {
    std::vector<Vector2> differences;
    for (size_t i = 1; i < points.size(); ++i)
        differences.push_back((points[i] - points[i - 1]) * static_cast<double>(points.size() - 1));
    return differences;
}

// The Bernstein sum, in the manner of Horner. No points give the zero vector.
Vector2 Evaluate(const std::vector<Vector2>& points, double t) {
    if (points.empty()) return {};
    const size_t degree = points.size() - 1;
    if (degree == 0) return points[0];
    const double u = 1 - t;
    double power = t;
    double binomial = 1;
    Vector2 sum = points[0] * u;
    for (size_t i = 1; i < degree; ++i) {
        // Steps from one binomial coefficient to the next: 1, 3, 3 for a cubic.
        binomial = binomial * static_cast<double>(degree - i + 1) / static_cast<double>(i);
        // Multiplying the whole sum by u gives the earlier terms the powers of u they still lack.
        sum = (sum + points[i] * (power * binomial)) * u;
        power *= t;
    }
    return sum + points[degree] * power;
}

// De Casteljau: moves the start of the curve to t.
std::vector<Vector2> From(std::vector<Vector2> points, double t) {
    // Each pass leaves points[end] final. Needs at least one point.
    for (size_t end = points.size() - 1; end > 0; --end)
        for (size_t i = 0; i < end; ++i)
            points[i] = points[i] * (1 - t) + points[i + 1] * t;
    return points;
}

std::vector<Vector2> Reversed(const std::vector<Vector2>& points) {
    return {points.rbegin(), points.rend()};
}

} // namespace

// Members are initialised in the order of their declaration, which has to remain points_, first_,
// second_, third_.
BezierCurve::BezierCurve(std::span<const Vector2> controlPoints)
    : points_(controlPoints.begin(), controlPoints.end()), first_(DerivativeOf(points_)),
      second_(DerivativeOf(first_)), third_(DerivativeOf(second_)) {}

Vector2 BezierCurve::PointAt(double t) const {
    return Evaluate(points_, t);
}

Vector2 BezierCurve::Derivative(double t) const {
    return Evaluate(first_, t);
}

Vector2 BezierCurve::SecondDerivative(double t) const {
    return Evaluate(second_, t);
}

Vector2 BezierCurve::ThirdDerivative(double t) const {
    return Evaluate(third_, t);
}

BezierCurve BezierCurve::Part(double from, double to) const {
    // At 1 the division below would be by zero; the part shrinks to the end point but keeps its
    // degree.
    if (!(from < 1)) return BezierCurve(std::vector<Vector2>(points_.size(), points_.back()));
    const std::vector<Vector2> tail = From(points_, from);
    // The end as a parameter of the tail: from 0.25 to 0.75 gives 2/3, so the reversed tail is cut
    // at 1/3.
    const double end = (to - from) / (1 - from);
    return BezierCurve(Reversed(From(Reversed(tail), 1 - end)));
}
