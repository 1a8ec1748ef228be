/*
 * Draws what stands at the left of a system: the barline that joins its staves, and the brackets,
 * braces and sub-brackets before it. Both entry points first call FindReach, which finds the
 * vertical extent of the drawn staves that pass a test and counts them; the count decides whether
 * anything is drawn. For each bracket that qualifies, a short-lived BracketPainter picks the shape
 * by type and moves it left of x by the distance in the engraving rules. Heights grow upwards, so
 * top is greater than bottom.
 */
#include "score/instruments/bracket_painting.h"

#include "score/bars/system_stave_state.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <algorithm>

namespace {

// Tell the parts of a bracket apart: the drawing itself goes under LineHandle, the two ends under
// the others.
enum Handle { TopHandle, LineHandle, BottomHandle };

constexpr int kBraceSymbol = 20; // these are positions in the score's symbols
constexpr int kTopTip = 22;
constexpr int kBottomTip = 23;

// From the top line of the first stave to the bottom line of the last one; both 0: nothing.
struct Reach {
    int top = 0;
    int bottom = 0;
    int staves = 0;
};

// Relies on GetStaves going from the top of the system down. Staves without a type are passed
// over.
template <typename Test>
Reach FindReach(const SystemStaveState& state, Test isWanted) {
    Reach reach;
    for (const DrawnStave& drawn : state.GetStaves()) {
        const StaveType* const type = state.GetStaveTypeOf(drawn);
        if (!type || !isWanted(drawn, *type)) continue;
        // BarlineDy lengthens the reach at both ends: a height of 128 with a BarlineDy of 16 gives
        // 80 above and 80 below the middle.
        const int half = type->Height() / 2 + type->BarlineDy;
        // Only the first wanted stave sets the top, while each one overwrites the bottom, so the
        // last one's remains. Unwanted staves in between are spanned.
        if (reach.staves++ == 0) reach.top = drawn.y + half;
        reach.bottom = drawn.y - half;
    }
    return reach;
}

class BracketPainter {
public:
    // Keeps references to the bracket and the painter, so it must not outlive either.
    BracketPainter(const Bracket& bracket, const Reach& reach, MusicPainter& painter)
        : bracket_(bracket), reach_(reach), painter_(painter), rules_(*painter.GetEngravingRules()),
          house_(painter.GetMusic()->GetHouseStyle()) {
        request_.item = &bracket;
        request_.subPart = LineHandle;
    }

    void Draw(int x) {
        const PartSelection& part = painter_.GetPart();
        switch (bracket_.GetBracketType()) {
        case BracketType::Bracket:
            return DrawBracket(x - rules_.GetStaveBracketDx(part));
        case BracketType::Brace:
            return DrawBrace(x - rules_.GetBraceDx(part));
        case BracketType::SubBracket:
            constexpr int clearance = 16; // from the bracket
            // A sub-bracket drawn as a brace goes outside the main bracket, so it starts from that
            // one's distance and not from a brace's.
            if (rules_.GetSubAsBrace(part))
                return DrawBrace(x - rules_.GetStaveBracketDx(part) - clearance);
            return DrawSubBracket(x - rules_.GetStaveSubBracketDx(part), x);
        }
    }

private:
    void DrawHandles(int x) {
        painter_.DrawHandle(bracket_, TopHandle, 0, {x, reach_.top});
        painter_.DrawHandle(bracket_, BottomHandle, 0, {x, reach_.bottom});
    }

    void DrawBracket(int x) {
        const PenStyle* const pen = house_.PenStyles().Find(StyleIds::PenBracketStave);
        painter_.DrawStyledLine(request_, pen, {x, reach_.top}, {x, reach_.bottom});
        // Tips start at the left edge of the line and not at its middle; without a pen the width
        // counts as 0.
        const int left = x - (pen ? pen->Width / 2 : 0);
        DrawTip(kTopTip, {left, reach_.top});
        DrawTip(kBottomTip, {left, reach_.bottom});
        DrawHandles(x);
    }

    void DrawTip(int number, PagePoint point) {
        const Symbol& tip = house_.Symbols().At(number);
        // Cancels the symbol's own offset, so that its left edge falls on the point: a left extent
        // of -4 moves it 4 to the right.
        point.x -= tip.GetExtents(painter_.GetPart()).left;
        painter_.DrawSymbol(request_, tip, point);
    }

    void DrawBrace(int right) {
        const PartSelection& part = painter_.GetPart();
        const Symbol& symbol = house_.Symbols().At(kBraceSymbol);
        const auto extents = symbol.GetExtents(part);
        const int height = reach_.top - reach_.bottom;
        // At least 1, as an empty symbol would otherwise mean a division by zero.
        const int symbolHeight = std::max<int>(extents.top - extents.bottom, 1);
        // Keeps the symbol's proportions: one 40 wide and 400 high gets a width of 100 for a reach
        // of 1000. Limits of 30 and 80 then cut that to 80, and the brace is squeezed.
        const int width = height * (extents.right - extents.left) / symbolHeight;
        // Sorted, because std::clamp requires the lower limit first and the two rules may be set
        // the other way round.
        const auto [narrowest, widest] =
            std::minmax<int>({rules_.GetBraceMinWidth(part), rules_.GetBraceMaxWidth(part)});
        const int left = right - std::clamp(width, narrowest, widest);
        painter_.DrawSymbolStretched(request_, symbol, {left, reach_.top, right, reach_.bottom});
        DrawHandles(left);
    }

    // x is the upright line, and right is where the stave lines begin; the two short lines at the
    // ends join them.
    void DrawSubBracket(int x, int right) {
        const PenStyle* const pen = house_.PenStyles().Find(StyleIds::PenBracketStaveSub);
        painter_.DrawStyledLine(request_, pen, {x, reach_.top}, {x, reach_.bottom});
        for (const int y : {reach_.top, reach_.bottom})
            painter_.DrawStyledLine(request_, pen, {x, y}, {right, y});
        DrawHandles(x);
    }

    const Bracket& bracket_;
    Reach reach_;
    MusicPainter& painter_;
    const MusicOptions& rules_;
    const HouseStyle& house_;
    DrawRequest request_;
};

} // namespace

void DrawSystemicBarline(int x, MusicPainter& painter, const SystemStaveState& state) {
    const Reach reach =
        FindReach(state, [](const DrawnStave&, const StaveType& type) { return type.InitBarline; });
    const MusicOptions& rules = *painter.GetEngravingRules();
    if (reach.staves == 0) return;
    // A single stave gets the line only where the rules ask for it.
    if (reach.staves == 1 && !rules.GetInitialBarlineOnSingleStaves(painter.GetPart())) return;
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenBarline);
    // Moved by half the pen's width, so that the line's left edge and not its middle falls on x.
    const int middle = x + (pen ? pen->Width / 2 : 0);
    painter.DrawStyledLine({.flags = 0}, pen, {middle, reach.top}, {middle, reach.bottom});
}

void DrawBrackets(int x, MusicPainter& painter, const SystemStaveState& state) {
    for (const auto& bracket : painter.GetMusic()->GetInstruments().GetBrackets()) {
        // Measured anew for each bracket from the staves drawn in this system, so a bracket
        // shrinks when some of its instruments aren't shown.
        const Reach reach = FindReach(state, [&](const DrawnStave& drawn, const StaveType& type) {
            return type.Bracket && bracket->Contains(*drawn.stave);
        });
        const bool isBrace = bracket->GetBracketType() == BracketType::Brace;
        // A brace needs at least two drawn staves, other brackets only one.
        if (reach.staves > (isBrace ? 1 : 0)) BracketPainter(*bracket, reach, painter).Draw(x);
    }
}
