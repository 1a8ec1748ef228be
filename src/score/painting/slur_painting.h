#pragma once

#include "score/painting/music_painter.h"

#include <vector>

class LineStyle;

// The curve of a slur or tie: pieces with four control points each, which share their ends, so
// 3k + 1 points. Slurs are thickest in the middle and run to a point at both ends.

// The edges of the ink: along the curve above it, and back below it. `thickness` is half of that in
// the middle.
PointList MakeSlurOutline(const PointList& curve, int thickness);

// As its line style says: whole, in dashes or in dots. No style draws it whole.
void DrawSlur(MusicPainter& painter, const DrawRequest& request, const PointList& curve,
              int thickness, const LineStyle* style = nullptr);

// Makes the length of a curve clickable without drawing it.
void AddCurveRegions(MusicPainter& painter, const DrawRequest& request, const PointList& curve);

// A part of a slur, cut off across the curve.
struct SlurDash {
    double from = 0; // along the curve
    double to = 0;
    PointList outline;
    PointList middle; // its part of the curve
};
// Dashes of one length, with gaps that are stretched so that the last dash ends with the slur.
std::vector<SlurDash> MakeSlurDashes(const PointList& curve, int thickness, int dash, int gap);
