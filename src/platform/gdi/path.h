#pragma once

#include "platform/types.h"

#include <cstddef>
#include <span>
#include <vector>

namespace platform {

// Whole coordinates are the centres of pixels.
struct PathPoint {
    double x = 0;
    double y = 0;
};

// Figures of lines and cubic curves.
class Path {
public:
    enum class Verb : uint8_t { Move, Line, Curve, Close }; // taking 1, 1, 3 and 0 points

    void MoveTo(PathPoint point);
    void LineTo(PathPoint point);
    void CurveTo(PathPoint control1, PathPoint control2, PathPoint end);
    void Close();
    void Append(const Path& other);
    void Clear();

    bool IsEmpty() const { return verbs_.empty(); }
    std::span<const Verb> Verbs() const { return verbs_; }
    std::span<const PathPoint> Points() const { return points_; }

    static Path OfPolygon(std::span<const POINT> points);
    // Inside the box, touching all its edges.
    static Path OfEllipse(double left, double top, double right, double bottom);

private:
    std::vector<Verb> verbs_;
    std::vector<PathPoint> points_;
};

// One figure of a path with its curves as short lines.
struct Polyline {
    std::vector<PathPoint> points;
    bool closed = false;
};

std::vector<Polyline> Flatten(const Path& path);

} // namespace platform
