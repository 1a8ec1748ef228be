#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_placement.h"
#include "score/lines/slur_shape.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/slur_painting.h"

#include <algorithm>
#include <cstdlib>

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

void Slur::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                     StaveState& state) const {
    const MusicOptions* rules = painter.GetEngravingRules();
    if (!rules) return;
    constexpr int leastWidth = 24;
    to.x = std::max(to.x, from.x + leastWidth);
    if (isBend_) return DrawBend(piece, from, to, painter, state);
    if (piece.HasStart()) AddHandle(from, painter, StartHandle, kSlurEndPriority);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle, kSlurEndPriority);

    std::vector<SlurShapePoint> shape = GetShape(painter.GetPart());
    const bool isOneCurve = shape.size() == 1;
    // A curve that the user shaped stays as it is, whatever stands under it.
    if (HasOrdinaryCurve(*this, painter.GetPart()) &&
        std::abs(piece.bulge) > std::abs(HeightForWidth(to.x - from.x, shape[0].height)))
        shape[0].height = HeightFromOffset(to.x - from.x, piece.bulge);

    const int shoulder = GetShoulder(*rules, to.x - from.x);
    PagePoint start = from;
    PagePoint end = to;
    PointList curve;
    if (piece.IsWhole() || (isOneCurve && !IsCutAtBreaks(*rules))) {
        curve = MakeSlurCurve(from, to, shape, shoulder);
    } else {
        const int width = (to.x - from.x) * LinePiece::kWhole / std::max(piece.to - piece.from, 1);
        start = {from.x - width * piece.from / LinePiece::kWhole, piece.startY};
        end = {start.x + width, piece.endY};
        curve = CutSlurCurve(MakeSlurCurve(start, end, shape, shoulder), piece.from, piece.to);
    }
    DrawSlur(painter, GetDrawRequest(painter), curve, GetThickness(), GetLineStyle());
    if (!painter.IsSelected(this)) return;

    painter.AddBaseline(*this, start, end);
    const PagePoint baseline{end.x - start.x, end.y - start.y};
    for (size_t i = 0; i < shape.size(); ++i) {
        const PagePoint point = ToPoint(baseline, GetHandlePlace(baseline, shape, i, shoulder));
        const PagePoint there{start.x + point.x, start.y + point.y};
        if (there.x >= from.x && there.x <= to.x)
            AddHandle(there, painter, GetMidPointHandle(static_cast<int>(i)), kSlurEndPriority);
    }
}

void Slur::DrawSample(const LineStyle& style, PagePoint from, PagePoint to, MusicPainter& painter) {
    const MusicOptions* const rules = painter.GetEngravingRules();
    if (!rules) return;
    const int height =
        style.SlurMidPointDy != 0 ? style.SlurMidPointDy : SlurMidPoint::kStandardHeight;
    const SlurShapePoint shape{SlurMidPoint::kMiddle, height};
    DrawSlur(painter, {}, MakeSlurCurve(from, to, {&shape, 1}, rules->GetSlurShoulder()),
             Slur().GetThickness(), &style);
}

void Slur::AddHandle(PagePoint point, MusicPainter& painter, int handle, uint8_t priority) const {
    painter.DrawHandle(*this, handle, priority, point, MusicPainter::HandleSeen::WithItem);
}

void Slur::FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                       const MusicOptions& rules, LinePiece& piece) const {
    if (isMagnetic_) PlaceSlur(*this, notes, place.start, place.end, place.part, rules, piece);
}
