#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_placement.h"
#include "score/lines/slur_shape.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/slur_painting.h"

#include <algorithm>
#include <cstdlib>

// The mid points as they are seen in a part. One that was never shaped has the standard curve.
static std::vector<SlurShapePoint> ShapeOf(const Slur& slur, const PartSelection& part) {
    std::vector<SlurShapePoint> shape;
    const bool isFlipped = slur.IsFlipped(part);
    for (int i = 0; i < slur.CountMidPoints(); ++i) {
        const SlurMidPoint& point = slur.GetMidPoint(i);
        shape.push_back({point.GetPosition(part), point.GetDy(part, isFlipped)});
    }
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
                     StaveState&) const {
    const MusicOptions* rules = painter.GetEngravingRules();
    if (!rules) return;
    constexpr int leastWidth = 24;
    to.x = std::max(to.x, from.x + leastWidth);
    if (piece.HasStart()) AddHandle(from, painter, StartHandle, kSlurEndPriority);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle, kSlurEndPriority);

    std::vector<SlurShapePoint> shape = ShapeOf(*this, painter.GetPart());
    const bool isOneCurve = shape.size() == 1;
    if (isOneCurve &&
        std::abs(piece.bulge) > std::abs(HeightForWidth(to.x - from.x, shape[0].height)))
        shape[0].height = HeightFromOffset(to.x - from.x, piece.bulge);

    const DrawRequest request = GetDrawRequest(painter);
    const int shoulder = GetShoulder(*rules, to.x - from.x);
    if (piece.IsWhole() || isOneCurve) {
        // Each piece of a broken slur is a curve of its own.
        DrawSlur(painter, request, MakeSlurCurve(from, to, shape, shoulder), GetThickness(),
                 GetLineStyle());
        return;
    }
    const int width = (to.x - from.x) * LinePiece::kWhole / std::max(piece.to - piece.from, 1);
    const PagePoint start{from.x - width * piece.from / LinePiece::kWhole, piece.startY};
    const PagePoint end{start.x + width, piece.endY};
    const PointList curve = MakeSlurCurve(start, end, shape, shoulder);
    DrawSlur(painter, request, CutSlurCurve(curve, piece.from, piece.to), GetThickness(),
             GetLineStyle());
}

void Slur::FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                       const MusicOptions& rules, LinePiece& piece) const {
    if (isMagnetic_) PlaceSlur(*this, notes, place.start, place.end, place.part, rules, piece);
}
