/*
 * Draws the piece of a line that stands on one system: signs, notches, arrow heads, caption and
 * stroke. Each public method sets up a Drawing for the length of the call, whose two points begin
 * as copies of the caller's and move while the parts are drawn, so later steps go by what earlier
 * ones left. The start comes first, since a sign or caption there can push the beginning of the
 * stroke along; the end, the stroke and a caption along the line follow. Handles come last, at the
 * points as they then are.
 */
#include "score/housestyle/line_style.h"

#include "score/lines/line.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>

namespace {

// Symbols that wavy lines are rows of. A row of the first kind needs room for two.
struct Row {
    int symbol;
    int least;
};
// 34 and 35 are TrillLine and WavyLine in MusicSymbol. Symbol 0 means that the type has no row,
// and DrawStroke then draws nothing.
Row RowOf(LineType type) {
    switch (type) {
    case LineType::Trill:
        return {34, 1};
    case LineType::Arpeggio:
        return {35, 0};
    case LineType::Vibrato:
        return {190, 0};
    case LineType::WideVibrato:
        return {191, 0};
    default:
        return {0, 0};
    }
}

constexpr int kLeastContinuation = 32;
constexpr int kLeastLyricLine = 16;

int Truncated(double value) {
    return static_cast<int>(value);
}

int Distance(PagePoint a, PagePoint b) {
    return Truncated(std::hypot(b.x - a.x, b.y - a.y));
}

} // namespace

// One piece while it is drawn.
struct LineStyle::Drawing {
    const LineStyle& style;
    MusicPainter& painter;
    const Piece& piece;
    PagePoint from;
    PagePoint to;

    DrawRequest Request(uint8_t subPart) const {
        DrawRequest request;
        request.item = piece.line;
        request.subPart = subPart;
        return request;
    }
    // A subPart of 9 stays 9, while 3 becomes 0.
    uint8_t StartSubPart() const {
        // Only these tell one start from another.
        return piece.subPart >= 8 && piece.subPart <= 16 ? piece.subPart : 0;
    }
    static constexpr uint8_t kEndSubPart = Line::EndHandle;

    // A width of 15 is too short, 16 is enough. Draw then leaves out the end, the stroke and the
    // caption along the line, but still draws the start.
    bool IsTooShort() const {
        return style.Category == LineCategory::Lyric && style.Horizontal &&
               to.x - from.x < kLeastLyricLine;
    }

    // Moves only the far end. With a MinimumLength of 40, a horizontal line from x 100 to 120 ends
    // at 140. An upright line grows in the direction it already has, towards lower y if both
    // points are the same. A slanted one keeps its slope: from (0, 0) to (3, 4) the length is 5,
    // so a minimum of 10 doubles it to (6, 8). Horizontal lyric lines keep their length.
    void EnforceMinimumLength() {
        const int least = style.MinimumLength;
        if (style.Horizontal) {
            if (style.Category != LineCategory::Lyric) to.x = std::max(to.x, from.x + least);
        } else if (to.x == from.x) {
            to.y = to.y <= from.y ? std::min(to.y, from.y - least) : std::max(to.y, from.y + least);
        } else if (const int length = Distance(from, to); length > 0 && length <= least) {
            const float ratio = static_cast<float>(least) / static_cast<float>(length);
            to = {Truncated(from.x + (to.x - from.x) * ratio),
                  Truncated(from.y + (to.y - from.y) * ratio)};
        }
    }

    void DrawSign(const SymbolDef& def, PagePoint point, uint8_t subPart) {
        painter.DrawSymbol(Request(subPart), *def.symbol, {point.x + def.Dx, point.y + def.Dy});
    }

    // The line starts behind the sign where the style says so.
    void DrawSignAtStart(const SymbolDef& def, uint8_t subPart) {
        DrawSign(def, from, subPart);
        if (style.LineXAfterSymbol) from.x += painter.GetSymbolWidth(*def.symbol) - def.Dx;
    }

    // False for a caption without width.
    bool DrawCaptionAtStart(uint8_t subPart) {
        const int width = style.caption_.Measure(painter).width;
        // Nothing is drawn and the start stays where it is, so DrawStart asks for a handle
        // instead.
        if (width <= 0) return false;
        style.caption_.Draw(Request(subPart), painter,
                            {from.x + style.CaptionDx, from.y + style.CaptionDy});
        // With the start at x 100, a CaptionDx of 4 and a width of 50, the stroke begins at 154.
        if (style.LineXAfterSymbol) from.x += width + style.CaptionDx;
        return true;
    }

    // These two answer whether the end still needs a handle: signs can be clicked themselves.
    bool DrawStart() {
        const uint8_t subPart = StartSubPart();
        // The notch or arrow head is drawn before the sign or caption, which may move the start
        // away from the line's true beginning.
        if (style.StartCapNotchDy)
            DrawNotch(style.StartCapNotchDy, from, to, true, subPart);
        else
            DrawArrow(style.ArrowType, from, to, subPart);

        // A caption that is switched on rules out the start symbol, even when it runs along the
        // line or has no width.
        if (style.CaptionEnabled) return !style.CaptionAlignment || !DrawCaptionAtStart(subPart);
        if (!style.StartSymbol.HasCharacter()) return true;
        DrawSignAtStart(style.StartSymbol, subPart);
        return false;
    }

    bool DrawEnd() {
        if (style.EndCapNotchDy)
            DrawNotch(style.EndCapNotchDy, to, from, false, kEndSubPart);
        else
            DrawArrow(style.EndCapArrowType, to, from, kEndSubPart);

        if (!style.EndSymbol.HasCharacter()) return true;
        DrawSign(style.EndSymbol, to, kEndSubPart);
        return false;
    }

    void DrawContinuationStart() {
        if (style.CaptionEnabled) {
            if (style.CaptionAlignment && style.CaptionOn2ndSystem)
                DrawCaptionAtStart(piece.subPart);
        } else if (style.MidSymbol.symbol) {
            DrawSignAtStart(style.MidSymbol, piece.subPart);
        }
        // Measured from behind the sign or caption, so at least 32 units of line remain to be seen
        // after it.
        to.x = std::max(to.x, from.x + kLeastContinuation);
    }

    void DrawArrow(uint8_t kind, PagePoint& tip, PagePoint start, uint8_t subPart) {
        // Kind 0 is no head; the other numbers in the style are values of the painter's ArrowHead.
        if (kind == 0) return;
        painter.DrawArrowHead(Request(subPart), &style.Pen,
                              static_cast<MusicPainter::ArrowHead>(kind), tip, start);
    }

    // A short stroke across the line at one of its ends. It covers the line's own thickness.
    void DrawNotch(int length, PagePoint at, PagePoint other, bool isStart, uint8_t subPart) {
        const int half = (style.Pen.Width - 1) / 2;
        PagePoint a = at;
        PagePoint b = at;
        if (at.y == other.y) {
            a.y += length >= 0 ? -half : half;
            b.y += length;
        } else if (at.x == other.x) {
            // The test is turned round for the end, so that both notches of a line point to the
            // same side: from y 100 down to y 0 the side is 1 at either end.
            const bool isRight = isStart ? at.y >= other.y : at.y <= other.y;
            const int side = isRight ? 1 : -1;
            a.x += length < 0 ? -side * half : side * half;
            b.x += side * length;
        } else {
            const double angle = std::atan2(at.y - other.y, at.x - other.x);
            // The angle points outwards from the line, so it differs by half a turn between the
            // two ends. The side makes up for that: a positive distance leads to higher y at both.
            // For a line from (0, 0) to (30, 40), a distance of 10 leads to about (-8, 6) at the
            // start and (22, 46) at the end.
            const int side = other.x < at.x ? 1 : -1;
            const auto across = [&](double distance) {
                return PagePoint{Truncated(at.x - side * distance * std::sin(angle)),
                                 Truncated(at.y + side * distance * std::cos(angle))};
            };
            a = across(length < 0 ? half : -half);
            b = across(length);
        }
        painter.DrawStyledLine(Request(subPart), &style.Pen, a, b);
    }

    void DrawStroke() {
        const DrawRequest request = Request(piece.subPart);
        LinePattern pattern;
        switch (style.Type) {
        case LineType::None:
            return;
        case LineType::Solid:
            break;
        case LineType::Dotted:
            pattern.gap = style.GapLength;
            break;
        case LineType::Dashed:
            pattern.gap = style.GapLength;
            pattern.dash = style.DashLength;
            break;
        default:
            if (const Row row = RowOf(style.Type); row.symbol)
                painter.DrawSymbolAlongLine(request, row.symbol, from, to, row.least);
            return;
        }
        painter.DrawStyledLine(request, &style.Pen, from, to, pattern);
    }

    void DrawCaptionAlong() {
        const bool isWanted = style.CaptionEnabled && !style.CaptionAlignment &&
                              (piece.hasStart || style.CaptionOn2ndSystem);
        // Words that do not fit between the ends are left out altogether: a width of 50 needs a
        // distance of at least 51.
        if (!isWanted || style.caption_.Measure(painter).width >= Distance(from, to)) return;

        PagePoint middle = {(from.x + to.x) / 2, (from.y + to.y) / 2};
        const double angle = std::atan2(to.y - from.y, to.x - from.x);
        // Moves the words at right angles to the line. On a level line that leads right the angle
        // is 0, and a CaptionDy of 8 simply adds 8 to y. CaptionDx plays no part here.
        if (style.CaptionDy) {
            middle.x -= Truncated(style.CaptionDy * std::sin(angle));
            middle.y += Truncated(style.CaptionDy * std::cos(angle));
        }
        TextDrawing centred;
        centred.alignment = TextStyle::Align::Centre;
        centred.hasAngle = !style.Vertical; // level words would stand in a line that climbs
        centred.angle = static_cast<float>(angle);
        style.caption_.Draw(Request(piece.subPart), painter, middle, centred);
    }

    void Draw(bool withStroke) {
        if (style.Category == LineCategory::Lyric) {
            from.y += style.Pen.Width / 2;
            to.y += style.Pen.Width / 2;
        }
        // Must be asked before DrawContinuationStart, which widens the piece and would hide that
        // it was too short.
        const bool isTooShort = IsTooShort();
        EnforceMinimumLength();
        // DrawNotch takes a line for upright only if both x are equal, so this comes before the
        // ends are drawn.
        if (style.Vertical) to.x = from.x;

        // Noted before the start can move, to tell a line that was drawn leftwards from one that
        // its words have overrun.
        const bool leadsRight = from.x <= to.x;
        bool needsStartHandle = false;
        if (piece.hasStart)
            needsStartHandle = DrawStart();
        else
            DrawContinuationStart();

        // Words can be longer than their line: a stroke would go back through them.
        const bool isCovered = leadsRight && from.x > to.x;
        // From x 0 to 40 with words that move the start to 60, the end notch goes to 60 too,
        // behind the words.
        if (isCovered && style.EndCapNotchDy) to.x = from.x;

        // A piece that is too short to show its end keeps this value and still gets the handle.
        bool needsEndHandle = piece.hasEnd;
        if (!isTooShort) {
            if (piece.hasEnd) needsEndHandle = DrawEnd();
            if (withStroke && !isCovered) DrawStroke();
            DrawCaptionAlong();
        }
        if (!piece.line) return;
        if (needsStartHandle) piece.line->AddHandle(from, painter, Line::StartHandle);
        if (needsEndHandle) piece.line->AddHandle(to, painter, Line::EndHandle);
    }
};

void LineStyle::Draw(PagePoint from, PagePoint& to, MusicPainter& painter,
                     const Piece& piece) const {
    Drawing drawing{*this, painter, piece, from, to};
    drawing.Draw(true);
    to = drawing.to;
}

void LineStyle::DrawEnds(PagePoint& from, PagePoint& to, MusicPainter& painter,
                         const Piece& piece) const {
    // Both points go back to the caller, whose own strokes have to begin behind the sign or
    // caption and finish at the lengthened end. A caption along the line is drawn here as well.
    Drawing drawing{*this, painter, piece, from, to};
    drawing.Draw(false);
    from = drawing.from;
    to = drawing.to;
}

void LineStyle::DrawStroke(PagePoint from, PagePoint to, MusicPainter& painter,
                           const Piece& piece) const {
    // Takes the points as they are: no minimum length, no shift for lyric lines and no ends.
    Drawing{*this, painter, piece, from, to}.DrawStroke();
}
