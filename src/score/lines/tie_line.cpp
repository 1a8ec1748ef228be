/*
 * Draws the tie of one note with the means of a slur, reading offsets, shoulder and bend from the
 * note's own tie at each drawing. DrawPiece first moves the ends and adds their handles, then
 * draws either a styled line for a slide or a curve, which may be one part of a wider curve cut at
 * a break. Handles and draw requests name the note and an index into its ties. The line holds the
 * note by a plain pointer, so the note must outlive it.
 */
#include "score/lines/tie_line.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/slur_shape.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/notes/tie.h"
#include "score/options/music_options.h"
#include "score/painting/slur_painting.h"

#include <algorithm>

TieLine::TieLine(const NoteRest& noteRest, int noteIndex, int32_t duration, bool above)
    : Slur(noteRest.Position(), noteRest.Voices(), duration), noteRest_(&noteRest),
      noteIndex_(noteIndex), above_(above) {
    SetSlideFlipped(noteRest.FlipSlides());
}

// Null when the index lies past the last note. DrawPiece tests for that before it calls
// ChooseShoulder, which uses the tie without a test of its own.
const Tie* TieLine::GetTie() const {
    return noteIndex_ < noteRest_->NoteCount() ? noteRest_->Notes()[noteIndex_].GetTie() : nullptr;
}

bool TieLine::IsCutAtBreaks(const MusicOptions& rules) const {
    return rules.GetClipTies();
}

// Long ties are rounder where the rules say so.
int TieLine::ChooseShoulder(const MusicOptions& rules, int width, const PartSelection& part) const {
    const int own = GetTie()->shoulder.Get(part);
    if (own != Tie::kDefaultShoulder) return own;
    const int least = rules.GetTieShoulder();
    const int from = rules.GetTieShoulderScaleFrom();
    const int to = rules.GetTieShoulderScaleTo();
    // A `to` that isn't above `from` would divide by zero or turn the scale round below, so the
    // least shoulder stands then.
    if (!rules.GetScaleTieShoulderByLength() || width <= from || to <= from) return least;
    const int grown = std::min(width, to) - from;
    // With a scale from 100 to 300 and shoulders from 40 to 80, a width of 200 gives 40 + 40 * 100
    // / 200 = 60. Widths over 300 stay at 80.
    return least + (rules.GetTieMaxShoulder() - least) * grown / (to - from);
}

// A width of 80 gives 18; below 56 it stays at 14, and from 256 on at 40.
// TiesInProgress::MarkChords uses the same figure to keep slurs clear, so a change here moves
// those too.
int TieLine::GetBulge(int width) {
    constexpr int flattest = 14;
    constexpr int highest = 40;
    return std::clamp(8 + width / 8, flattest, highest);
}

DrawRequest TieLine::GetDrawRequest(const MusicPainter&) const {
    DrawRequest request;
    request.item = noteRest_;
    // The note's index is added to the first number for tie middles, and the sum has to fit into
    // one byte.
    request.subPart = static_cast<uint8_t>(NoteRestPart::TieMiddles + noteIndex_);
    return request;
}

void TieLine::AddHandle(PagePoint point, MusicPainter& painter, int handle,
                        uint8_t priority) const {
    if (handle != StartHandle && handle != EndHandle) return;
    const int ends = handle == StartHandle ? NoteRestPart::TieLeftEnds : NoteRestPart::TieRightEnds;
    painter.DrawHandle(*noteRest_, ends + noteIndex_, priority, point);
}

void TieLine::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                        StaveState&) const {
    const MusicOptions* rules = painter.GetEngravingRules();
    const Tie* tie = GetTie();
    if (!rules || !tie) return;
    constexpr int leastWidth = 24;
    const PartSelection& part = painter.GetPart();
    // Sideways offsets belong to the true ends; an end at a break stays where the system puts it.
    // The height offset shifts both ends alike.
    if (piece.HasStart()) from.x += tie->lhDx.Get(part);
    if (piece.HasEnd()) to.x += tie->rhDx.Get(part);
    from.y += tie->dy.Get(part);
    to.y += tie->dy.Get(part);
    // Offsets can push the ends past each other. This keeps the width positive for all that is
    // reckoned from it below.
    to.x = std::max(to.x, from.x + leastWidth);
    if (piece.HasStart()) AddHandle(from, painter, StartHandle, kSlurEndPriority);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle, kSlurEndPriority);
    if (tie->isSlide) {
        const LineStyle* const style =
            painter.GetMusic()->GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlide);
        return painter.DrawStyledLine(GetDrawRequest(painter), style ? &style->Pen : nullptr, from,
                                      to);
    }

    const bool isCut = !piece.IsWhole() && IsCutAtBreaks(*rules);
    const int shownWidth = to.x - from.x;
    // The width of the entire curve, from the share that is seen: a piece covering half of it and
    // 100 wide gives 200. Without a start of its own, the curve then begins 200 left of `to`.
    const int width = isCut ? shownWidth * LinePiece::kWhole / (piece.to - piece.from) : shownWidth;
    const PagePoint start{piece.HasStart() ? from.x : to.x - width, from.y};
    const PagePoint end{start.x + width, to.y};
    const int arc = GetBulge(width) + tie->GetMiddleDy(part);
    constexpr int middle = 128;
    const SlurShapePoint shape{middle, HeightFromOffset(width, above_ ? arc : -arc)};
    const int shoulder = ChooseShoulder(*rules, width, part);
    // The tie remembers the shoulder last drawn for this part, also when it came from the rules
    // and not from the tie.
    if (tie->drawnShoulder.Get(part) != shoulder) tie->drawnShoulder.Set(part, shoulder);
    PointList curve = MakeSlurCurve(start, end, {&shape, 1}, shoulder);
    // The curve is made whole and then cut, so the shape follows the full width. An uncut piece
    // gets a full arc of its own.
    if (isCut) curve = CutSlurCurve(curve, piece.from, piece.to);
    DrawSlur(painter, GetDrawRequest(painter), curve, GetThickness());
}
