/*
 * Paints the left edge of a system in three independent passes: barline, brackets and names. The
 * first two go through VisitStarts, which calls them once for each run of staves, so a system
 * split by a gap gets its barline and brackets again behind it. Names are drawn once for the
 * system and don't depend on the runs. All passes share one painter, whose current stave and bar
 * are set by GoTo and cleared again by the destructor. Vertical positions grow upwards, so a top
 * is a larger number than its bottom.
 */
#include "layout/system_start_painter.h"

#include "layout/system.h"
#include "layout/system_runs.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/instruments/stave_group.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

// Puts a sub-bracket that is drawn as a brace further left than the stave brackets, which would
// otherwise stand at the same distance.
constexpr int kSubBracketInset = 16;

// On a stave of one line the hooks would cut into the clef.
constexpr int kLeastHalfBracket = 48;

// Which end of a bracket the mouse drags.
enum BracketHandle : uint8_t { TopEnd, WholeBracket, BottomEnd };

DrawRequest RequestFor(const Bracket& bracket, BracketHandle handle) {
    DrawRequest request;
    request.item = &bracket;
    request.subPart = handle;
    return request;
}

} // namespace

SystemStartPainter::SystemStartPainter(const System& system, const LayoutSource& source,
                                       MusicPainter& painter)
    : system_(system), source_(source), painter_(painter) {
    painter_.ClearXOrigin();
    painter_.ClearYOrigin();
    // A system can be without staves, and then there is no front stave to go to.
    if (!system.GetStaves().empty()) GoTo(*system.GetStaves().front().stave);
}

SystemStartPainter::~SystemStartPainter() {
    painter_.SetStave(nullptr);
    painter_.SetBar(nullptr);
}

// What is drawn can be selected as something of the stave's first bar.
void SystemStartPainter::GoTo(const Stave& stave) {
    painter_.SetStave(&stave);
    painter_.SetBar(stave.GetBarAt(system_.GetFirstBar()));
}

// Where the staves begin, at the start of the system and behind gaps.
template <typename Visit>
void SystemStartPainter::VisitStarts(Visit visit) {
    for (const SystemRun& run : GetRuns(system_, source_))
        visit(source_.music.GetScoreBar(run.firstBar), run.firstBar, run.left);
}

void SystemStartPainter::DrawBarline() {
    const MusicOptions& rules = source_.Rules();
    // A lone stave has nothing to be joined to, so it gets the line only if the option asks for
    // it.
    if (system_.GetStaveCount() < 2 && !rules.GetInitialBarlineOnSingleStaves(source_.part)) return;
    const PenStyle* const pen =
        source_.music.GetHouseStyle().PenStyles().Find(StyleIds::PenBarline);
    if (!pen) return;
    VisitStarts([&](const BarSpacing& bar, int index, int left) {
        if (!bar.DrawsAtSystemStart(SystemStart::SystemicBarline, source_.part.part)) return;
        // Some staves are not seen there, or stand outside it.
        const auto isJoined = [&](const StaveLayout& layout) {
            const StaveType* const type =
                layout.stave->GetPartStateAtBar(source_.part, index).GetStaveType();
            // A stave without a type counts as joined, whereas ShowsBracket answers false for one.
            return !type || type->InitBarline;
        };
        const std::vector<StaveLayout>& staves = system_.GetStaves();
        const auto first = std::ranges::find_if(staves, isJoined);
        if (first == staves.end()) return;
        // Searching from both ends finds the outermost joined staves. The line runs straight from
        // one to the other, also across staves between them that are not joined themselves.
        const auto last = std::find_if(staves.rbegin(), staves.rend(), isJoined);
        // The system may have several staves and still only one that is joined at this bar, so the
        // rule for single staves is asked a second time.
        if (&*first == &*last && !rules.GetInitialBarlineOnSingleStaves(source_.part)) return;
        // The line is centred on x, so half its width is added to keep its left edge flush with
        // the staves: a pen of 10 at left 100 gives 105.
        const int x = left + pen->Width / 2;
        painter_.DrawStyledLine({.flags = 0}, pen, {x, first->Top()}, {x, last->Bottom()});
    });
}

void SystemStartPainter::DrawBrackets() {
    VisitStarts([&](const BarSpacing& bar, int index, int left) {
        if (bar.DrawsAtSystemStart(SystemStart::Bracket, source_.part.part))
            DrawBracketsAt(left, index);
    });
}

bool SystemStartPainter::ShowsBracket(const Stave& stave, int bar) const {
    const StaveType* const type = stave.GetPartStateAtBar(source_.part, bar).GetStaveType();
    return type && type->Bracket;
}

// On a title page nothing shows of the staves. One that is cut away at first needs its name.
bool SystemStartPainter::IsBlank(const Stave& stave) const {
    // A stave without lines still isn't blank if its type has an initial clef, and one without a
    // type isn't blank either.
    const auto isBlankAt = [&](int bar) {
        const StaveType* const type = stave.GetPartStateAtBar(source_.part, bar).GetStaveType();
        return type && type->StaveLines == 0 && !type->InitialClef;
    };
    if (!isBlankAt(system_.GetFirstBar())) return false;
    // The type is looked up again only behind a bar that holds a change of stave type, since it
    // can't differ elsewhere. One bar that shows something is enough to keep the name.
    for (int bar = system_.GetFirstBar() + 1; bar < system_.GetEndBar(); ++bar)
        if (stave.GetBarAt(bar - 1)->HasStaveTypeChanges() && !isBlankAt(bar)) return false;
    return true;
}

void SystemStartPainter::DrawBracketsAt(int x, int bar) {
    const MusicOptions& rules = source_.Rules();
    const InstrumentList& instruments = source_.music.GetInstruments();
    const int32_t part = source_.part.part;
    for (const auto& bracket : instruments.GetBrackets(part)) {
        const StaveLayout* first = nullptr;
        const StaveLayout* last = nullptr;
        for (const StaveLayout& layout : system_.GetStaves()) {
            // Staves that are outside the bracket or hide brackets at this bar are skipped, so the
            // span reaches from the first to the last of those that remain. The test is made for
            // each run, and a bracket can differ behind a gap.
            if (!bracket->Contains(*layout.stave) || !ShowsBracket(*layout.stave, bar)) continue;
            if (!first) first = &layout;
            last = &layout;
        }
        if (!first || !instruments.IsSeen(*bracket, part)) continue;
        // It held staves together that a part does not show.
        if (first == last && bracket->GetNumStaves() > 1 && part != kFullScore) continue;

        // Each end lies at least 48 from the y of its stave. If top, y and bottom of a single
        // stave are all 1000, the span becomes 1048 to 952; on a taller stave its own top and
        // bottom win.
        const Span span{std::max(first->Top(), first->y + kLeastHalfBracket),
                        std::min(last->Bottom(), last->y - kLeastHalfBracket)};
        switch (bracket->GetBracketType()) {
        case BracketType::Bracket:
            DrawBracket(*bracket, span, x - rules.GetStaveBracketDx(source_.part));
            break;
        case BracketType::Brace:
            DrawBrace(*bracket, span, x - rules.GetBraceDx(source_.part));
            break;
        case BracketType::SubBracket:
            // As a brace it needs the whole distance worked out here, while DrawSubBracket takes
            // the stave edge itself, because its hooks must reach that far.
            if (rules.GetSubAsBrace(source_.part))
                DrawBrace(*bracket, span,
                          x - rules.GetStaveBracketDx(source_.part) - kSubBracketInset);
            else
                DrawSubBracket(*bracket, span, x);
            break;
        }
    }
}

void SystemStartPainter::DrawBracket(const Bracket& bracket, const Span& span, int x) {
    const PenStyle* const pen =
        source_.music.GetHouseStyle().PenStyles().Find(StyleIds::PenBracketStave);
    if (!pen) return;
    painter_.DrawStyledLine(RequestFor(bracket, WholeBracket), pen, {x, span.top},
                            {x, span.bottom});
    // The tips line up with the left edge of the thick line and not with its centre.
    const int left = x - pen->Width / 2;
    const auto drawTip = [&](BracketHandle end, int symbol, int y) {
        const Symbol& tip = source_.music.GetHouseStyle().Symbols().At(symbol);
        // The symbol's own left extent is taken off, so that its ink and not its origin begins at
        // the edge: with left at 90 and an extent of -3 it is placed at 93.
        painter_.DrawSymbol(RequestFor(bracket, end), tip,
                            {left - tip.GetExtents(source_.part).left, y});
    };
    drawTip(TopEnd, MusicSymbol::BracketTop, span.top);
    drawTip(BottomEnd, MusicSymbol::BracketBottom, span.bottom);
}

void SystemStartPainter::DrawSubBracket(const Bracket& bracket, const Span& span, int x) {
    const PenStyle* const pen =
        source_.music.GetHouseStyle().PenStyles().Find(StyleIds::PenBracketStaveSub);
    const int left = x - source_.Rules().GetStaveSubBracketDx(source_.part);
    painter_.DrawStyledLine(RequestFor(bracket, WholeBracket), pen, {left, span.top},
                            {left, span.bottom});
    // The hooks lead from the vertical line back to the staves, and each carries the handle of its
    // own end, so that it can be dragged there.
    painter_.DrawStyledLine(RequestFor(bracket, TopEnd), pen, {left, span.top}, {x, span.top});
    painter_.DrawStyledLine(RequestFor(bracket, BottomEnd), pen, {left, span.bottom},
                            {x, span.bottom});
}

void SystemStartPainter::DrawBrace(const Bracket& bracket, const Span& span, int right) {
    const MusicOptions& rules = source_.Rules();
    const Symbol& symbol = source_.music.GetHouseStyle().Symbols().At(MusicSymbol::Brace);
    const SymbolExtents& extents = symbol.GetExtents(source_.part);
    const int height = span.top - span.bottom;
    // The width keeps the proportions of the symbol: extents of 100 by 1000 on a span 2000 high
    // give 200. Multiplying first keeps the precision of the whole numbers, and the lower limit of
    // 1 prevents a division by zero.
    const int natural = height * extents.Width() / std::max<int>(1, extents.Height());
    // The two limits may stand either way round.
    const auto [narrowest, widest] = std::minmax<int>(
        {rules.GetBraceMinWidth(source_.part), rules.GetBraceMaxWidth(source_.part)});
    // The clamp needs its limits in ascending order, which is why they were sorted. A natural
    // width of 200 between 50 and 150 becomes 150.
    const int width = std::clamp(natural, narrowest, widest);

    const DrawRequest request = RequestFor(bracket, WholeBracket);
    // The right edge is fixed, so a wider brace grows away from the staves.
    painter_.DrawSymbolStretched(request, symbol, {right - width, span.top, right, span.bottom});
    const int middle = right - width / 2;
    painter_.DrawHandle(bracket, TopEnd, 0, {middle, span.top});
    painter_.DrawHandle(bracket, BottomEnd, 0, {middle, span.bottom});
}

void SystemStartPainter::DrawNames() {
    if (system_.GetNameFormat() == ScoreOptions::NoNames) return;
    for (const auto& instrument : source_.music.GetInstruments().GetInstruments())
        DrawName(*instrument);
}

void SystemStartPainter::DrawName(const Instrument& instrument) {
    std::vector<const StaveLayout*> staves;
    for (const StaveLayout& layout : system_.GetStaves())
        if (instrument.IndexOfStave(*layout.stave) >= 0) staves.push_back(&layout);
    const auto isBlank = [&](const StaveLayout* layout) { return IsBlank(*layout->stave); };
    // This is also true of an empty list, so an instrument with no stave in this system ends here.
    // The code below relies on at least one stave.
    if (std::ranges::all_of(staves, isBlank)) return;

    // An ossia stands beside the stave that the name is for.
    const auto isOssia = [&](const StaveLayout* layout) {
        return IsOssia(*layout->stave, source_.part);
    };
    // Ossias are dropped only while another stave remains, so the list can't become empty here.
    if (!std::ranges::all_of(staves, isOssia)) std::erase_if(staves, isOssia);

    const auto kind = system_.GetNameFormat() == ScoreOptions::ShortNames ? Instrument::ShortName
                                                                          : Instrument::FullName;
    const PartSelection& part = source_.part;
    const StyledString& name = instrument.GetNameText(kind, part);
    const TextStyle* const style = name.GetTextStyle();
    if (!name.IsShown() || !style) return;

    // An odd number of staves has a middle one, whose y is taken. With four, the name goes halfway
    // between the second and the third: a bottom at 600 and a top at 400 give 500.
    const size_t middle = staves.size() / 2;
    int y = staves.size() % 2 == 1 ? staves[middle]->y
                                   : (staves[middle - 1]->Bottom() + staves[middle]->Top()) / 2;
    const TextExtents extents = name.Measure(part);
    // Moves the baseline so that the text is centred on y: a height of 30 and a depth of 10 lower
    // it by 10, leaving 20 on either side.
    y += instrument.GetNameDy(kind, part) + (extents.depth - extents.height) / 2;

    const int nameGap = GetNameGap(source_.music, part);
    TextDrawing drawing;
    drawing.alignment = style->GetAlignment();
    // Left alignment keeps this x. The others leave the name gap free before the staves: with the
    // system at 0, the staves at 500 and a gap of 20, right gives 480 and centre 240.
    int x = system_.GetLeftX();
    if (drawing.alignment == TextStyle::Align::Right) x = system_.GetStaveLeftX() - nameGap;
    if (drawing.alignment == TextStyle::Align::Centre)
        x = (system_.GetLeftX() + system_.GetStaveLeftX() - nameGap) / 2;
    if (name.IsEmpty()) {
        // A double click there names the player.
        constexpr int clickWidth = 128;
        drawing.alignment = TextStyle::Align::Left;
        // The alignment of the style is set aside, so that the click area ends exactly at the name
        // gap.
        x = system_.GetStaveLeftX() - nameGap - clickWidth;
    }

    DrawRequest request;
    request.item = &instrument;
    request.subPart = kind;
    // The painter may still be at the stave of the name before, so it is moved to this
    // instrument's first remaining stave before anything is drawn.
    GoTo(*staves.front()->stave);
    name.Draw(request, painter_, {x + instrument.GetNameDx(kind, part), y}, drawing);
}
