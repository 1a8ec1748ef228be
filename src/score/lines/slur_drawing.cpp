/*
 * Turns a slur's stored shape into a curve of points for one system and paints it. DrawPiece hands
 * guitar bends to DrawBend; for the others MakeCurve combines ends, shape and shoulder into
 * points, which are then drawn along with the signs of the line style and, when the slur is
 * selected, its handles. GetCurve takes the same way without painting, so both must prepare the
 * ends alike.
 */
#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_placement.h"
#include "score/lines/slur_shape.h"
#include "score/options/music_options.h"
#include "score/painting/ink.h"
#include "score/painting/music_painter.h"
#include "score/painting/slur_painting.h"

#include <algorithm>
#include <cstdlib>

// GetCurve and DrawPiece both widen to this, so that the curve asked for is the one drawn. Ends at
// 100 and 90 become 100 and 124.
static constexpr int kLeastWidth = 24;

// Brackets stand outside both ends, and like the curve away from the notes.
static void DrawSigns(const LineStyle& style, const PointList& curve, bool hasStart, bool hasEnd,
                      const DrawRequest& request, MusicPainter& painter) {
    constexpr int gap = 4;
    constexpr int half = 20; // of their height
    // The second point tells to which side the curve leaves its start, so the curve needs at least
    // two points. From 0 to -6 the signs move by -20.
    const int rise = curve[1].y < curve[0].y ? -half : half;
    const SymbolDef& start = style.StartSymbol;
    const SymbolDef& end = style.EndSymbol;
    if (hasStart && start.HasCharacter()) {
        // The sign's width is taken off so that its right edge stands 4 before the curve: with a
        // start at 100 and a width of 12 it begins at 84, before the style's own Dx.
        const int left = curve.front().x - gap - painter.GetSymbolWidth(*start.symbol);
        painter.DrawSymbol(request, *start.symbol,
                           {left + start.Dx, curve.front().y + rise + start.Dy});
    }
    if (hasEnd && end.HasCharacter())
        painter.DrawSymbol(request, *end.symbol,
                           {curve.back().x + gap + end.Dx, curve.back().y + rise + end.Dy});
}

// A slur fits between two staves however near they are: they need no room for it. What it has on
// the other side of its own stave is in the way of signs there.
static void AddInkOutside(const PointList& curve, const DrawRequest& request,
                          MusicPainter& painter) {
    constexpr int step = 32;
    constexpr int outsideStave = 160;
    const int start = curve.front().y;
    const int end = curve.back().y;
    // The end farther from the middle stands for the whole slur.
    const int farthest = std::abs(start) > std::abs(end) ? start : end;
    const bool leavesStave = std::abs(farthest) > outsideStave; // its notes can, and it stays
    // Each step is a flat strip at the height of its left edge. The last one may reach beyond the
    // curve: from 0 to 40 there are strips to 32 and to 64.
    for (int x = curve.front().x; x < curve.back().x; x += step) {
        const int y = SlurCurveHeightAt(curve, x);
        // A slur that stays near its stave adds all its ink. With a farthest end at 200, only
        // stretches with a negative y count; with one at -200, those at 0 or above.
        if (!leavesStave || (farthest > 0) == (y < 0)) painter.AddInk(request, {x, y, x + step, y});
    }
}

// The result has at least one point, on which MakeCurve relies. The standard curve has no stored
// height, so its sign has to be set by hand for a flipped slur.
std::vector<SlurShapePoint> Slur::GetShape(const PartSelection& part) const {
    std::vector<SlurShapePoint> shape;
    const bool isFlipped = IsFlipped(part);
    for (const auto& point : midPoints_)
        shape.push_back({point->GetPosition(part), point->GetDy(part, isFlipped)});
    if (shape.empty())
        shape.push_back({SlurMidPoint::kMiddle, isFlipped ? -SlurMidPoint::kStandardHeight
                                                          : SlurMidPoint::kStandardHeight});
    return shape;
}

DrawRequest Slur::GetDrawRequest(const MusicPainter& painter) const {
    DrawRequest request;
    request.item = this;
    request.subPart = WholeHandle;
    // Whatever part of it is selected, all of it shows that.
    if (painter.IsSelected(this)) request.flags |= DrawRequest::Highlighted;
    return request;
}

// The ends passed in are those of the visible piece, while start and end of the result belong to
// the whole slur. They are the same unless the curve is cut.
Slur::Curve Slur::MakeCurve(const LinePiece& piece, PagePoint from, PagePoint to,
                            const PartSelection& part, const MusicOptions& rules) const {
    Curve curve{from, to, GetShape(part), GetShoulder(rules, to.x - from.x), {}};
    std::vector<SlurShapePoint>& shape = curve.shape;
    const bool isOneCurve = shape.size() == 1;
    // A curve that the user shaped stays as it is, whatever stands under it.
    if (HasOrdinaryCurve(*this, part) && piece.bulge != 0)
        shape[0].height = HeightFromOffset(to.x - from.x, piece.bulge);

    // A slur of several curves is cut at a break even when the rules ask for whole curves, since
    // its mid points are spread over its full length.
    if (piece.IsWhole() || (isOneCurve && !IsCutAtBreaks(rules))) {
        curve.points = MakeSlurCurve(from, to, shape, curve.shoulder);
    } else {
        // At least 1, because it is divided by below.
        const int shown = std::max(piece.to - piece.from, 1);
        // Scales the visible width up to the whole slur. A piece from one half to three quarters
        // that is 300 wide gives 1200, and the start then lies 600 left of the piece.
        const int width = (to.x - from.x) * LinePiece::kWhole / shown;
        // Its broken ends can be moved: the whole curve leans so that it comes out there.
        const int startShift = piece.HasStart() ? 0 : GetSecondSegmentOffset(part).y;
        const int endShift = piece.HasEnd() ? 0 : GetFirstSegmentOffset(part).y;
        // Extends the line through the two shifts to the slur's real ends. If that same piece has
        // shifts of 0 and 10, the start moves by -20 and the end by 20, which leaves exactly 0 and
        // 10 at the breaks.
        const auto shiftAt = [&](int place) {
            return startShift + (endShift - startShift) * (place - piece.from) / shown;
        };
        curve.start = {from.x - width * piece.from / LinePiece::kWhole, piece.startY + shiftAt(0)};
        curve.end = {curve.start.x + width, piece.endY + shiftAt(LinePiece::kWhole)};
        // The whole curve is made first and then cut, so that the piece keeps the slope and height
        // it has within the whole.
        curve.points = CutSlurCurve(MakeSlurCurve(curve.start, curve.end, shape, curve.shoulder),
                                    piece.from, piece.to);
    }
    return curve;
}

PointList Slur::GetCurve(const LinePiece& piece, const PartSelection& part,
                         const MusicOptions& rules) const {
    PagePoint from;
    PagePoint to;
    FindEnds(piece, part, from, to);
    to.x = std::max(to.x, from.x + kLeastWidth);
    return MakeCurve(piece, from, to, part, rules).points;
}

void Slur::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                     StaveState& state) const {
    const MusicOptions* rules = painter.GetEngravingRules();
    // Without engraving rules there is no shoulder to draw with, so nothing appears.
    if (!rules) return;
    to.x = std::max(to.x, from.x + kLeastWidth);
    if (isBend_) return DrawBend(piece, from, to, painter, state);
    const Curve curve = MakeCurve(piece, from, to, painter.GetPart(), *rules);
    // A broken end gets no handle, as the slur doesn't really begin or end there.
    if (piece.HasStart()) AddHandle(from, painter, StartHandle, kSlurEndPriority);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle, kSlurEndPriority);
    if (piece.isBetweenStaves) {
        // The scope covers DrawSlur alone. It has to close before AddInkOutside, which records the
        // ink that does count.
        const InkScope elsewhere(painter, nullptr);
        DrawSlur(painter, GetDrawRequest(painter), curve.points, GetThickness(), GetLineStyle());
    } else {
        DrawSlur(painter, GetDrawRequest(painter), curve.points, GetThickness(), GetLineStyle());
    }
    if (piece.isBetweenStaves) AddInkOutside(curve.points, GetDrawRequest(painter), painter);
    if (GetLineStyle())
        DrawSigns(*GetLineStyle(), curve.points, piece.HasStart(), piece.HasEnd(),
                  GetDrawRequest(painter), painter);
    if (!painter.IsSelected(this)) return;

    painter.AddBaseline(*this, curve.start, curve.end);
    // Mid points are worked out relative to the start of the whole slur, so the start is added
    // again below.
    const PagePoint baseline{curve.end.x - curve.start.x, curve.end.y - curve.start.y};
    for (size_t i = 0; i < curve.shape.size(); ++i) {
        const PagePoint point =
            ToPoint(baseline, GetHandlePlace(baseline, curve.shape, i, curve.shoulder));
        const PagePoint there{curve.start.x + point.x, curve.start.y + point.y};
        // Mid points on another system are passed over: with a piece from 100 to 400, one at 600
        // gets no handle here. The index still counts all of them, so the second mid point has
        // handle 18 on whichever system shows it.
        if (there.x >= from.x && there.x <= to.x)
            AddHandle(there, painter, GetMidPointHandle(static_cast<int>(i)), kSlurEndPriority);
    }
}

void Slur::DrawSample(const LineStyle& style, PagePoint from, PagePoint to, MusicPainter& painter) {
    const MusicOptions* const rules = painter.GetEngravingRules();
    if (!rules) return;
    // A height of 0 in the style stands for the standard one.
    const int height =
        style.SlurMidPointDy != 0 ? style.SlurMidPointDy : SlurMidPoint::kStandardHeight;
    // This style is shown as two straight strokes. From 0,0 to 100,0 with a height of 40 they meet
    // at 50,20.
    if (style.GetId() == StyleIds::LineStaffBend) {
        const PagePoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2 + height / 2};
        painter.DrawStyledLine({}, &style.Pen, from, middle);
        painter.DrawStyledLine({}, &style.Pen, middle, to);
        return;
    }
    const SlurShapePoint shape{SlurMidPoint::kMiddle, height};
    const PointList curve = MakeSlurCurve(from, to, {&shape, 1}, rules->GetSlurShoulder());
    // A default slur is asked for its thickness, since a sample has no slur of its own.
    DrawSlur(painter, {}, curve, Slur().GetThickness(), &style);
    DrawSigns(style, curve, true, true, {}, painter);
}

void Slur::AddHandle(PagePoint point, MusicPainter& painter, int handle, uint8_t priority) const {
    painter.DrawHandle(*this, handle, priority, point, MusicPainter::HandleSeen::WithItem);
}

void Slur::FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                       const MusicOptions& rules, LinePiece& piece) const {
    // A slur that isn't magnetic leaves the piece untouched and keeps to its own offsets.
    if (isMagnetic_) PlaceSlur(*this, notes, place, rules, piece);
}
