/*
 * Turns the curve of a slur into solid, dashed or dotted ink, and into regions along its length.
 * DrawSlur chooses by the line style; dashes and dots both get their spacing from MakeSlurDashes,
 * by way of SlurDashCache. To cut a dash, distances are measured along the middle curve, and the
 * piece and parameter found there are applied to both edges as well. Cached shapes start at the
 * origin and are moved to the slur when they are drawn.
 */
#include "score/painting/slur_painting.h"

#include "graphics/geometry/bezier_curve.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/music.h"
#include "score/painting/slur_dash_cache.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t kPointsInPiece = 3; // the first is the end of the piece before

PagePoint Rounded(const Vector2& point) {
    return {static_cast<int32_t>(std::lround(point.x)), static_cast<int32_t>(std::lround(point.y))};
}

// Only the two tips of the whole curve keep their place; the joints between pieces move with the
// other inner points. Seven points give two pieces, 0 to 3 and 3 to 6, and only points 0 and 6 are
// not shifted.
std::vector<BezierCurve> PiecesOf(const PointList& curve, int shift) {
    std::vector<BezierCurve> pieces;
    const auto at = [&](size_t i) {
        const bool isTip = i == 0 || i + 1 == curve.size();
        return Vector2{static_cast<double>(curve[i].x),
                       static_cast<double>(curve[i].y + (isTip ? 0 : shift))};
    };
    for (size_t i = 0; i + kPointsInPiece < curve.size(); i += kPointsInPiece) {
        const Vector2 points[] = {at(i), at(i + 1), at(i + 2), at(i + 3)};
        pieces.emplace_back(points);
    }
    return pieces;
}

// A place on a curve of several pieces.
struct Place {
    size_t piece = 0;
    double t = 0;
};

// Finds places by their distance along a curve.
class Ruler {
public:
    explicit Ruler(const std::vector<BezierCurve>& pieces) : pieces_(pieces) {
        for (const BezierCurve& piece : pieces)
            ends_.push_back(length_ += piece.TotalLength());
    }
    double Length() const { return length_; }
    Place At(double distance) const {
        // The last end is left out of the search, so a distance that rounding pushes past the
        // total still falls in the last piece. With ends at 100 and 250, a distance of 120 lies in
        // the second piece, 20 from its start. There must be at least one piece.
        const auto end = std::lower_bound(ends_.begin(), ends_.end() - 1, distance);
        const size_t piece = end - ends_.begin();
        const double start = piece > 0 ? ends_[piece - 1] : 0;
        return {piece, pieces_[piece].ParameterAtLength(distance - start)};
    }

private:
    const std::vector<BezierCurve>& pieces_;
    std::vector<double> ends_;
    double length_ = 0;
};

// The control points of an edge between two places, from the first one on.
std::vector<Vector2> CutEdge(const std::vector<BezierCurve>& edge, const Place& from,
                             const Place& to) {
    std::vector<Vector2> points;
    for (size_t i = from.piece; i <= to.piece; ++i) {
        const BezierCurve part =
            edge[i].Part(i == from.piece ? from.t : 0, i == to.piece ? to.t : 1);
        const auto& controls = part.GetControlPoints();
        // A later piece starts where the one before ended, so its first point is skipped and 3k +
        // 1 points remain.
        points.insert(points.end(), controls.begin() + (points.empty() ? 0 : 1), controls.end());
    }
    return points;
}

// Closes a shape with straight ends: a line is a curve whose inner points are its ends.
PointList JoinEdges(const std::vector<Vector2>& upper, const std::vector<Vector2>& lower) {
    PointList outline;
    // The outline must already hold the point where the line starts, as it is repeated for the
    // first inner point.
    const auto lineTo = [&](const Vector2& end) {
        outline.push_back(outline.back());
        outline.push_back(Rounded(end));
        outline.push_back(Rounded(end));
    };
    for (const Vector2& point : upper)
        outline.push_back(Rounded(point));
    lineTo(lower.back());
    // Starts at the last point but one, because lineTo has just added the last.
    for (auto point = lower.rbegin() + 1; point != lower.rend(); ++point)
        outline.push_back(Rounded(*point));
    lineTo(upper.front());
    return outline;
}

const PenStyle* FindOutlinePen(const MusicPainter& painter) {
    const Music* const music = painter.GetMusic();
    return music ? music->GetHouseStyle().PenStyles().Find(StyleIds::PenSlurOutline) : nullptr;
}

void DrawSolidSlur(MusicPainter& painter, const DrawRequest& request, const PointList& curve,
                   int thickness) {
    painter.DrawBezier(request, FindOutlinePen(painter), curve);
    painter.FillBezier(request, MakeSlurOutline(curve, thickness));
}

PointList MovedTo(PagePoint start, const PointList& points) {
    PointList moved;
    moved.reserve(points.size());
    for (const PagePoint& point : points)
        moved.push_back({start.x + point.x, start.y + point.y});
    return moved;
}

// Each is drawn as a whole slur is: thin ones would vanish without their line.
void DrawDashes(MusicPainter& painter, const DrawRequest& request, const PointList& curve,
                int thickness, const LineStyle& style) {
    const PenStyle* const pen = FindOutlinePen(painter);
    const auto dashes =
        SlurDashCache::Get().Find(curve, thickness, style.DashLength, style.GapLength);
    for (const SlurDash& dash : *dashes) {
        painter.DrawBezier(request, pen, MovedTo(curve.front(), dash.middle));
        painter.FillBezier(request, MovedTo(curve.front(), dash.outline));
    }
}

// Only the distances of the cached dashes are used, hence the thickness of 0. They do not depend
// on where the slur stands, so they are measured on the curve as it is, without MovedTo.
void DrawDots(MusicPainter& painter, const DrawRequest& request, const PointList& curve,
              int diameter, int gap) {
    const std::vector<BezierCurve> pieces = PiecesOf(curve, 0);
    const Ruler ruler(pieces);
    for (const SlurDash& dot : *SlurDashCache::Get().Find(curve, 0, diameter, gap)) {
        const Place centre = ruler.At((dot.from + dot.to) / 2);
        painter.FillCircle(request, Rounded(pieces[centre.piece].PointAt(centre.t)),
                           std::max(1, diameter / 2));
    }
}

} // namespace

// The inner points go up by the thickness on the way out and down by it on the way back. From (0,
// 0), (10, 20), (30, 20), (40, 0) with thickness 4 come (0, 0), (10, 24), (30, 24), (40, 0), (30,
// 16), (10, 16), (0, 0).
PointList MakeSlurOutline(const PointList& curve, int thickness) {
    PointList outline = curve;
    for (size_t i = 1; i + 1 < curve.size(); ++i)
        outline[i].y += thickness;
    for (size_t i = curve.size() - 1; i-- > 1;)
        outline.push_back({curve[i].x, curve[i].y - thickness});
    outline.push_back(curve.front());
    return outline;
}

std::vector<SlurDash> MakeSlurDashes(const PointList& curve, int thickness, int dash, int gap) {
    if (curve.size() <= kPointsInPiece) return {};
    const std::vector<BezierCurve> middle = PiecesOf(curve, 0);
    const std::vector<BezierCurve> upper = PiecesOf(curve, thickness);
    const std::vector<BezierCurve> lower = PiecesOf(curve, -thickness);
    const Ruler ruler(middle);

    const double length = ruler.Length();
    // A dash of zero or less, or one longer than the curve, covers it whole and leaves no gaps.
    const double dashLength = dash > 0 ? std::min<double>(dash, length) : length;
    const double free = length - dashLength;
    // The number of gaps is rounded, and the steps then adapt to it. For length 104, dash 10 and
    // gap 5, free is 94 and 94 / 15 rounds to 6: seven dashes start about 15.67 apart, and the
    // last runs from 94 to 104.
    const int gaps =
        free > 0 ? std::max(1, static_cast<int>(std::lround(free / (dashLength + gap)))) : 0;

    std::vector<SlurDash> dashes;
    for (int i = 0; i <= gaps; ++i) {
        SlurDash next;
        next.from = gaps > 0 ? free / gaps * i : 0;
        next.to = next.from + dashLength;
        const Place from = ruler.At(next.from);
        const Place to = ruler.At(next.to);
        for (const Vector2& point : CutEdge(middle, from, to))
            next.middle.push_back(Rounded(point));
        next.outline = JoinEdges(CutEdge(upper, from, to), CutEdge(lower, from, to));
        dashes.push_back(std::move(next));
    }
    return dashes;
}

void DrawSlur(MusicPainter& painter, const DrawRequest& request, const PointList& curve,
              int thickness, const LineStyle* style) {
    if (curve.size() <= kPointsInPiece) return;
    // Without a style the type is solid, so the branches that dereference it are reached only when
    // there is one.
    const LineType type = style ? style->Type : LineType::Solid;
    if (type == LineType::Dotted) {
        constexpr int dotSize = 2; // in pen widths
        DrawDots(painter, request, curve, dotSize * style->Pen.Width, style->GapLength);
    } else if (type == LineType::Dashed) {
        DrawDashes(painter, request, curve, thickness, *style);
    } else {
        DrawSolidSlur(painter, request, curve, thickness);
    }
    AddCurveRegions(painter, request, curve);
}

void AddCurveRegions(MusicPainter& painter, const DrawRequest& request, const PointList& curve) {
    // Small boxes around short chords follow the bend, where one box for a piece would also take
    // in the space beneath the arc.
    constexpr int chords = 12; // in each piece
    for (const BezierCurve& piece : PiecesOf(curve, 0)) {
        PagePoint start = Rounded(piece.PointAt(0));
        for (int i = 1; i <= chords; ++i) {
            const PagePoint end = Rounded(piece.PointAt(static_cast<double>(i) / chords));
            const PageRect chord{std::min(start.x, end.x), std::max(start.y, end.y),
                                 std::max(start.x, end.x), std::min(start.y, end.y)};
            painter.AddRegion(request, chord);
            painter.AddInk(request, chord);
            start = end;
        }
    }
}
