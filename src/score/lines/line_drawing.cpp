// Drawing lines: which piece of a line a system shows, and its handles.
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/box_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/signatures/tuplet.h"
#include "score/staves/drawn_stave_state.h"
#include "score/text/styled_string.h"

#include <cmath>

// Puts nothing of the line itself on the page here. It is noted under its start, and
// LinesInProgress::EndSystem calls Draw later, once for each system that it reaches.
void Line::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    Item::DrawOnStave(x, painter, state);
    if (LinesInProgress* lines = state.GetLinesInProgress()) lines->Add(*this, GetStart());
}

// Picks up a line that began before the first bar that is drawn. One that ends exactly at
// firstPosition is taken too, since it can lead to the note there; LinesInProgress::ReachesSystem
// sorts out the others.
void Line::EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const {
    Item::EnterDrawnRange(state, firstPosition);
    LinesInProgress* lines = state.GetLinesInProgress();
    if (lines && GetEnd() >= firstPosition) lines->Add(*this, GetStart());
}

// Starts from the heights of the piece, then replaces each end that is cut by a system break with
// the edge of the system, moved by the offset stored for that break.
void Line::FindEnds(const LinePiece& piece, const PartSelection& part, PagePoint& from,
                    PagePoint& to) const {
    const bool isLevel = style_ && style_->Horizontal;
    const auto heightAt = [&](int fraction, int levelHeight, int shift) {
        if (isLevel) return levelHeight;
        // The notes of each system give the heights of their own piece.
        if (IsMagnetic()) return (fraction == piece.from ? piece.startY : piece.endY) + shift;
        // A slanted line keeps one slope over all its systems: from startY 30 to endY 90, a break
        // after a third of the line lies at 30 + 60 / 3 = 50, before the shift.
        return piece.startY + (piece.endY - piece.startY) * fraction / LinePiece::kWhole + shift;
    };

    from = {piece.startX, piece.startY};
    to = {piece.endX, isLevel ? piece.startY : piece.endY};
    if (!piece.HasStart()) {
        const LineOffset offset = GetSecondSegmentOffset(part);
        from = {piece.startX + offset.x, heightAt(piece.from, piece.endY, offset.y)};
        // A level line takes its height from the end that it has here, so both points have to
        // follow endY once the start is on an earlier system.
        if (isLevel) to.y = piece.endY;
    }
    if (!piece.HasEnd()) {
        const LineOffset offset = GetFirstSegmentOffset(part);
        to = {piece.endX + offset.x, heightAt(piece.to, from.y, offset.y)};
    }
}

// A whole end gets no handle here, only one at a break. Vertical styles get none at all.
void Line::Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const {
    const bool hasBreakHandles = !style_ || !style_->Vertical;
    PagePoint from;
    PagePoint to;
    FindEnds(piece, painter.GetPart(), from, to);
    DrawPiece(piece, from, to, painter, state);
    if (!hasBreakHandles) return;
    if (!piece.HasEnd()) AddHandle(to, painter, BreakEndHandle, kBreakHandlePriority);
    if (!piece.HasStart()) AddHandle(from, painter, BreakStartHandle, kBreakHandlePriority);
}

void Line::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                     StaveState&) const {
    if (!style_) return;
    constexpr uint8_t start = 1;
    constexpr uint8_t continuation = 4;
    style_->Draw(from, to, painter,
                 {piece.HasStart(), piece.HasEnd(), this, piece.HasStart() ? start : continuation});
}

void Line::DrawStyleSample(LineStyle& style, PagePoint from, PagePoint to, MusicPainter& painter,
                           const LinePiece& piece) {
    // Those that their style alone does not draw.
    const auto draw = [&](const Line& line) {
        // DrawPiece gets the heights twice, in the piece and in the points, so they are made to
        // agree. The copy still tells whether the start and the end are there.
        LinePiece placed = piece;
        placed.startY = from.y;
        placed.endY = to.y;
        StaveState state(painter.GetPart(), nullptr);
        line.DrawPiece(placed, from, to, painter, state);
    };
    const StyleTable<TextStyle>& textStyles = painter.GetMusic()->GetHouseStyle().TextStyles();
    switch (style.Category) {
    case LineCategory::Slur:
        return Slur::DrawSample(style, from, to, painter);
    case LineCategory::Crescendo:
        return draw(CrescendoLine(0, 1, 0, &style));
    case LineCategory::Diminuendo:
        return draw(DiminuendoLine(0, 1, 0, &style));
    case LineCategory::Box:
        return draw(BoxLine(0, 1, 0, &style));
    case LineCategory::Tuplet: {
        const Tuplet triplet(0, 1, 3, 2, kQuarterNote / 2, &style,
                             textStyles.Find(StyleIds::TextStaffTuplets));
        triplet.SetBeamed(false);
        return draw(triplet);
    }
    // The hyphen or extender needs a syllable to start from. With one of width 40 the line begins
    // 40 + 8 = 48 further right; a piece without its start has no syllable and uses the whole
    // width.
    case LineCategory::Lyric: {
        constexpr int gap = 8;
        const StyledString syllable(u"Lyric"_s,
                                    textStyles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse1));
        if (piece.HasStart()) {
            syllable.Draw({}, painter, from);
            from.x += syllable.Measure(painter.GetPart()).width + gap;
        }
        return style.Draw(from, to, painter, {piece.HasStart(), piece.HasEnd()});
    }
    default:
        style.Draw(from, to, painter, {piece.HasStart(), piece.HasEnd()});
    }
}

void Line::AddHandle(PagePoint point, MusicPainter& painter, int handle, uint8_t priority) const {
    painter.DrawHandle(*this, handle, priority, point);
}
