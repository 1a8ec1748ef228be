#pragma once

#include "graphics/geometry/parametric_curve.h"

#include <span>
#include <vector>

// A Bezier curve of any degree, from the first to the last of its control points.
class BezierCurve : public ParametricCurve {
public:
    explicit BezierCurve(std::span<const Vector2> controlPoints);

    int GetDegree() const { return static_cast<int>(points_.size()) - 1; }
    const std::vector<Vector2>& GetControlPoints() const { return points_; }

    Vector2 PointAt(double t) const override;
    Vector2 Derivative(double t) const override;
    Vector2 SecondDerivative(double t) const override;
    Vector2 ThirdDerivative(double t) const override;

    // The part between two parameters, as a curve of its own.
    BezierCurve Part(double from, double to) const;

private:
    std::vector<Vector2> points_;
    std::vector<Vector2> first_; // differences, scaled: control points of the derivatives
    std::vector<Vector2> second_;
    std::vector<Vector2> third_;
};
