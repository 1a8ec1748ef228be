#pragma once

#include "graphics/geometry/vector2.h"

// A curve whose points are a function of a parameter that runs from 0 to 1.
class ParametricCurve {
public:
    virtual ~ParametricCurve() = default;

    virtual Vector2 PointAt(double t) const = 0;
    virtual Vector2 Derivative(double t) const = 0;
    virtual Vector2 SecondDerivative(double t) const = 0;
    virtual Vector2 ThirdDerivative(double t) const = 0;

    double Speed(double t) const { return Derivative(t).Length(); }
    Vector2 UnitNormal(double t) const;

    double ArcLength(double from, double to) const;
    double TotalLength() const { return ArcLength(0, 1); }
    // The parameter of the point that far along the curve, exact to the tolerance in length.
    double ParameterAtLength(double length, double tolerance = 1e-6) const;
    // How far the curve between two parameters departs from the straight line between their points:
    // the integral of the squared distance.
    double Deviation(double from, double to) const;
};
