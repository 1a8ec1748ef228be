/*
 * Paints marks over a page that show how it was laid out: dashed red lines between staves that are
 * not neighbours in the part, dashed grey lines for the systems' heights outside both margins, and
 * grey symbols at the ends of steps. DrawLayoutMarks asks the options first, clears the painter's
 * Y origin and then runs the three passes of a LayoutMarksPainter. Colours are forced on the
 * painter for each drawing and cleared after it, so that later painting does not take them over.
 */
#include "layout/layout_marks.h"

#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

constexpr Colour kLightGrey = 0xC0C0C0;
constexpr Colour kMidGrey = 0x808080;
constexpr Colour kLightRed = 0xE07070;
constexpr int kDash = 16;        // and the gap behind it
constexpr int kSmallestDash = 3; // pixels

// In the score's symbols.
enum BreakSymbol {
    // A break of value 2 gives 465, the same symbol as EndOfSystem, and one of value 4 gives 467,
    // as EndOfPage. Changing the values of BarBreak changes which symbols are drawn.
    OwnBreaks = 463, // + the bar's break
    EndOfSystem = 465,
    EndOfPage = 467,
    GoodPageBreak = 470,
    BadPageBreak = 471,
    SectionEnd = 472,
    SplitMultirest = 473,
    AutoSystemBreak = 475,
    SuppressedBreak = 476,
};

int GetBreakSymbol(const BarSpacing& bar, int32_t part, const MusicOptions& rules) {
    // The bar's own break in this part comes first. An own break of Unmarked yields no symbol at
    // all, even if the break kind below would have one.
    const BarBreak own = bar.GetOwnBreak(part);
    if (own != BarBreak::None)
        return own == BarBreak::Unmarked ? 0 : OwnBreaks + static_cast<int>(own);
    switch (bar.GetBreakKind(part, rules)) {
    case BreakKind::AutoSystem:
        return AutoSystemBreak;
    case BreakKind::AutoPage:
        return bar.GetLayout(part).goodPageBreak ? GoodPageBreak : BadPageBreak;
    case BreakKind::ScoreSystem:
        return EndOfSystem;
    case BreakKind::ScorePage:
        return EndOfPage;
    default:
        return 0;
    }
}

class LayoutMarksPainter {
public:
    LayoutMarksPainter(const Page& page, MusicPainter& painter)
        : page_(page), source_(page.GetSource()), painter_(painter) {}

    void DrawHiddenStaves();
    void DrawHeights(int x);
    void DrawBreaks();

private:
    void DrawBreaksOf(const BarSpacing& bar, int y);

    // The page, its source and the painter are only referred to, so they must outlive this object.
    const Page& page_;
    const LayoutSource& source_;
    MusicPainter& painter_;
};

void LayoutMarksPainter::DrawHiddenStaves() {
    const auto& inPart = source_.music.GetParts().GetPartStaves(source_.part.part);
    // The place of a stave among all the part's staves, whether or not the system shows it.
    const auto placeOf = [&](const StaveLayout& layout) {
        return std::find(inPart.begin(), inPart.end(), layout.stave) - inPart.begin();
    };
    for (int i = 0; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        const auto& staves = system.GetStaves();
        for (size_t below = 1; below < staves.size(); ++below) {
            // Neighbours in the system should be neighbours in the part too. With places 0, 1 and
            // 3 a line is drawn between the last two. Staves left out above the first or below the
            // last one get no line.
            if (placeOf(staves[below]) == placeOf(staves[below - 1]) + 1) continue;
            const int y = (staves[below - 1].Bottom() + staves[below].Top()) / 2;
            DrawDashedLine(painter_, kLightRed, {system.GetStaveLeftX(), y},
                           {system.GetRightX(), y});
        }
    }
}

// Beside the page's margin: ticks where systems begin and end, and a line from one to the next.
void LayoutMarksPainter::DrawHeights(int x) {
    constexpr int tick = 32;
    for (int i = 0; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        for (const int y : {system.GetTop(), system.GetBottom()})
            DrawDashedLine(painter_, kLightGrey, {x - tick, y}, {x + tick, y});
        // The first system has none above it to be joined with.
        if (i > 0)
            DrawDashedLine(painter_, kLightGrey, {x, page_.GetSystem(i - 1).GetBottom()},
                           {x, system.GetTop()});
    }
}

void LayoutMarksPainter::DrawBreaks() {
    constexpr int aboveStave = 112;
    for (int i = 0; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        // Only the last bar of a step is asked, so breaks within a multirest get no symbols.
        for (const SystemStep& step : system.GetSteps())
            DrawBreaksOf(source_.music.GetScoreBar(step.lastBar), system.GetTop() + aboveStave);
    }
}

void LayoutMarksPainter::DrawBreaksOf(const BarSpacing& bar, int y) {
    constexpr int distance = 16;
    const int32_t part = source_.part.part;
    const int symbols[] = {GetBreakSymbol(bar, part, source_.Rules()),
                           bar.SuppressesAutoLayout(part) ? SuppressedBreak : 0,
                           bar.IsSectionEnd(part) ? SectionEnd : 0,
                           bar.EndsMultirest(part) ? SplitMultirest : 0};
    // Symbols are set from the bar's end leftwards, and those with number 0 take no room. From x =
    // 1000, widths of 40 and 30 put the first at 944 and the second at 898.
    int x = bar.GetSpacings(part).BarEnd().GetX();
    painter_.ForceColour(kMidGrey);
    for (const int number : symbols) {
        if (number == 0) continue;
        const Symbol& symbol = source_.music.GetHouseStyle().Symbols().At(number);
        x -= painter_.GetSymbolWidth(symbol) + distance;
        painter_.DrawSymbol({.flags = 0}, symbol, {x, y});
    }
    painter_.ClearForcedColour();
}

} // namespace

void DrawDashedLine(MusicPainter& painter, Colour colour, PagePoint from, PagePoint to) {
    static const PenStyle pen(StyleId(), u"Layout marks", 2);
    painter.ForceColour(colour);
    // The scale turns pixels into the page's units, so dashes stay visible when the page is small
    // on the screen: at a scale of 10 they are 30 long, at a scale of 2 the usual 16.
    const int dash = std::max(kDash, static_cast<int>(kSmallestDash * painter.GetScaleX()));
    painter.DrawStyledLine({.flags = 0}, &pen, from, to, {dash, dash});
    painter.ClearForcedColour();
}

bool ShowsLayoutMarks(const MusicOptions& rules, const PartSelection& part) {
    // Focus on staves has a switch of its own; the usual one has no effect meanwhile.
    return rules.GetFocusOnStaves(part) ? rules.GetShowBreaksFocusMode(part)
                                        : rules.GetShowBreaks(part);
}

void DrawLayoutMarks(const Page& page, int leftMargin, int rightMargin, MusicPainter& painter) {
    constexpr int outside = 96;
    const LayoutSource& source = page.GetSource();
    const MusicOptions& rules = source.Rules();
    if (!ShowsLayoutMarks(rules, source.part)) return;
    painter.ClearYOrigin();
    LayoutMarksPainter marks(page, painter);
    marks.DrawHiddenStaves();
    marks.DrawHeights(leftMargin - outside);
    // The right margin is measured back from the page's width: a width of 2000 and a margin of 150
    // put the line at 1946.
    marks.DrawHeights(rules.GetPageW(source.part) - rightMargin + outside);
    marks.DrawBreaks();
}
