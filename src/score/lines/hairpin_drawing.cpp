#include "score/housestyle/line_style.h"
#include "score/lines/hairpin.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <cmath>

namespace {

// Half the distance of the two strokes at both ends of a piece.
struct Wedge {
    int start;
    int end;
};

Wedge WedgeOf(const LinePiece& piece, int width, bool opens, const MusicOptions& rules) {
    const bool isShort = width < rules.GetHairpinThresholdW();
    const int full = (isShort ? rules.GetHairpinSmallH() : rules.GetHairpinLargeH()) / 2;
    const int atBreak = rules.GetHairpinMiddleSmallH() / 2;
    const int afterMiddle = rules.GetHairpinMiddleLargeH() / 2;

    // Of a piece that holds neither end, the wider side.
    const int wide = !piece.HasStart() && !piece.HasEnd() ? afterMiddle : atBreak;
    if (opens) return {piece.HasStart() ? 0 : atBreak, piece.HasEnd() ? full : wide};
    return {piece.HasStart() ? full : wide, piece.HasEnd() ? 0 : atBreak};
}

} // namespace

void Hairpin::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                        StaveState&) const {
    const LineStyle* style = GetLineStyle();
    const MusicOptions* rules = painter.GetEngravingRules();
    if (!style || !rules) return;
    constexpr uint8_t start = 1;
    constexpr uint8_t continuation = 4;
    const uint8_t subPart = piece.HasStart() ? start : continuation;
    const LineStyle::Piece ends{piece.HasStart(), piece.HasEnd(), this, subPart};
    style->DrawEnds(from, to, painter, ends);

    const Wedge wedge = WedgeOf(piece, to.x - from.x, IsCrescendo(), *rules);
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    if (length == 0) return;
    // Across the hairpin, whatever its slant.
    const auto shifted = [&](PagePoint point, int distance) {
        return PagePoint{
            point.x - static_cast<int>(std::lround(distance * (to.y - from.y) / length)),
            point.y + static_cast<int>(std::lround(distance * (to.x - from.x) / length))};
    };
    for (int side : {1, -1})
        style->DrawStroke(shifted(from, side * wedge.start), shifted(to, side * wedge.end), painter,
                          ends);
}
