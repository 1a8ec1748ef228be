/*
 * Measures curves knowing only their points and derivatives: length, the parameter at a given
 * length, and departure from the chord. Length and departure are integrals, which Integrate finds
 * with a fixed 17 evaluations; ParameterAtLength computes one such length per step.
 */
#include "graphics/geometry/parametric_curve.h"

#include <algorithm>

namespace {

constexpr int kLevels = 5;

// Romberg integration. Exact for polynomials up to the degree 2 * kLevels - 1.
template <typename Function>
double Integrate(Function f, double from, double to) {
    double row[kLevels];
    double step = to - from;
    int newPoints = 1;
    row[0] = (f(from) + f(to)) * step / 2;
    for (int level = 1; level < kLevels; ++level) {
        double sum = 0;
        for (int i = 0; i < newPoints; ++i)
            sum += f(from + (i + 0.5) * step);

        // Halving the step reuses the previous trapezoid sum, so just the new midpoints are
        // evaluated.
        double left = (row[0] + sum * step) / 2;
        double power = 1;
        for (int i = 0; i < level; ++i) {
            power *= 4;
            // Cancels the leading error term. The first round, (4 * left - row[0]) / 3, is
            // Simpson's rule.
            const double next = (power * left - row[i]) / (power - 1);
            row[i] = left;
            left = next;
        }
        row[level] = left;
        newPoints *= 2;
        step /= 2;
    }
    return row[kLevels - 1];
}

} // namespace

Vector2 ParametricCurve::UnitNormal(double t) const {
    constexpr double shortest = 1e-6;
    Vector2 direction = Derivative(t);
    // Where the derivative is no longer than this it stays as it is, and the answer is not of unit
    // length.
    direction.Normalize(shortest);
    return direction.Perpendicular();
}

double ParametricCurve::ArcLength(double from, double to) const {
    return Integrate([&](double t) { return Speed(t); }, from, to);
}

double ParametricCurve::ParameterAtLength(double length, double tolerance) const {
    const double total = TotalLength();
    // Written so that NaN ends here too. Past both checks, total is positive and can divide.
    if (!(length > 0)) return 0;
    if (length >= total) return 1;

    // Newton's steps, kept between two parameters that close in on the answer: where the curve
    // stands still they would run away.
    constexpr int mostSteps = 200;
    double low = 0;
    double high = 1;
    // The exact answer if the speed were constant.
    double t = length / total;
    for (int step = 0; step < mostSteps; ++step) {
        const double excess = ArcLength(0, t) - length;
        if (std::abs(excess) < tolerance) break;
        (excess > 0 ? high : low) = t;
        const double next = t - excess / Speed(t);
        // At zero speed next is infinite, fails the comparison, and the interval is halved
        // instead.
        t = next > low && next < high ? next : (low + high) / 2;
    }
    return t;
}

double ParametricCurve::Deviation(double from, double to) const {
    const Vector2 start = PointAt(from);
    const Vector2 chord = PointAt(to) - start;
    return Integrate(
        [&](double t) {
            // Measured against the chord's point at the same parameter, so a straight curve of
            // uneven speed also deviates. The two ends must differ, or this divides by zero.
            const Vector2 distance = PointAt(t) - start - chord * ((t - from) / (to - from));
            return distance.Dot(distance);
        },
        from, to);
}
