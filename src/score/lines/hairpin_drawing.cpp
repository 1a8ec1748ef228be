/*
 * Draws one system's piece of a hairpin as two strokes that spread or close. DrawPiece first
 * shifts the ends clear of dynamics, then lets the style draw the decorations of the ends, and
 * last sets the strokes apart by the distances from WedgeOf. The order matters, because the
 * decorations, the slant and the width that picks the small or large height are all taken from the
 * shifted points.
 */
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/hairpin.h"
#include "score/lines/lines_in_progress.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_base.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

// Half the distance of the two strokes at both ends of a piece.
struct Wedge {
    int start;
    int end;
};

// A crescendo gives {0, full} when whole, {0, atBreak} for its first piece, {atBreak, afterMiddle}
// for a middle one and {atBreak, full} for its last. A diminuendo mirrors these. Halving drops the
// remainder: a height of 45 gives 22.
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

// The dynamic at an end of the hairpin keeps its place: the strokes begin after it, and end before
// it, unless the user moved that end. Answers where.
enum class End { Start, Finish };
int ClearOfDynamic(PagePoint point, End end, const Bar& bar, int position, bool isHairpinMoved,
                   const MusicPainter& painter) {
    constexpr int clearance = 16;
    constexpr int staveHeight = 128;
    // Up and down. One that nobody moved can step aside on its own, and comes near the other: a
    // short dynamic is passed then in any case. Hairpins begin under longer words.
    constexpr int usualReach = 32;
    constexpr int reachWhenOneMoved = 400;
    constexpr int widestDynamic = 128;
    const PartSelection& part = painter.GetPart();
    int x = point.x;
    // x moves as texts are passed, so a later text is tested against the place already reached.
    // Without a matching text the point's own x comes back.
    for (const Item* item : bar.Items()) {
        if (item->TypeId() != TypeCode::Text || item->Position() != position) continue;
        const Text& text = static_cast<const Text&>(*item);
        const TextStyle* const style = text.GetTextStyle();
        if (!style || style->GetId() != StyleIds::TextStaffExpression) continue;
        const TextExtents size = text.GetStyledString().Measure(painter);
        const int left =
            bar.GetSpacing().GetXForPosition(part.part, position, true) + text.GetDx(part);
        const int right = left + size.width;
        const int above = point.y - text.GetDy(part);
        const bool isTextMoved = !style->IsDefaultY(part, staveHeight, text.GetDy(part));
        const bool canMeet = isTextMoved != isHairpinMoved && size.width <= widestDynamic;
        const int reach = canMeet ? reachWhenOneMoved : usualReach;
        // For a text 40 high the usual reach covers points from 32 below its offset to 72 above
        // it, the longer one from 400 below to 440 above.
        const bool isBeside = above < -reach || above > size.height + reach;
        if (isBeside || x > right + clearance || x < left - clearance) continue;
        // A text from 100 to 150 sends a start at 120 to 166, and an end at 120 to 84.
        x = end == End::Start ? right + clearance : left - clearance;
    }
    return x;
}

} // namespace

void Hairpin::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                        StaveState&) const {
    const LineStyle* style = GetLineStyle();
    const MusicOptions* rules = painter.GetEngravingRules();
    if (!style || !rules) return;
    if (const Bar* const bar = GetBar()) {
        const StaveBase& stave = bar->GetStave();
        // The end can lie in another bar than the start, so its dynamics are looked up in that
        // bar, at the position there.
        const BarPlace last = stave.GetMusic().PositionToBar(GetEnd());
        const Bar* const lastBar = stave.GetBarAt(last.bar);
        const PartSelection& part = painter.GetPart();
        const int height = GetDy(part);
        const bool isMoved = !IsAtDefaultHeight(*this, height, height, *rules);
        const EditableTypeOptions& place = style->TypeOptions;
        const int startDx = GetDx(part);
        const bool isStartMoved = startDx != 0 && !place.IsUsualDx(startDx);
        const int endDx = GetRhDx(part);
        // An end at the style's default offset counts as unmoved too.
        const bool isEndMoved = endDx != 0 && endDx != GetDefaultRhDx() && !place.IsUsualDx(endDx);
        if (piece.HasStart() && !isStartMoved)
            from.x = ClearOfDynamic(from, End::Start, *bar, Position(), isMoved, painter);
        if (piece.HasEnd() && lastBar && !isEndMoved)
            to.x = ClearOfDynamic(to, End::Finish, *lastBar, last.position, isMoved, painter);
    }
    constexpr uint8_t start = 1;
    constexpr uint8_t continuation = 4;
    const uint8_t subPart = piece.HasStart() ? start : continuation;
    const LineStyle::Piece ends{piece.HasStart(), piece.HasEnd(), this, subPart};
    style->DrawEnds(from, to, painter, ends);

    const Wedge wedge = WedgeOf(piece, to.x - from.x, IsCrescendo(), *rules);
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    // shifted divides by the length, so a piece without one stops here, after its decorations are
    // drawn.
    if (length == 0) return;
    // Across the hairpin, whatever its slant.
    const auto shifted = [&](PagePoint point, int distance) {
        // The distance is laid at right angles to the piece. From (0, 0) to (300, 400) the length
        // is 500, and a distance of 10 moves a point by (-8, 6).
        return PagePoint{
            point.x - static_cast<int>(std::lround(distance * (to.y - from.y) / length)),
            point.y + static_cast<int>(std::lround(distance * (to.x - from.x) / length))};
    };
    for (int side : {1, -1})
        style->DrawStroke(shifted(from, side * wedge.start), shifted(to, side * wedge.end), painter,
                          ends);
}
