#pragma once

#include "platform/gdi/path.h"

namespace platform {

// Pixels x1 to x2 - 1 of row y.
struct Span {
    int y;
    int x1;
    int x2;
};

enum class FillRule { Alternate, Winding };

// Finds the pixels whose centres lie inside figures. A centre on a left or top edge is inside, one
// on a right or bottom edge is not, so that shapes with a common edge neither overlap nor gape.
class ScanConverter {
public:
    void Add(std::span<const PathPoint> figure); // closed by itself
    std::vector<Span> Scan(FillRule rule, const RECT& bounds) const;

private:
    struct Edge {
        double top, bottom; // top < bottom
        double x;           // at the top
        double slope;       // in x for each row
        int direction;
    };
    bool IsUprightBox() const;
    std::vector<Span> ScanBox(const RECT& bounds) const;

    std::vector<Edge> edges_;
};

// The outline of what a geometric pen of a width above 1 paints, to be filled by the winding rule.
void AddStroke(ScanConverter& shape, const Polyline& line, double width, bool isRound);

// The pixels of a line one pixel wide, without its last one.
void AppendThinLine(std::vector<Span>& spans, POINT from, POINT to, const RECT& bounds);

} // namespace platform
