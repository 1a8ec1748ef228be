/*
 * Draws a rest of several bars: a sign between two x positions and a text centred above it.
 * BarRest::DrawMultirest checks that there is something to draw with, then has a MultirestPainter
 * draw the sign in the style of the rules and the number or tacet text over it. The painter's
 * music supplies both rules and house style, and one request ties all that is drawn to the bar
 * rest.
 */
#include "score/bars/bar_rest.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_state.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

// Three bars take symbol 379 and seven take 383, just before the symbols of the H bar.
constexpr int kChurchRests = 376; // + number of bars, up to 7
constexpr int kMostChurchRests = 7;
enum HBarSymbol { HBarEnd = 384, HBarMiddle = 385 };

// The rules' "MultiRestStyle".
enum MultirestStyle { HBar, ChurchRestsUpToSeven, NumberAlone, ShortHBar };

constexpr int kEndWidth = 6;
constexpr int kEndHeight = 32; // above and below the middle line
constexpr int kBarHeight = 11;
constexpr int kShortHalfWidth = 35;

class MultirestPainter {
public:
    MultirestPainter(const BarRest& rest, MusicPainter& painter)
        : painter_(painter), rules_(painter.GetMusic()->GetEngravingRules()),
          house_(painter.GetMusic()->GetHouseStyle()), request_{.item = &rest} {}

    void DrawRest(int left, int right, int bars);
    void DrawText(int x, int bars, bool isTacet, const StaveType* type);

private:
    void DrawHBar(int left, int right);

    MusicPainter& painter_;
    const MusicOptions& rules_;
    const HouseStyle& house_;
    DrawRequest request_;
};

void MultirestPainter::DrawRest(int left, int right, int bars) {
    const int middle = (left + right) / 2;
    const int style = rules_.GetMultiRestStyle(painter_.GetPart());
    // Eight bars or more have no church rest of their own and fall back to the H bar. NumberAlone
    // matches no branch here, so only the text of DrawText appears.
    if (style == HBar || (style == ChurchRestsUpToSeven && bars > kMostChurchRests)) {
        const int gap = rules_.GetMultiRestGap();
        DrawHBar(left + gap, right - gap);
    } else if (style == ChurchRestsUpToSeven) {
        const Symbol& symbol = house_.Symbols().At(kChurchRests + bars);
        painter_.DrawSymbol(request_, symbol, {middle - painter_.GetSymbolWidth(symbol) / 2, 0});
    } else if (style == ShortHBar) {
        // The length is fixed whatever the room: between 100 and 300 the bar goes from 165 to 235,
        // without the gap of the rules.
        DrawHBar(middle - kShortHalfWidth, middle + kShortHalfWidth);
    }
}

void MultirestPainter::DrawHBar(int left, int right) {
    // The region is the same for both ways of drawing, and covers the height of the ends.
    painter_.AddRegion(request_, {left, kEndHeight, right, -kEndHeight});
    if (rules_.GetDrawHBarWithSymbol()) {
        const Symbol& end = house_.Symbols().At(HBarEnd);
        const int width = painter_.GetSymbolWidth(end);
        painter_.DrawSymbol(request_, end, {left, 0});
        painter_.DrawSymbol(request_, end, {right - width, 0});
        // The middle runs from the centre of one end to the centre of the other, so that no gap
        // opens between the symbols.
        painter_.DrawSymbolStretched(
            request_, house_.Symbols().At(HBarMiddle),
            {left + width / 2, kBarHeight, right - width / 2, -kBarHeight});
        return;
    }
    const Colour colour = painter_.DrawColour(request_);
    painter_.FillRect({left, kEndHeight, left + kEndWidth, -kEndHeight}, colour);
    // It overlaps half of each end, as the symbols do.
    painter_.FillRect({left + kEndWidth / 2, kBarHeight, right - kEndWidth / 2, -kBarHeight},
                      colour);
    painter_.FillRect({right - kEndWidth, kEndHeight, right, -kEndHeight}, colour);
}

void MultirestPainter::DrawText(int x, int bars, bool isTacet, const StaveType* type) {
    const PartSelection& part = painter_.GetPart();
    const StyledString text(isTacet ? rules_.GetTacetMultiRestText(part) : String(bars),
                            house_.TextStyles().Find(isTacet
                                                         ? StyleIds::TextStaffMultirestsTacet
                                                         : StyleIds::TextSystemMultirestnumbers));
    constexpr int tacetGap = 16;
    // The text clears the stave or the ends of the H bar, whichever is higher. Without a type, or
    // with a single line of height 0, the ends decide.
    const int edge = std::max(type ? type->Height() / 2 : 0, kEndHeight);
    // The gap of a number grows with its size, while that of a tacet text is fixed.
    const int gap = isTacet ? tacetGap : text.Measure(part).height / 2;
    text.Draw(request_, painter_, {x, edge + gap}, {.alignment = TextStyle::Align::Centre});
}

} // namespace

void BarRest::DrawMultirest(const Multirest& rest, MusicPainter& painter,
                            const StaveType* type) const {
    // This has to come first, as the constructor of MultirestPainter dereferences the music. A
    // missing type is allowed and counts as height 0.
    if (!painter.GetMusic() || (type && !type->BarRests)) return;
    painter.ClearXOrigin();
    MultirestPainter drawing(*this, painter);
    drawing.DrawRest(rest.left, rest.right, rest.bars);
    drawing.DrawText((rest.left + rest.right) / 2, rest.bars, rest.isTacet, type);
}
