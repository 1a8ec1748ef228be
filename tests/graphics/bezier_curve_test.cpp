/*
 * Checks vectors and Bezier curves against shapes that can be worked out by hand: a line with
 * sides 3, 4 and 5, a cubic, and curves that stand still at the start or throughout.
 */
#include "graphics/geometry/bezier_curve.h"

#include <gtest/gtest.h>

namespace {

TEST(Vector2, NormalizeLeavesShortVectorsAlone) {
    Vector2 vector{3, 4};
    // The result is the length before scaling; for the null vector below it is 0 and nothing is
    // divided.
    EXPECT_EQ(vector.Normalize(1e-6), 5);
    EXPECT_DOUBLE_EQ(vector.x, 0.6);
    Vector2 none;
    EXPECT_EQ(none.Normalize(1e-6), 0);
    EXPECT_EQ(none, Vector2());
}

TEST(BezierCurve, StraightLine) {
    const Vector2 ends[] = {{0, 0}, {3, 4}};
    const BezierCurve line(ends);
    EXPECT_DOUBLE_EQ(line.TotalLength(), 5);
    // The direction is (0.6, 0.8), and the normal is that turned to (y, -x).
    EXPECT_DOUBLE_EQ(line.UnitNormal(0.3).x, 0.8);
    EXPECT_DOUBLE_EQ(line.UnitNormal(0.3).y, -0.6);
    EXPECT_NEAR(line.Deviation(0, 1), 0, 1e-12);
}

TEST(BezierCurve, CubicAndItsDerivatives) {
    // x = t, y = t cubed.
    const Vector2 points[] = {{0, 0}, {1 / 3.0, 0}, {2 / 3.0, 0}, {1, 1}};
    const BezierCurve curve(points);
    EXPECT_EQ(curve.PointAt(0), points[0]);
    EXPECT_EQ(curve.PointAt(1), points[3]);
    EXPECT_NEAR(curve.PointAt(0.5).y, 0.125, 1e-12);
    EXPECT_NEAR(curve.Derivative(0.5).y, 0.75, 1e-12);
    EXPECT_NEAR(curve.SecondDerivative(0.5).y, 3, 1e-12);
    EXPECT_NEAR(curve.ThirdDerivative(0.5).y, 6, 1e-12);
    EXPECT_NEAR(curve.TotalLength(), 1.547866, 1e-5);
    // The integral of (t cubed - t) squared.
    EXPECT_NEAR(curve.Deviation(0, 1), 8 / 105.0, 1e-12);

    const BezierCurve part = curve.Part(0.25, 0.75);
    EXPECT_NEAR(part.PointAt(0).x, 0.25, 1e-12);
    // The part has its own parameter from 0 to 1; its middle is t = 0.5 of the whole curve.
    EXPECT_NEAR(part.PointAt(0.5).y, 0.125, 1e-12);
    EXPECT_NEAR(part.PointAt(1).x, 0.75, 1e-12);
}

TEST(BezierCurve, FindsAParameterWhereTheCurveStandsStill) {
    // Here x = 100 t cubed, so the speed is 0 at the start and can't be divided by there. Length 1
    // lies at about t = 0.215.
    const Vector2 stop[] = {{0, 0}, {0, 0}, {0, 0}, {100, 0}};
    const BezierCurve curve(stop);
    for (double length : {1e-3, 1.0, 50.0, 99.0})
        EXPECT_NEAR(curve.ArcLength(0, curve.ParameterAtLength(length)), length, 1e-5);
    const Vector2 point[] = {{5, 5}, {5, 5}, {5, 5}, {5, 5}};
    // A curve without length never reaches 1, so the answer is its end.
    EXPECT_EQ(BezierCurve(point).ParameterAtLength(1), 1);
}

} // namespace
