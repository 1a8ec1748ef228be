/*
 * Draws a laid-out page through a MusicPainter, and measures parts of it so that Page can space
 * its systems. Draw works from the page's edges and handles through the systems to the texts, the
 * page number and the warning of a bad turn. Measuring runs the same drawing code within an
 * InkScope that collects outlines. On both ways Describe turns a System into what SystemDrawer and
 * StaveDrawer take. As long as a painter exists, the music's text source holds the number of its
 * page. Heights count upwards from the foot of the page, and even numbers are left pages.
 */
#include "layout/page_painter.h"

#include "core/text/text.h"
#include "graphics/gui_font.h"
#include "graphics/gui_pen.h"
#include "layout/bar_questions.h"
#include "layout/layout_marks.h"
#include "layout/measured_lines.h"
#include "layout/page.h"
#include "layout/system_runs.h"
#include "layout/system_start_painter.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/page_texts.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr Colour kPale = 0xE6DEDE;
constexpr Colour kLightGrey = 0xC0C0C0;
constexpr Colour kMidGrey = 0x808080;
constexpr Colour kLightRed = 0xE07070;
constexpr Colour kBarInformation = 0x7070E0;

// In the score's symbols.
constexpr int kPageTurnWarning = 474;

// Its number, and its length in crotchets when the time signature gives another.
String DescribeBar(const Music& music, int bar) {
    String text(music.GetSystemStave().GetBarNumber(bar));
    // Lengths count in units of which kQuarterNote make a crotchet. The cast below keeps
    // fractions: one and a half times kQuarterNote gives 1.5.
    const int length = music.GetBarLength(bar);
    if (length != music.GetMeter(bar).BarLength())
        text += u" (" + String(static_cast<double>(length) / kQuarterNote, 3, true) + u")";
    return text;
}

// A set with one bit for each place: place 0 gives 1, place 3 gives 8, no place gives 0. Eight
// bits hold places up to 7; a higher one would be lost.
uint8_t PlacesOf(const StaveLayout& stave) {
    return stave.systemPlace == StaveLayout::kNoPlace ? 0 : 1 << stave.systemPlace;
}

} // namespace

// SetPageNumber gives back the number that was set before, and the destructor restores it.
// Painters for the same music that overlap in time must therefore go in the reverse order of their
// making.
PagePainter::PagePainter(const Page& page, MusicPainter& painter)
    : page_(page), source_(page.GetSource()), painter_(painter),
      formerPage_(source_.music.GetTextSource().SetPageNumber(page.GetPageNumber())) {}

PagePainter::~PagePainter() {
    // Page makes painters just to measure. Without this, their page numbers would stay behind in
    // the music.
    source_.music.GetTextSource().SetPageNumber(formerPage_);
}

// The page must have been placed: heights of staves and the room around them come from
// Page::Place, which a page made with Heights::Later has not run yet.
void PagePainter::Draw() {
    // An empty page has no systems, and the warning at the end asks for the last one.
    if (page_.GetFirstBar() == 0) return;
    if (painter_.HasFlag(PaintsPageEdges)) {
        DrawPageEdges();
        if (painter_.GetViewOptions().pageMargins) DrawMargins();
        DrawLayoutMarks(page_, LeftMargin(), RightMargin(), painter_);
    }
    DrawHandles();
    // DrawSystems takes indices, so that it can also draw some of the systems. Here it gets the
    // whole row: 0, 1, 2 for three.
    std::vector<int> all(page_.GetSystemCount());
    std::iota(all.begin(), all.end(), 0);
    DrawSystems(all);
    DrawTexts();
    DrawPageNumber();
    DrawPageTurnWarning();
    if (painter_.GetViewOptions().barInformation && painter_.HasFlag(PaintsBarInformation))
        DrawBarInformation();
}

// The last bar is included, while GetEndBar is the bar after it: an end bar of 25 gives 24. While
// the page is still being filled, that covers just the systems taken so far.
TextPage PagePainter::MakeTextPage() const {
    TextPage page;
    page.number = page_.GetPageNumber();
    if (page_.GetSystemCount() > 0) page.staveStart = page_.GetSystem(0).GetStaveLeftX();
    page.firstBar = page_.GetFirstBar();
    page.lastBar = page_.GetEndBar() - 1;
    // Numbering may start elsewhere than at 1: if it starts at 5, page 5 is the first one.
    page.isFirst = page.number == source_.options.GetFirstPageNumber(source_.part);
    return page;
}

// Titles, headers and footers.
void PagePainter::DrawTexts() {
    TextPage page = MakeTextPage();
    // The first system is left out, since its titles stand at the top of the page and come with
    // the other page texts.
    for (int i = 1; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        if (page_.HasTitlesOver(system)) page.songs.push_back(PlaceTitlesOver(system));
    }
    DrawPageTexts(source_.music, page, painter_);
}

// They stand higher where signs over the stave would touch them.
SongTitles PagePainter::PlaceTitlesOver(const System& system) {
    // The titles are measured at their usual height first. Only their shape matters for the
    // distance, so they needn't be measured again after they have moved.
    const StaveOutline& stave = system.GetRoom().top;
    SongTitles song{system.GetFirstBar(), page_.GetTitleTop(system)};
    StaveOutline titles;
    titles.Begin(song.top, song.top);
    const InkScope measuring(painter_, &titles, InkScope::Use::Measure);
    DrawSongTitles(source_.music, MakeTextPage(), song, painter_);
    const int needed = FindStaveDistance(titles, stave, system.GetLeftX(), system.GetRightX());
    // Lifts them by what is missing: if they need 500 over the middle of the stave and stand 420
    // over it, they go up by 80. With more room than needed they stay.
    song.top += std::max(needed - (song.top - system.GetStaves().front().y), 0);
    return song;
}

void PagePainter::DrawSystems(std::span<const int> indices) {
    if (page_.GetFirstBar() == 0) return;
    for (const int index : indices)
        DrawSystem(page_.GetSystem(index));
    // Separators stand between neighbours in the list, so the indices should follow each other
    // from the top.
    if (painter_.HasFlag(PaintsSystemMarks)) DrawSeparators(indices);
}

int PagePainter::LeftMargin() const {
    const MusicOptions& rules = source_.Rules();
    return page_.GetPageNumber() % 2 == 0 ? rules.GetPageLMargin(source_.part)
                                          : rules.GetRightPageLMargin(source_.part);
}

int PagePainter::RightMargin() const {
    const MusicOptions& rules = source_.Rules();
    return page_.GetPageNumber() % 2 == 0 ? rules.GetPageRMargin(source_.part)
                                          : rules.GetRightPageRMargin(source_.part);
}

// A line two units wide that stops short of the page's top and bottom by the inset: with 8 on a
// page 1000 high, it runs from 992 down to 8.
void PagePainter::DrawGuide(int x, int inset, uint32_t colour) {
    const int height = source_.Rules().GetPageH(source_.part);
    painter_.ClearYOrigin();
    painter_.FillRect({x, height - inset, x + 2, inset}, colour);
}

// The inner edge of a page, where the next one of the spread touches it, looks bound.
void PagePainter::DrawPageEdges() {
    constexpr int step = 8;
    const bool isLeftPage = page_.GetPageNumber() % 2 == 0;
    const int width = source_.Rules().GetPageW(source_.part);
    const int edge = isLeftPage ? 0 : width;
    const int inwards = isLeftPage ? -step : step;
    const Colour shades[] = {kPale, kLightGrey, kMidGrey};
    // On a left page these lines stand at -4, -12 and -20, on a right one at the width plus 4, 12
    // and 20: outside the paper, like the edges of sheets beneath. Insets of 4, 8 and 12 make each
    // shorter than the one before.
    for (int i = 0; i < 3; ++i)
        DrawGuide(edge + inwards / 2 + i * inwards, 4 * (i + 1), shades[i]);
    DrawGuide(edge, 0, kLightGrey);
    // This one is on the side of the facing page: near the right edge of a left page, near the
    // left edge of a right one.
    DrawGuide(isLeftPage ? width - 6 : 6, 0, kPale);
}

void PagePainter::DrawMargins() {
    const MusicOptions& rules = source_.Rules();
    const int right = rules.GetPageW(source_.part) - RightMargin();
    const int top = rules.GetPageH(source_.part) - rules.GetPageTMargin(source_.part);
    const int left = LeftMargin();
    const int bottom = rules.GetPageBMargin(source_.part);
    painter_.ClearYOrigin();
    const PagePoint corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    // Starting at the last corner closes the frame: the first line drawn is the left one, from the
    // bottom up.
    PagePoint from = corners[3];
    for (const PagePoint& to : corners) {
        DrawDashedLine(painter_, kLightRed, from, to);
        from = to;
    }
}

// Little squares at both ends of every stave, by which staves and systems are dragged.
void PagePainter::DrawHandles() {
    constexpr int rightOffset = 32;
    // Half a side, rounded to whole units: a scale of 1.5 gives 5.
    const int half = static_cast<int>(3 * painter_.GetScaleX() + 0.5f);
    const SystemStave& systemStave = source_.music.GetSystemStave();
    const auto add = [&](const System& system, int x, int y, uint8_t handle) {
        DrawRequest request;
        // Handles change the spacing of the system's first bar, whichever stave they stand at. The
        // request tells the left indent from the right one, but not the stave.
        request.item = &source_.music.GetScoreBar(system.GetFirstBar());
        request.flags = DrawRequest::Selectable | DrawRequest::Handle;
        request.subPart = handle;
        painter_.SetBar(systemStave.GetBarAt(system.GetFirstBar()));
        painter_.FrameItemRect(request, {x - half, y + half, x + half, y - half});
    };
    painter_.ClearYOrigin();
    painter_.SetStave(&systemStave);
    for (int i = 0; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        for (const StaveLayout& stave : system.GetStaves()) {
            add(system, system.GetStaveLeftX(), stave.y, BarSpacing::LeftIndent);
            add(system, system.GetRightX() + rightOffset, stave.y, BarSpacing::RightIndent);
        }
    }
    // The painter is used further after this, and what follows must not count as part of the
    // system stave or its last bar.
    painter_.SetStave(nullptr);
    painter_.SetBar(nullptr);
}

// Draws the system without showing it, and takes from each stave the outline of its ink. The
// system must be justified first, as Page::Measure does, since outlines depend on where notes
// stand. Page may keep the result in the source's lines and use it for another page, so nothing in
// it may depend on the system's place on this one.
std::shared_ptr<const LineRoom> PagePainter::MeasureRoom(const System& system) {
    const InkScope measuring(painter_, nullptr, InkScope::Use::Measure);
    std::vector<StaveSigns> signs(system.GetStaves().size());
    SystemDrawer::System drawn = Describe(system, signs);
    // A new system has no heights yet, so its staves get the usual gaps for now: with a gap of 300
    // they stand at -300, -600 and so on.
    int y = 0;
    for (DrawnStave& stave : drawn.staves)
        stave.y = y -= source_.options.GetDefaultStaveGap(source_.part);
    SystemDrawer shared(painter_);
    shared.Draw(drawn);
    DrawBars(system, drawn);

    auto room = std::make_shared<LineRoom>();
    // Outlines are complete only now, after the shared signs and the bars have been drawn.
    StaveOutline above = signs.front().TakeOutline();
    // A copy, because the first stave is also the upper one of the first gap or, if it is alone,
    // the bottom of the system.
    room->top = above;
    for (size_t i = 1; i < signs.size(); ++i) {
        StaveOutline stave = signs[i].TakeOutline();
        // Entry i belongs to the gap between staves i and i + 1, as Page::FindGaps reads it. A
        // single stave leaves the list empty.
        room->gaps.push_back(
            FindStaveDistance(above, stave, system.GetLeftX(), system.GetRightX()));
        above = std::move(stave);
    }
    room->bottom = std::move(above);
    return room;
}

// The outline of the top stave with its titles added, which Page takes in place of the plain one
// when it looks for the distance to the system above. Titles are placed relative to the stave, so
// its height needn't be final.
StaveOutline PagePainter::MeasureTitlesOver(const System& system) {
    StaveOutline stave = system.GetRoom().top;
    stave.MoveTo(system.GetStaves().front().y);
    // Placed before the scope below opens, so that the trial drawing stays out of this outline.
    const SongTitles song = PlaceTitlesOver(system);
    const InkScope measuring(painter_, &stave, InkScope::Use::Measure);
    DrawSongTitles(source_.music, MakeTextPage(), song, painter_);
    return stave;
}

// What stands in the upper half of the page, as an outline whose middle is the page's top edge.
// FindRoomAbove compares it with the first stave.
StaveOutline PagePainter::MeasureTitles() {
    class TitleInk : public InkListener {
    public:
        explicit TitleInk(int pageTop) { outline.Begin(pageTop, pageTop); }
        // The outline's middle is the page's height, so half of it is the middle of the page. On a
        // page 4000 high, a box that reaches down to 2000 or lower is left to MeasureFoot.
        void AddInk(const PageRect& box) override {
            constexpr int beside = 128; // a tempo mark is not read in one line with the title
            if (box.bottom <= outline.GetStaveMiddle() / 2) return; // and no footer
            outline.AddInk({box.left - beside, box.top, box.right + beside, box.bottom});
        }
        StaveOutline outline;
    };
    TitleInk titles(source_.Rules().GetPageH(source_.part));
    TextPage page = MakeTextPage();
    page.lastBar = page_.GetSystem(0).GetEndBar() - 1; // the lines below it may not be known yet
    MeasureTexts(page, titles);
    return std::move(titles.outline);
}

// The counterpart of MeasureTitles, with an outline that starts from the page's bottom edge. A box
// that crosses the middle of the page counts here and not there. The last system must be settled
// before, since the texts are told the last bar.
StaveOutline PagePainter::MeasureFoot() {
    class FootInk : public InkListener {
    public:
        explicit FootInk(int pageTop) : middle_(pageTop / 2) { outline.Begin(0, 0); }
        void AddInk(const PageRect& box) override {
            if (box.bottom <= middle_) outline.AddInk(box);
        }
        StaveOutline outline;

    private:
        // Kept separately, because the outline's own middle is 0 here.
        int middle_;
    };
    FootInk foot(source_.Rules().GetPageH(source_.part));
    MeasureTexts(MakeTextPage(), foot);
    return std::move(foot.outline);
}

void PagePainter::MeasureTexts(TextPage page, InkListener& ink) {
    const InkScope measuring(painter_, &ink, InkScope::Use::Measure);
    // The page is a copy, so the flag holds for measuring and doesn't reach DrawTexts. Its list of
    // songs is empty: titles between systems are measured by MeasureTitlesOver.
    page.leavesOutMoved = true;
    DrawPageTexts(source_.music, page, painter_);
    DrawPageNumber();
}

// The signs are those of its staves.
SystemDrawer::System PagePainter::Describe(const System& system,
                                           std::vector<StaveSigns>& signs) const {
    SystemDrawer::System drawn;
    drawn.left = system.GetStaveLeftX();
    drawn.right = system.GetRightX();
    drawn.startsSection = system.IsNewSection();
    drawn.pageNumber = page_.GetPageNumber();
    const int32_t part = source_.part.part;
    const bool countsSingleBars =
        source_.options.GetShowMultiRests(part) && source_.Rules().GetOneBarMultirests(part);
    // The last value marks a single bar that is empty in this part and not irregular, if the
    // options ask for multirests and for those of one bar. A step that is a multirest already
    // doesn't get it.
    for (const SystemStep& step : system.GetSteps())
        drawn.bars.push_back({step.firstBar, step.lastBar, step.isTacet,
                              countsSingleBars && !step.IsMultirest() &&
                                  source_.music.GetScoreBar(step.firstBar).IsEmpty(part) &&
                                  !IsIrregular(source_.music, step.firstBar)});
    // Each stave keeps a pointer to its own entry in the signs, so the list must have an entry for
    // each stave beforehand, must not grow, and must outlive what is returned.
    for (const StaveLayout& layout : system.GetStaves())
        drawn.staves.push_back(
            {layout.stave, layout.y, PlacesOf(layout), &signs[drawn.staves.size()]});
    return drawn;
}

// Unlike MeasureRoom, this also draws stave lines, the start of the system, brackets and names, so
// none of those count in the measured room.
void PagePainter::DrawSystem(const System& system) {
    std::vector<StaveSigns> signs(system.GetStaves().size());
    const SystemDrawer::System drawn = Describe(system, signs);
    const EngravingStyles styles(source_.music, source_.part);
    StaveDrawer staves(painter_, styles);
    // Lines and starts are drawn for each run by itself, before the bars, so that the notes come
    // on top of the lines.
    for (const StaveLayout& layout : system.GetStaves())
        for (const SystemRun& run : GetRuns(system, source_)) {
            const StaveDrawer::Stretch stretch{layout.stave, layout.y,     run.left,
                                               run.right,    run.firstBar, run.lastBar};
            staves.DrawLines(stretch);
            staves.DrawSystemStart(stretch);
        }
    SystemDrawer shared(painter_);
    shared.Draw(drawn);

    SystemStartPainter start(system, source_, painter_);
    start.DrawBarline();
    if (painter_.HasFlag(PaintsSystemMarks)) {
        start.DrawBrackets();
        start.DrawNames();
    }
    DrawBars(system, drawn);
}

// With what stands over and under them, so the drawer of the system's signs is still there.
void PagePainter::DrawBars(const System& system, const SystemDrawer::System& drawn) {
    const EngravingStyles styles(source_.music, source_.part);
    std::vector<StaveDrawer::Stretch> stretches;
    // Heights come from the description and not from the layout, so that MeasureRoom can use
    // provisional ones. The last bar of a stretch is included, hence the end bar less one.
    for (const DrawnStave& stave : drawn.staves)
        stretches.push_back({stave.stave, stave.y, drawn.left, drawn.right, system.GetFirstBar(),
                             system.GetEndBar() - 1, drawn.bars, drawn.staves});
    StaveDrawer(painter_, styles).DrawBars(stretches);
}

// Between the systems of large scores, so that the eye finds the next one. Names stand over a song.
void PagePainter::DrawSeparators(std::span<const int> indices) {
    const MusicOptions& rules = source_.Rules();
    const auto& staves = source_.music.GetParts().GetPartStaves(source_.part.part);
    // Counts the staves of the part, not those that a system shows, so that systems with hidden
    // staves are separated like the others. With focus on staves, those out of focus don't count.
    const auto shown = std::count_if(staves.begin(), staves.end(), [&](const Stave* stave) {
        return !rules.GetFocusOnStaves(source_.part) || stave->ShowInFocus().Get(source_.part);
    });
    if (shown < rules.GetMinStavesForBreak()) return;
    // The size is unsigned: adding to the index instead of subtracting from the size keeps an
    // empty list from wrapping round.
    for (size_t i = 0; i + 1 < indices.size(); ++i) {
        const System& next = page_.GetSystem(indices[i + 1]);
        if (page_.HasTitlesOver(next)) continue;
        DrawSeparator((page_.GetSystem(indices[i]).GetBottom() + next.GetTop()) / 2);
    }
}

void PagePainter::DrawSeparator(int y) {
    const MusicOptions& rules = source_.Rules();
    const DrawRequest request{.flags = 0};
    painter_.ClearYOrigin();
    if (rules.GetLeftBreak())
        painter_.DrawSymbolByIndex(request, MusicSymbol::SystemSeparator,
                                   {LeftMargin() + rules.GetLeftBreakDx(), y});
    if (!rules.GetRightBreak()) return;
    const Symbol& symbol = source_.music.GetHouseStyle().Symbols().At(MusicSymbol::SystemSeparator);
    // A symbol is placed by its left edge, so its width goes off as well: on a page 6000 wide,
    // with a margin of 400, no offset and a symbol of 200, it starts at 5400. Positive offsets
    // move both separators inwards.
    const int x = rules.GetPageW(source_.part) - RightMargin() - rules.GetRightBreakDx() -
                  painter_.GetSymbolWidth(symbol);
    painter_.DrawSymbol(request, symbol, {x, y});
}

// Above each bar of each system.
void PagePainter::DrawBarInformation() {
    constexpr int above = 48;
    constexpr int right = 32; // of the barline, clear of printed bar numbers
    // Times the scale this gives the size in units: 28 at a scale of 2, and from 4 upwards the
    // largest size, 56.
    constexpr float pixels = 14;
    constexpr int largest = 56;
    FontSpec spec;
    spec.faceName = u"Arial";
    // On the screen it doesn't grow with the music.
    spec.size = painter_.HasFlag(PaintsPageEdges)
                    ? std::min(static_cast<int>(pixels * painter_.GetScaleY()), largest)
                    : largest;
    // Positions below count from the page, not from a stave or bar.
    painter_.ClearXOrigin();
    painter_.ClearYOrigin();
    const GuiFont font = painter_.GetScaledFont(spec);
    for (int i = 0; i < page_.GetSystemCount(); ++i) {
        const System& system = page_.GetSystem(i);
        // A multirest is one step, so it gets one label, that of its first bar.
        for (const SystemStep& step : system.GetSteps()) {
            const BarSpacing& bar = source_.music.GetScoreBar(step.firstBar);
            const int x = bar.GetXForPosition(source_.part.part, kBarStart);
            painter_.DrawString({x + right, system.GetTop() + above},
                                DescribeBar(source_.music, step.firstBar), font, kBarInformation);
        }
    }
}

// MeasureTexts calls this too, so the number counts as ink at the head or the foot, wherever its
// style puts it.
void PagePainter::DrawPageNumber() {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    const bool isFirst = page_.GetPageNumber() == options.GetFirstPageNumber(part);
    if (!options.GetDrawPageNumbers(part)) return;
    if (isFirst && !options.GetPageNumbersOnFirstPage(part)) return;
    TextStyle* const style =
        source_.music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedPagenumber);
    if (!style) return;

    const MusicOptions& rules = source_.Rules();
    const int left = LeftMargin();
    const int right = rules.GetPageW(part) - RightMargin();
    const bool isLeftPage = page_.GetPageNumber() % 2 == 0;
    TextDrawing drawing;
    int x = left;
    // Outside and Inside depend on the side: Outside is left on page 4 and right on page 5, Inside
    // the other way round. Any alignment not named here stays at the left margin.
    switch (style->GetAlignment()) {
    case TextStyle::Align::Centre:
        drawing.alignment = TextStyle::Align::Centre;
        x = (left + right) / 2;
        break;
    case TextStyle::Align::Right:
        drawing.alignment = TextStyle::Align::Right;
        break;
    case TextStyle::Align::Outside:
        drawing.alignment = isLeftPage ? TextStyle::Align::Left : TextStyle::Align::Right;
        break;
    case TextStyle::Align::Inside:
        drawing.alignment = isLeftPage ? TextStyle::Align::Right : TextStyle::Align::Left;
        break;
    default:
        break;
    }
    // Catches Right however it was reached, directly or through Outside or Inside.
    if (drawing.alignment == TextStyle::Align::Right) x = right;
    // Level with headers.
    const int y = rules.GetPageH(part) - rules.GetPageTMargin(part) + style->GetDefaultY(part, 0);
    painter_.ClearYOrigin();
    StyledString(String(page_.GetPageNumber()), style)
        .Draw({.flags = 0}, painter_, {x, y}, drawing);
}

// Where no rest gives the time to turn the page, players are told beforehand.
void PagePainter::DrawPageTurnWarning() {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    // Usually only odd pages are turned, as the even ones have their successor beside them. The
    // option makes each page count.
    const bool turnsHere =
        options.GetAutoPageBreaksEveryPage(part) || page_.GetPageNumber() % 2 == 1;
    if (!options.GetUseAutoPageBreaks(part) || !options.GetPrintBadAutoPageBreaks(part) ||
        !turnsHere)
        return;
    const System& last = page_.GetSystem(page_.GetSystemCount() - 1);
    const BarSpacing& bar = source_.music.GetScoreBar(last.GetEndBar() - 1);
    // No warning where the last system's flags are PageEnds and nothing else, or where the bar is
    // marked as a good place to turn.
    if (last.GetBreakFlags() == PageEnds || bar.GetLayout(part.part).goodPageBreak) return;

    // Staves count from their middle line and are 128 high, so 160 below it is 96 under the bottom
    // line.
    const PagePoint place{last.GetRightX() + 32, last.GetStaves().back().y - 160};
    const HouseStyle& house = source_.music.GetHouseStyle();
    const Symbol& symbol = house.Symbols().At(kPageTurnWarning);
    painter_.ClearYOrigin();
    // A symbol without extents would leave nothing to see, so words take its place.
    if (options.GetBadAutoPageBreaksUseSymbol(part) && !symbol.GetExtents(part).IsEmpty())
        return painter_.DrawSymbol({.flags = 0}, symbol, place);
    TextStyle* const style = house.TextStyles().Find(StyleIds::TextStaffAutopagebreakWarnings);
    if (!style) return;
    const StyledString words(options.GetBadAutoPageBreaksText(part), style);
    const auto draw = [&](TextStyle::Align alignment) {
        words.Draw({.flags = 0}, painter_, place, {.alignment = alignment});
    };
    InkBox box;
    {
        // The scope must end before the words are drawn for good, or they would just be measured
        // again.
        const InkScope measuring(painter_, &box, InkScope::Use::Measure);
        draw(TextStyle::Align::Right);
    }
    // They go into the margin where something hangs from the last notes.
    StaveOutline stave = last.GetRoom().bottom;
    // The measured outline has a height of its own. It must stand where the stave does before it
    // can be compared with the words.
    stave.MoveTo(last.GetStaves().back().y);
    // Higher is greater: if the lowest ink over the words is at 900 and their top at 880, they fit
    // under the notes and end at the place. With ink down to 860 they start there instead.
    const bool isFree = stave.FindBottom(box.Get().left, box.Get().right) >= box.Get().top;
    draw(isFree ? TextStyle::Align::Right : TextStyle::Align::Left);
}
