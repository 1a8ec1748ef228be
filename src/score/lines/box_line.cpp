/*
 * Draws one piece of a box or beam line at a time, with handles only at the ends that the piece
 * really has. A box is made of strokes in its line style, two level ones and an upright one for
 * each closed side. A beam line leaves its whole stroke to the painter and never asks for a style.
 */
#include "score/lines/box_line.h"

#include "score/housestyle/line_style.h"
#include "score/painting/music_painter.h"

void BoxLine::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                        StaveState&) const {
    const int top = piece.startY;
    const int bottom = piece.endY;
    // The handles come before the test of the style, so that a box without one still has them.
    if (piece.HasStart()) AddHandle({from.x, top}, painter, StartHandle);
    if (piece.HasEnd()) AddHandle({to.x, bottom}, painter, EndHandle);
    const LineStyle* const style = GetLineStyle();
    if (!style) return;

    // The level sides reach over the upright ones, so that the corners close.
    const int overlap = style->Pen.Width / 2;
    // A pen 8 wide adds 4 on a closed side; an open side stops at the edge of the piece.
    const int left = from.x - (piece.HasStart() ? overlap : 0);
    const int right = to.x + (piece.HasEnd() ? overlap : 0);
    const auto draw = [&](PagePoint a, PagePoint b) {
        style->DrawStroke(a, b, painter, {false, false, this, WholeHandle});
    };
    draw({left, top}, {right, top});
    draw({left, bottom}, {right, bottom});
    if (piece.HasStart()) draw({from.x, top}, {from.x, bottom});
    if (piece.HasEnd()) draw({to.x, top}, {to.x, bottom});
}

void BeamLine::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to,
                         MusicPainter& painter, StaveState&) const {
    if (piece.HasStart()) AddHandle(from, painter, StartHandle);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle);
    painter.DrawBeamLine({.item = this, .subPart = WholeHandle}, from, to);
}
