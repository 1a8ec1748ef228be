/*
 * Draws a chord diagram on a stave and works out how far it reaches sideways. DrawOnStave hands
 * StaveSigns a callback to DrawFrame, which fixes one set of measures and passes it on to the
 * grid, the strings with their barres, the nut or fret number, and the fingerings. Heights grow
 * upwards from the bottom line of the grid, kGridAbovePoint above the item's point; widths count
 * from its middle. GetReach works out the widths without drawing, so a change to where something
 * is drawn sideways concerns it too.
 */
#include "graphics/gui_font.h"
#include "score/chords/custom_chord_name.h"
#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/own_x_origin.h"
#include "score/staves/drawn_stave_state.h"

#include <algorithm>

namespace {

// The values index the rows of the table in FindPen, so both have to keep the same order.
enum class FramePen { Grid, Circle, Cross, Nut };

// Null for a pen that the score lacks: nothing of its kind is drawn then.
const PenStyle* FindPen(const MusicPainter& painter, FramePen pen, bool isStandard) {
    const StyleId* const ids[][2] = {
        {&StyleIds::PenGuitarframe, &StyleIds::PenGuitarframeDefault},
        {&StyleIds::PenGuitarframeO, &StyleIds::PenGuitarframeDefaultO},
        {&StyleIds::PenGuitarframeX, &StyleIds::PenGuitarframeDefaultX},
        {&StyleIds::PenGuitarframeTop, &StyleIds::PenGuitarframeDefaultTop},
    };
    const Music* const music = painter.GetMusic();
    return music ? music->GetHouseStyle().PenStyles().Find(*ids[static_cast<int>(pen)][isStandard])
                 : nullptr;
}

// Half of what a text's digits are high.
int HalfDigitHeight(MusicPainter& painter, const TextStyle& style) {
    // Taken off the height of a middle line, this tells where to draw digits so that they stand
    // centred on it.
    return painter.UnscaleLength(painter.GetStyleFont(style).GetDigitHeight()) / 2;
}

} // namespace

void GuitarFrame::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    Item::DrawOnStave(x, painter, state);
    const PagePoint point{x, GetDy(painter.GetPart())};
    const bool isMoved = IsMoved(state, 0);
    const bool isAbove = point.y + kGridAbovePoint > 0; // also over a single line
    StaveSigns::Draw(state.GetSigns(), painter,
                     {isMoved ? SignKind::Fixed : SignKind::Diagrams, isAbove},
                     [=, this, &painter] { DrawFrame(painter, point); });
}

void GuitarFrame::DrawFrame(MusicPainter& painter, PagePoint point) const {
    const MusicOptions* const rules = painter.GetEngravingRules();
    if (!rules) return;
    if (!showFrame_ || strings_.empty()) return DrawChordNameOnly(painter, point);

    const OwnXOrigin origin(painter, point);
    FrameMeasures measures(*rules, GetNumStrings(), drawStandardSize_);
    const PagePoint middle{point.x, point.y + kGridAbovePoint};
    const int firstFret = GetFirstFret(measures.frets);
    // Has to follow GetFirstFret, which goes by the usual number of rows, and precede the drawing,
    // which loops over measures.frets. First fret 3 and highest fret 8 need 8 - 3 + 1 = 6 rows.
    // With a fixed lowest fret the number of rows stays, and DrawStrings leaves out fingers beyond
    // them.
    if (!fixedLowestFret_) // a wide grip shows all its fingers
        measures.frets = std::max(measures.frets, GetHighestFret() - firstFret + 1);
    DrawGrid(painter, middle, measures);
    DrawStrings(painter, middle, measures, firstFret);
    DrawFirstFret(painter, middle, measures, firstFret);
    if (showFingerings_) DrawFingerings(painter, middle, measures);
    if (showName_)
        DrawName(painter, {middle.x, middle.y + measures.GridTop() + measures.extension +
                                         measures.nameDistance});
}

// Both sides start with the wider of frame and name. A fret number can then widen only the side it
// stands on, and only where DrawFirstFret would draw no nut.
GuitarFrame::Reach GuitarFrame::GetReach(const Music& music, const PartSelection& part) const {
    const MusicOptions& rules = music.GetEngravingRules();
    const FrameMeasures measures(rules, GetNumStrings(), drawStandardSize_);
    // Half a cell beyond the outer strings, as in the box of DrawGrid: a width of 160 with cells
    // of 32 gives (160 + 32) / 2 = 96 on either side.
    const int frame = showFrame_ ? (measures.Width() + measures.cellWidth) / 2 : 0;
    const int name = showName_ ? GetShownName(&music).Measure(part).width / 2 : 0;
    Reach reach{std::max(frame, name), std::max(frame, name)};
    const int fret = GetFirstFret(measures.frets);
    if (showFrame_ && !measures.HasNutAt(fret)) {
        int& side = measures.isNumberAtLeft ? reach.left : reach.right;
        side = std::max(side, measures.Width() / 2 + measures.NumberDistance() +
                                  GetFretNumber(fret, rules).Measure(part).width);
    }
    return reach;
}

void GuitarFrame::DrawChordNameOnly(MusicPainter& painter, PagePoint point) const {
    if (showName_) DrawName(painter, {point.x, point.y + kGridAbovePoint});
}

void GuitarFrame::DrawGrid(MusicPainter& painter, PagePoint middle,
                           const FrameMeasures& measures) const {
    const PenStyle* const pen = FindPen(painter, FramePen::Grid, drawStandardSize_);
    const DrawRequest request{.item = this};
    const int left = middle.x + measures.StringX(0);
    const int right = middle.x + measures.StringX(measures.strings - 1);
    const int top = middle.y + measures.GridTop();
    // Without a pen only the lines are left out: the region and the selection frame below do not
    // depend on it.
    if (pen) {
        const int half = pen->Width / 2; // corners without notches
        for (int string = 0; string < measures.strings; ++string) {
            const int x = middle.x + measures.StringX(string);
            painter.DrawStyledLine(request, pen, {x, middle.y}, {x, top + measures.extension});
        }
        // One line more than there are rows, for bottom and top: 4 rows take 5 lines.
        for (int row = 0; row <= measures.frets; ++row) {
            const int y = middle.y + row * measures.cellHeight;
            painter.DrawStyledLine(request, pen, {left - half, y}, {right + half, y});
        }
    }
    // Takes in the room for signs above the grid and half a cell on the other three sides, with no
    // allowance for the name or the fret number.
    const PageRect box{left - measures.cellWidth / 2,
                       top + measures.extension + measures.SignHeight(),
                       right + measures.cellWidth / 2, middle.y - measures.cellHeight / 2};
    painter.AddRegion(request, box);
    if (painter.IsSelected(this))
        painter.FrameItemRect(
            {.item = this, .flags = DrawRequest::Selectable | DrawRequest::Handle}, box);
}

void GuitarFrame::DrawStrings(MusicPainter& painter, PagePoint middle,
                              const FrameMeasures& measures, int firstFret) const {
    const DrawRequest request{.item = this};
    // Fingerings above the grid take the place of the signs there: a string whose character is not
    // - gets neither circle nor cross.
    const bool hasFingeringsForSigns =
        showFingerings_ && measures.areFingeringsAbove && fingeringStyle_;
    for (int string = 0; string < GetNumStrings(); ++string) {
        const int x = middle.x + measures.StringX(string);
        const int fret = GetStringFret(string);
        if (fret > 0) {
            // Row 1 is the first fret shown: with first fret 5, fret 7 lies in row 3. A fret
            // outside the rows gets no circle.
            const int row = fret - firstFret + 1;
            if (row >= 1 && row <= measures.frets)
                painter.FillCircle(request, {x, middle.y + measures.RowMiddle(row)},
                                   std::min(measures.circleRadius, measures.cellHeight / 2));
            continue;
        }
        if (hasFingeringsForSigns && fingerings_.At(string) != u'-') continue;
        const int y = middle.y + measures.RowMiddle(0);
        if (fret == 0) {
            const PenStyle* const pen = FindPen(painter, FramePen::Circle, drawStandardSize_);
            if (pen) painter.DrawCircle(request, pen, {x, y}, measures.circleRadius - 1);
            continue;
        }
        const PenStyle* const pen = FindPen(painter, FramePen::Cross, drawStandardSize_);
        const int half = measures.crossSize * 4 / 5;
        if (!pen) continue;
        painter.DrawStyledLine(request, pen, {x - half, y - half}, {x + half, y + half});
        painter.DrawStyledLine(request, pen, {x - half, y + half}, {x + half, y - half});
    }

    // A barre reaches as far as no string in between sounds lower.
    for (int first = 0; first < GetNumStrings(); ++first) {
        if (GetFretState(first) != FrameString::UnderBarre) continue;
        const int fret = GetStringFret(first);
        int last = first;
        // Looks for the furthest string under the same barre. A string that is not played does not
        // end the search, but one that sounds lower does, as a finger across it would raise it.
        // With frets 1 3 3 2 1 1 and strings 0, 4 and 5 under the barre, first 0 gives last 5.
        int next = first + 1;
        for (; next < GetNumStrings(); ++next) {
            if (strings_[next].IsPlayed() && GetStringFret(next) < fret) break;
            if (GetFretState(next) == FrameString::UnderBarre && GetStringFret(next) == fret)
                last = next;
        }
        // Only the first string of a barre draws it.
        bool isFirst = true;
        // Looks back by the same rule. In that example string 4 passes strings 3 to 1, which sound
        // higher, and meets string 0, so the arch is not drawn a second time.
        for (int before = first - 1; before >= 0 && isFirst; --before) {
            if (strings_[before].IsPlayed() && GetStringFret(before) < fret) break;
            isFirst =
                GetFretState(before) != FrameString::UnderBarre || GetStringFret(before) != fret;
        }
        const int row = fret - firstFret + 1;
        if (isFirst && last > first && row >= 1 && row <= measures.frets)
            DrawBarre(painter, middle, measures, first, last, row);
    }
}

// A flat arch from string to string. Above the grid it stays clear of the signs there.
void GuitarFrame::DrawBarre(MusicPainter& painter, PagePoint middle, const FrameMeasures& measures,
                            int firstString, int lastString, int row) const {
    const int left = middle.x + measures.StringX(firstString);
    const int right = middle.x + measures.StringX(lastString);
    const int base = middle.y + measures.RowTop(row) +
                     (row == 1 ? measures.extension + measures.SignHeight() : 0);
    // With cells 32 high the arch is 28 high and 8 thick in the middle: control points at 37 and
    // 26 give curves about 28 and 20 high. The thickness is at least 2, so tiny cells still show
    // an arch.
    const int apex = measures.cellHeight * 7 / 8;
    const int thickness = 2 * std::max(measures.cellHeight / 8, 1);
    // The middle of such a curve is three quarters as high as its control points.
    const int outer = apex * 4 / 3;
    const int inner = (apex - thickness) * 4 / 3;
    const int quarter = (right - left) / 4;
    // Two cubic curves form one closed outline, out along the upper edge and back along the lower
    // one, so the arch tapers to a point at both ends.
    painter.FillBezier({.item = this}, {{left, base},
                                        {left + quarter, base + outer},
                                        {right - quarter, base + outer},
                                        {right, base},
                                        {right - quarter, base + inner},
                                        {left + quarter, base + inner},
                                        {left, base}});
    painter.AddInk({.item = this}, {left, base + apex, right, base});
}

// The nut, or the number of the fret that the grid begins with.
void GuitarFrame::DrawFirstFret(MusicPainter& painter, PagePoint middle,
                                const FrameMeasures& measures, int fret) const {
    const DrawRequest request{.item = this};
    const int left = middle.x + measures.StringX(0);
    const int right = middle.x + measures.StringX(measures.strings - 1);
    if (measures.HasNutAt(fret)) {
        const PenStyle* const pen = FindPen(painter, FramePen::Nut, drawStandardSize_);
        const PenStyle* const grid = FindPen(painter, FramePen::Grid, drawStandardSize_);
        if (!pen) return;
        const int gridWidth = grid ? grid->Width : 0;
        // A nut thicker than the grid lines grows upwards only: with a nut of 24 and a grid of 8
        // the shift is 8, and the lower edge at 8 - 12 = -4 meets that of the top line.
        const int y = middle.y + measures.GridTop() + std::max(pen->Width - gridWidth, 0) / 2;
        painter.DrawStyledLine(request, pen, {left - gridWidth / 2, y}, {right + gridWidth / 2, y});
        return;
    }
    const TextStyle* const style = fretNumber_.GetTextStyle();
    if (!style) return;
    const int y = middle.y + measures.RowMiddle(1) - HalfDigitHeight(painter, *style);
    const int gap = measures.NumberDistance();
    // The alignment makes the number grow away from the grid, so that a longer one does not run
    // into it.
    const bool isLeft = measures.isNumberAtLeft;
    GetFretNumber(fret, *painter.GetEngravingRules())
        .Draw(request, painter, {isLeft ? left - gap : right + gap, y},
              {.alignment = isLeft ? TextStyle::Align::Right : TextStyle::Align::Left});
}

StyledString GuitarFrame::GetFretNumber(int fret, const MusicOptions& rules) const {
    StyledString number(fretNumber_);
    number.SetText(String(fret) + rules.GetFretnumStr());
    return number;
}

void GuitarFrame::DrawFingerings(MusicPainter& painter, PagePoint middle,
                                 const FrameMeasures& measures) const {
    if (!fingeringStyle_) return;
    const int y =
        middle.y + measures.FingeringMiddle() - HalfDigitHeight(painter, *fingeringStyle_.Get());
    for (int string = 0; string < GetNumStrings(); ++string) {
        if (fingerings_.At(string) == u'-') continue;
        const StyledString character(fingerings_.Mid(string, 1), fingeringStyle_);
        character.Draw({.item = this}, painter, {middle.x + measures.StringX(string), y},
                       {.alignment = TextStyle::Align::Centre});
    }
}

// Scores can write types of chord in ways of their own.
StyledString GuitarFrame::GetShownName(const Music* music) const {
    const String* const suffix =
        music ? FindCustomChordName(music->GetExtras().chordNames, chord_.GetQuality()) : nullptr;
    // A custom name, or a chord that is not valid, keeps its stored text. Otherwise the text is
    // made anew from chord_, and the copy of chordName_ supplies the style. Without a score there
    // is no suffix to look up, and the chord's own text serves.
    if (customChordName_ || !chord_.IsValid()) return chordName_;
    StyledString name(chordName_);
    name.SetText(suffix ? chord_.GetTextWithSuffix(*suffix) : chord_.GetText());
    return name;
}

void GuitarFrame::DrawName(MusicPainter& painter, PagePoint point) const {
    GetShownName(painter.GetMusic())
        .Draw({.item = this}, painter, point, {.alignment = TextStyle::Align::Centre});
}
