#pragma once

#include "score/painting/music_painter.h"

#include <span>

// The shape that mid points give a slur.

// How far a mid point of that height bulges from the straight line between the ends, for a slur of
// that width; and back. Long slurs are flatter than short ones.
int HeightForWidth(int width, int height);
int HeightFromOffset(int width, int offset);

struct SlurShapePoint {
    int position = 0; // 255ths of the width
    int height = 0;
};

// The middle of the drawn curve, as slur_painting.h takes it. Shoulders are in 1/8192: the larger,
// the rounder the curve is at the slur's ends.
PointList MakeSlurCurve(PagePoint from, PagePoint to, std::span<const SlurShapePoint> points,
                        int shoulder);
// The share of its mid point's offset that a slur with one mid point reaches at a part of its
// width.
double SlurHeightShare(double along, int shoulder);
// What a system shows of the curve of a whole slur, in 255ths of its width.
PointList CutSlurCurve(const PointList& curve, int from, int to);
// The height of the curve at an x; that of the nearer end outside it.
int SlurCurveHeightAt(const PointList& curve, int x);

// A shape point or joint seen from the straight line between the slur's ends, `baseline` long: how
// far along it, and how far off it the curve passes there. There the user takes hold of it.
struct SlurHandlePlace {
    double along = 0;
    double across = 0;
};
SlurHandlePlace GetHandlePlace(PagePoint baseline, std::span<const SlurShapePoint> points,
                               size_t index, int shoulder);
// The mid point with which the curve passes a place. It stays between its neighbours.
SlurShapePoint ShapeThrough(PagePoint baseline, std::span<const SlurShapePoint> points,
                            size_t index, int shoulder, const SlurHandlePlace& place);
// From the slur's start.
PagePoint ToPoint(PagePoint baseline, const SlurHandlePlace& place);
SlurHandlePlace ToHandlePlace(PagePoint baseline, PagePoint point);
