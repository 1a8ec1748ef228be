/*
 * Turns figures, strokes and thin lines into horizontal spans of pixels, with pixel centres at
 * whole coordinates. Figures become downward edges that remember their original direction; Scan
 * sweeps the rows, keeps the edges that cross each one and fills between sorted crossings.
 * AddStroke feeds the same converter with overlapping quads, joins and discs, which is why they
 * must all turn one way. AppendThinLine bypasses the edges and steps from pixel to pixel.
 */
#include "platform/gdi/scan_converter.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

// Where an edge meets a row; direction is 1 for an edge drawn downwards and -1 for one drawn
// upwards.
struct Crossing {
    double x;
    int direction;
};

// Both ends of a span count from the first centre at or right of the edge.
void AppendSpan(std::vector<Span>& spans, int y, double from, double to, const RECT& bounds) {
    // An edge pair at 2.3 and 5.0 gives x1 = 3 and x2 = 5, so pixels 3 and 4. Clipping to the
    // bounds can leave nothing, which adds no span.
    const int x1 = static_cast<int>(std::ceil(std::max(from, double(bounds.left))));
    const int x2 = static_cast<int>(std::ceil(std::min(to, double(bounds.right))));
    if (x1 < x2) spans.push_back({y, x1, x2});
}

// Crossings must be sorted by x. For directions 1, 1, -1, -1 the winding sums in the three gaps
// are 1, 2, 1, so the winding rule fills all of them, while the alternate rule fills only the
// first and third.
void AppendRow(std::vector<Span>& spans, int y, const std::vector<Crossing>& crossings,
               FillRule rule, const RECT& bounds) {
    int winding = 0;
    for (size_t i = 0; i + 1 < crossings.size(); ++i) {
        winding += crossings[i].direction;
        const bool isInside = rule == FillRule::Winding ? winding != 0 : i % 2 == 0;
        if (isInside) AppendSpan(spans, y, crossings[i].x, crossings[i + 1].x, bounds);
    }
}

// The points must differ, or the length is zero and the division fails.
PathPoint Unit(PathPoint from, PathPoint to) {
    const double dx = to.x - from.x, dy = to.y - from.y;
    const double length = std::hypot(dx, dy);
    return {dx / length, dy / length};
}

// Pieces of a stroke overlap; all have to turn the same way for the winding rule.
void AddTurned(ScanConverter& shape, std::vector<PathPoint> piece) {
    // The sum of cross products is twice the signed area. Reversing pieces with a negative sum
    // lets the windings of overlapping pieces add up instead of cancelling to zero.
    double area = 0;
    for (size_t i = 0; i < piece.size(); ++i) {
        const PathPoint &a = piece[i], &b = piece[(i + 1) % piece.size()];
        area += a.x * b.y - b.x * a.y;
    }
    if (area < 0) std::reverse(piece.begin(), piece.end());
    shape.Add(piece);
}

// Fills the wedge left open on the outer side where two segments meet; before and after are unit
// directions.
void AddJoin(ScanConverter& shape, PathPoint corner, PathPoint before, PathPoint after,
             double half) {
    constexpr double kMitreLimit = 10;
    const double turn = before.x * after.y - before.y * after.x;
    // This is the sine of the turn. Near zero the line runs straight on or straight back, and no
    // join is added.
    if (std::abs(turn) < 1e-9) return;
    const double side = turn > 0 ? -half : half; // the outer side
    const PathPoint a{corner.x - before.y * side, corner.y + before.x * side};
    const PathPoint b{corner.x - after.y * side, corner.y + after.x * side};
    std::vector<PathPoint> piece{corner, a, b};
    const double cosine = before.x * after.x + before.y * after.y;
    // A right angle has cosine 0 and a ratio of about 1.41. The clamp keeps the divisor above zero
    // for sharp reversals, where the ratio reaches about 141 and the corner stays cut off.
    const double mitre = std::sqrt(2 / (1 + std::max(cosine, -0.9999))); // its length / width
    if (mitre <= kMitreLimit) {
        const PathPoint middle{(a.x + b.x) / 2 - corner.x, (a.y + b.y) / 2 - corner.y};
        // Stretches the vector towards the middle of a and b until it reaches the mitre tip. With
        // half 2 and offsets (2, 0) and (0, 2), middle is (1, 1), scale 4 / 2 = 2 and the tip (2,
        // 2). It goes between a and b to keep the outline in order.
        const double scale = half * half / (middle.x * middle.x + middle.y * middle.y);
        piece.insert(piece.begin() + 2, {corner.x + middle.x * scale, corner.y + middle.y * scale});
    }
    AddTurned(shape, piece);
}

void AddDisc(ScanConverter& shape, PathPoint centre, double radius) {
    const Path disc =
        Path::OfEllipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
    AddTurned(shape, Flatten(disc)[0].points);
}

} // namespace

// The modulo supplies the closing edge. Level edges are skipped: they bound no row and would
// divide by zero in the slope.
void ScanConverter::Add(std::span<const PathPoint> figure) {
    for (size_t i = 0; i < figure.size(); ++i) {
        PathPoint a = figure[i], b = figure[(i + 1) % figure.size()];
        if (a.y == b.y) continue;
        const int direction = a.y < b.y ? 1 : -1;
        if (direction < 0) std::swap(a, b);
        edges_.push_back({a.y, b.y, a.x, (b.x - a.x) / (b.y - a.y), direction});
    }
}

// Most of what is drawn: stems, barlines and stave lines.
bool ScanConverter::IsUprightBox() const {
    // The level sides of a box were dropped by Add, so exactly two upright edges of equal extent
    // remain.
    return edges_.size() == 2 && edges_[0].slope == 0 && edges_[1].slope == 0 &&
           edges_[0].top == edges_[1].top && edges_[0].bottom == edges_[1].bottom;
}

// Needs no fill rule, because the gap between two edges is inside under both.
std::vector<Span> ScanConverter::ScanBox(const RECT& bounds) const {
    const auto [left, right] = std::minmax(edges_[0].x, edges_[1].x);
    const double top = std::max(std::ceil(edges_[0].top), double(bounds.top));
    const double bottom = std::min(std::ceil(edges_[0].bottom), double(bounds.bottom));
    std::vector<Span> spans;
    if (top >= bottom) return spans;
    // Must follow the test above, since a negative count would convert to a huge size.
    spans.reserve(static_cast<size_t>(bottom - top));
    for (int y = static_cast<int>(top); y < bottom; ++y)
        AppendSpan(spans, y, left, right, bounds);
    return spans;
}

std::vector<Span> ScanConverter::Scan(FillRule rule, const RECT& bounds) const {
    if (IsUprightBox()) return ScanBox(bounds);
    std::vector<Span> spans;
    // The sorted copy must not grow from here on, because active holds pointers into it.
    std::vector<Edge> edges = edges_;
    std::sort(edges.begin(), edges.end(),
              [](const Edge& a, const Edge& b) { return a.top < b.top; });
    std::vector<const Edge*> active;
    std::vector<Crossing> crossings;
    size_t next = 0;
    if (edges.empty()) return spans;
    const double firstRow = std::max(std::ceil(edges[0].top), double(bounds.top));
    for (double y = firstRow; y < bounds.bottom; ++y) {
        // Edges join at top <= y and leave at bottom <= y, so one from 2 to 5 counts for rows 2, 3
        // and 4, and a corner between two downward edges is met once. Edges that end above the
        // first row join and leave at once.
        for (; next < edges.size() && edges[next].top <= y; ++next)
            active.push_back(&edges[next]);
        std::erase_if(active, [y](const Edge* edge) { return edge->bottom <= y; });
        // Empty rows between figures do not end the sweep while edges are still waiting.
        if (active.empty() && next == edges.size()) break;
        crossings.clear();
        for (const Edge* edge : active)
            crossings.push_back({edge->x + (y - edge->top) * edge->slope, edge->direction});
        std::sort(crossings.begin(), crossings.end(),
                  [](const Crossing& a, const Crossing& b) { return a.x < b.x; });
        AppendRow(spans, static_cast<int>(y), crossings, rule, bounds);
    }
    return spans;
}

void AddStroke(ScanConverter& shape, const Polyline& line, double width, bool isRound) {
    const double half = width / 2;
    std::vector<PathPoint> points;
    // Repeated points are dropped because Unit cannot take a segment of no length.
    for (const PathPoint& p : line.points)
        if (points.empty() || p.x != points.back().x || p.y != points.back().y) points.push_back(p);
    // A closed line may already end on its first point; otherwise that point is added to make the
    // closing segment.
    const bool returns = points.size() > 1 && points.front().x == points.back().x &&
                         points.front().y == points.back().y;
    if (line.closed && points.size() > 1 && !returns) points.push_back(points.front());
    const bool isLoop = line.closed && points.size() > 2;

    std::vector<PathPoint> directions;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        const PathPoint &a = points[i], &b = points[i + 1];
        const PathPoint d = Unit(a, b);
        // The normal, half a width long, puts the quad's sides on either side of the segment.
        const double nx = -d.y * half, ny = d.x * half;
        AddTurned(shape, {{a.x + nx, a.y + ny},
                          {b.x + nx, b.y + ny},
                          {b.x - nx, b.y - ny},
                          {a.x - nx, a.y - ny}});
        directions.push_back(d);
    }
    // Discs at the points cover both corners and ends, so no joins are needed. A lone point gives
    // a disc here and nothing with a flat pen.
    if (isRound) {
        for (const PathPoint& p : points)
            AddDisc(shape, p, half);
        return;
    }
    for (size_t i = 1; i < directions.size(); ++i)
        AddJoin(shape, points[i], directions[i - 1], directions[i], half);
    if (isLoop) AddJoin(shape, points[0], directions.back(), directions[0], half);
}

// The longer direction sets the number of steps, and the shorter coordinate is rounded at each.
void AppendThinLine(std::vector<Span>& spans, POINT from, POINT to, const RECT& bounds) {
    const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
    const int64_t steps = std::max(std::abs(dx), std::abs(dy));
    if (steps == 0) return;
    if (dy == 0) {
        // Leftwards from 10 to 4 the row is 5 to 11, exclusive: the start is kept and the end left
        // out.
        const RECT row{dx > 0 ? from.x : to.x + 1, from.y, dx > 0 ? to.x : from.x + 1, from.y + 1};
        const int x1 = std::max(row.left, bounds.left), x2 = std::min(row.right, bounds.right);
        if (x1 < x2 && from.y >= bounds.top && from.y < bounds.bottom)
            spans.push_back({from.y, x1, x2});
        return;
    }
    // Only the steps that can lie inside the bounds along the longer direction.
    const bool isSteep = std::abs(dy) > std::abs(dx);
    const int64_t start = isSteep ? from.y : from.x;
    const int64_t low = isSteep ? bounds.top : bounds.left;
    const int64_t high = isSteep ? bounds.bottom : bounds.right; // exclusive
    const bool isForward = (isSteep ? dy : dx) > 0;
    // Forwards from 100 with bounds 120 to 150, steps 20 to 49 remain. Backwards from 100 with
    // bounds 20 to 50, they are 51 to 80, which visit 49 down to 20.
    const int64_t first = std::max<int64_t>(0, isForward ? low - start : start - high + 1);
    const int64_t last = std::min(steps, isForward ? high - start : start - low + 1);
    const auto rounded = [steps](int64_t distance, int64_t step) {
        // Rounds to nearest with halves away from zero, so opposite distances mirror each other: 1
        // * 1 / 2 gives 1 and -1 * 1 / 2 gives -1.
        const int64_t doubled = 2 * distance * step;
        return (doubled + (doubled < 0 ? -steps : steps)) / (2 * steps);
    };
    for (int64_t i = first; i < last; ++i) {
        const int x = static_cast<int>(from.x + rounded(dx, i));
        const int y = static_cast<int>(from.y + rounded(dy, i));
        // The range above limits only the longer direction, so the other still needs testing.
        if (x >= bounds.left && x < bounds.right && y >= bounds.top && y < bounds.bottom)
            spans.push_back({y, x, x + 1});
    }
}

} // namespace platform
