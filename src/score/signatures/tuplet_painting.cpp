// How a tuplet looks.
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kTextMargin = 12; // between number and bracket, in 1/32 spaces

struct Segment {
    PagePoint from;
    PagePoint to;
};

// A share of 0 gives the start, 1 the end; each coordinate is rounded to the nearest whole number.
PagePoint Along(const Segment& line, double share) {
    return {line.from.x + static_cast<int>(std::lround((line.to.x - line.from.x) * share)),
            line.from.y + static_cast<int>(std::lround((line.to.y - line.from.y) * share))};
}

} // namespace

void Tuplet::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                       StaveState& state) const {
    const LineStyle* const style = GetLineStyle();
    const StaveType* const type = state.GetStaveType();
    // Without a line style, or on a stave that shows no rhythms, neither the tuplet nor its
    // handles appear.
    if (!style || (type && !type->ShowRhythms)) return;
    const DrawRequest request{.item = this, .subPart = WholeHandle};
    const bool hasText = GetNumberFormat() != NumberFormat::None && !text_.IsEmpty();
    const TextExtents size = hasText ? text_.Measure(painter) : TextExtents();
    // A single character stays upright on a slanted bracket unless the rules ask for rotation;
    // longer texts follow the slope.
    const bool isLevel = hasText && text_.GetText().Length() <= 1 &&
                         !painter.GetEngravingRules()->GetRotateTupletNumbers();

    const double length = std::max(1.0, std::hypot(to.x - from.x, to.y - from.y));
    // The bracket reaches beyond a number that is wider than the notes.
    const int needed = size.width + 2 * kTextMargin;
    if (hasText && length < needed) {
        // A number 40 wide needs 64. On a level line of 30 each end moves by 34 / 2 + 12 = 29,
        // giving 88, so that a stub of 12 is left on both sides of the gap.
        const int missing = (needed - static_cast<int>(length)) / 2 + kTextMargin;
        from.x -= missing;
        to.x += missing;
    }
    const Segment line{from, to};
    // Half the gap as a share of the line, measured after the ends have moved: 64 on a length of
    // 160 gives 0.2, so the bracket breaks from 0.3 to 0.7.
    const double gap = needed / std::max(1.0, std::hypot(to.x - from.x, to.y - from.y)) / 2;

    if (ShowsBracket()) {
        // Hooks point at the notes.
        const int towards = placedAbove_ ? -1 : 1;
        // Only the size of the notch counts, as the side gives the direction; 0 draws no hook.
        const auto hook = [&](PagePoint at, int reach) {
            if (reach != 0)
                painter.DrawStyledLine(request, &style->Pen, at,
                                       {at.x, at.y + towards * std::abs(reach)});
        };
        // A piece without the tuplet's start or end gets no hook or handle there.
        if (piece.HasStart()) hook(from, style->StartCapNotchDy);
        if (piece.HasEnd()) hook(to, style->EndCapNotchDy);
        if (hasText) {
            painter.DrawStyledLine(request, &style->Pen, from, Along(line, 0.5 - gap));
            painter.DrawStyledLine(request, &style->Pen, Along(line, 0.5 + gap), to);
        } else {
            painter.DrawStyledLine(request, &style->Pen, from, to);
        }
    }
    if (piece.HasStart()) AddHandle(from, painter, StartHandle);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle);
    if (!hasText) return;

    PagePoint middle = Along(line, 0.5);
    // Lowers the text by half the height of its digits, so that they are centred on the line.
    middle.y -= GetDigitHeight(size) / 2;
    TextDrawing drawing{.alignment = TextStyle::Align::Centre};
    if (!isLevel) {
        drawing.hasAngle = true;
        drawing.angle = static_cast<float>(std::atan2(to.y - from.y, to.x - from.x));
    }
    text_.Draw(request, painter, middle, drawing);
}
