/*
 * Answers where things are on one part's pages from the laid-out pages and the spacing of the
 * music. FindBar leads from a bar to its page and system, and the rectangles are then built from
 * that system's staves and the x of its bars. Systems and bars are measured from their own page,
 * so the page's x is added to reach the common row; y needs no such step, as the pages share the
 * lower edge 0.
 */
#include "view/geometry/score_view_geometry.h"

#include "document/page_layouts.h"
#include "document/score.h"
#include "document/score_context.h"
#include "layout/page.h"
#include "layout/place_finder.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"

ScoreViewGeometry::ScoreViewGeometry(ScoreContext& context, const PartSelection& part)
    : context_(context), music_(context.GetMusic()), pages_(context.GetScore().GetPages()),
      part_(part) {}

// --- Pages ---

ScoreRect ScoreViewGeometry::GetPageRect(int page) const {
    const MusicOptions& rules = music_.GetEngravingRules();
    const int32_t left = pages_.GetPageX(part_, page);
    return {left, rules.GetPageH(part_), left + rules.GetPageW(part_), 0};
}

ScoreRect ScoreViewGeometry::GetPageMarginRect(int page) const {
    const MusicOptions& rules = music_.GetEngravingRules();
    const bool isLeft = IsLeftHandPage(page);
    ScoreRect area = GetPageRect(page);
    area.left += isLeft ? rules.GetPageLMargin(part_) : rules.GetRightPageLMargin(part_);
    area.right -= isLeft ? rules.GetPageRMargin(part_) : rules.GetRightPageRMargin(part_);
    area.top -= rules.GetPageTMargin(part_);
    area.bottom += rules.GetPageBMargin(part_);
    return area;
}

int ScoreViewGeometry::GetPageCount() const {
    return pages_.GetPageCount(part_);
}

int ScoreViewGeometry::LimitPage(int page) const {
    // A negative answer becomes page 0, so the result is never below it.
    return std::max(pages_.FindLaidOutPage(part_, page), 0);
}

bool ScoreViewGeometry::IsLeftHandPage(int page) const {
    // Even page numbers are on the left: when the first number is 1, page 0 is a right-hand page
    // and page 1, numbered 2, a left-hand one.
    return (page + context_.GetScore().GetScoreOptions().GetFirstPageNumber(part_)) % 2 == 0;
}

int ScoreViewGeometry::GetPageAtX(int32_t x) const {
    int dx = 0;
    return x < 0 ? 0 : LimitPage(std::max(pages_.GetPageAtX(part_, x, dx), 0));
}

int ScoreViewGeometry::GetPageIndexOfBar(int bar) const {
    return pages_.GetPageIndexForBar(part_, LimitBar(bar));
}

// --- Bars and systems ---

int ScoreViewGeometry::LimitBar(int bar) const {
    // The last bar's number equals the bar count. Only the upper end is limited; bar 0 and below
    // pass unchanged.
    return std::min(bar, music_.GetNumBars());
}

int32_t ScoreViewGeometry::BarX(int bar) const {
    // Counted from the left edge of the bar's page, not along the row.
    return music_.GetScoreBar(bar).GetLayout(part_.part).x;
}

ScoreViewGeometry::Found ScoreViewGeometry::FindBar(int bar) const {
    Found found;
    found.page = pages_.GetPageForBar(part_, bar);
    if (!found.page) return found;
    found.system = found.page->FindSystemOfBar(bar);
    // A system that shows no staves counts as none.
    if (found.system && found.system->GetStaveCount() == 0) found.system = nullptr;
    found.pageIndex = pages_.GetPageIndexForBar(part_, bar);
    found.pageX = pages_.GetPageX(part_, found.pageIndex);
    return found;
}

BarLocation ScoreViewGeometry::LocateBar(int bar) const {
    const Found found = FindBar(LimitBar(bar));
    if (!found) return {};
    // The bar is counted within its system: bar 12 in a system that begins with bar 9 gives 3.
    return {found.pageIndex, found.page->IndexOfSystem(*found.system),
            LimitBar(bar) - found.system->GetFirstBar()};
}

BarLocation ScoreViewGeometry::LocatePoint(int32_t x, int32_t y) const {
    const int index = GetPageAtX(x);
    const Page* const page = pages_.GetPage(part_, index);
    if (!page) return {};
    const PlaceFinder finder(*page);
    const System* const system = finder.FindSystemAt(y);
    if (!system || system->GetStaveCount() == 0) return {};
    // The finder works on this one page, so the page's x is taken off first.
    const int bar = finder.BarAtX(*system, x - pages_.GetPageX(part_, index));
    return {index, finder.FindStaveAt(*system, y).index, bar - system->GetFirstBar()};
}

ScoreRect ScoreViewGeometry::GetSystemRect(int bar) const {
    const Found found = FindBar(LimitBar(bar));
    if (!found) return {};
    const System& system = *found.system;
    return {found.pageX + system.GetStaveLeftX(), system.GetTop(), found.pageX + system.GetRightX(),
            system.GetBottom()};
}

ScoreGeometry::BarSpan ScoreViewGeometry::GetSystemBars(int bar, int system) const {
    const Found found = FindBar(LimitBar(bar));
    // The bar only picks the page; the system is an index on that page, and one that is not there
    // gives the empty span 0 to 0.
    if (!found || system < 0 || system >= found.page->GetSystemCount()) return {};
    const System& wanted = found.page->GetSystem(system);
    return {wanted.GetFirstBar(), wanted.GetEndBar()};
}

const StaveLayout* ScoreViewGeometry::FindStave(const System& system, int stave) const {
    for (const StaveLayout& layout : system.GetStaves())
        if (layout.index == stave) return &layout;
    return nullptr;
}

ScoreRect ScoreViewGeometry::GetStaveRect(int stave, int bar) const {
    constexpr int32_t linelessHeight = 32; // to both sides
    ScoreRect area = GetSystemRect(bar);
    if (area.IsEmpty() || stave < 0) return area;
    // A rectangle that is not empty means that FindBar found a system for this bar, so the pointer
    // can be followed.
    const System& system = *FindBar(LimitBar(bar)).system;
    const StaveLayout* layout = FindStave(system, stave);
    // A stave that the system does not show gets the place of the last listed one with a lower
    // index: among 0, 2 and 5, a search for 4 ends at 2. With none lower, the whole system is
    // returned.
    if (!layout)
        for (const StaveLayout& above : system.GetStaves())
            if (above.index < stave) layout = &above;
    if (!layout) return area;
    area.top = layout->Top();
    area.bottom = layout->Bottom();
    // A stave whose top and bottom coincide gets 64 units of height, so that there is an area to
    // show.
    if (area.top == area.bottom) {
        area.top += linelessHeight;
        area.bottom -= linelessHeight;
    }
    return area;
}

ScoreRect ScoreViewGeometry::MakeBarRect(const Found& found, int first, int last) const {
    const System& system = *found.system;
    // The system's first bar starts at the left end of the staves instead of at its own x. Its
    // last bar ends at the system's right edge, as the next bar is in another system or does not
    // exist.
    const bool isFirst = first == system.GetFirstBar();
    const bool isLast = last + 1 >= system.GetEndBar();
    return {found.pageX + (isFirst ? system.GetStaveLeftX() : BarX(first)), system.GetTop(),
            found.pageX + (isLast ? system.GetRightX() : BarX(last + 1)), system.GetBottom()};
}

ScoreRect ScoreViewGeometry::GetBarRect(int stave, int bar) const {
    const Found found = FindBar(bar);
    if (!found) return {};
    ScoreRect area = MakeBarRect(found, bar, bar);
    // For a stave that the system does not show, the height stays that of the whole system.
    if (const StaveLayout* layout = FindStave(*found.system, stave)) {
        area.top = layout->Top();
        area.bottom = layout->Bottom();
    }
    return area;
}

ScoreRect ScoreViewGeometry::GetShownBarRect(int bar) const {
    const Found found = FindBar(bar);
    return found ? MakeBarRect(found, bar, found.system->StepLastBar(bar)) : ScoreRect();
}

// --- Places in bars ---

int32_t ScoreViewGeometry::GetXAt(const BarPlace& place) const {
    const bool isPastEnd = place.bar > music_.GetNumBars();
    const int bar = isPastEnd ? music_.GetNumBars() : place.bar;
    const int x =
        music_.GetScoreBar(bar).GetXForPosition(part_.part, isPastEnd ? kBarEnd : place.position);
    // An x of 0 is taken as no answer, and the bar's own x is used.
    return x != 0 ? x : BarX(bar);
}

int32_t ScoreViewGeometry::GetStaveCentreY(int stave, int bar) const {
    const Found found = FindBar(bar);
    if (!found) return 0;
    const StaveLayout* const layout = FindStave(*found.system, stave);
    return layout ? layout->y : found.system->GetTop();
}

// Playback runs on through the bars that a multirest stands for.
int ScoreViewGeometry::PlaceInMultirest(const System& system, const BarPlace& place) const {
    // Shares the width of the one bar that is drawn among all that it stands for, by their
    // lengths. With four bars of 1024 drawn from 100 to 500, position 512 in the third is 2560 of
    // 4096, which gives 350.
    const int first = system.StepFirstBar(place.bar);
    const int last = system.StepLastBar(place.bar);
    const BarSpacing& shown = music_.GetScoreBar(first);
    const int start = shown.GetXForPosition(part_.part, 0);
    const int end = shown.GetXForPosition(part_.part, kBarEnd);
    int64_t total = 0;
    int64_t before = std::max<int>(place.position, 0);
    for (int bar = first; bar <= last; ++bar) {
        if (bar < place.bar) before += music_.GetBarLength(bar);
        total += music_.GetBarLength(bar);
    }
    // This comes before the division: kBarEnd is a mark and not a distance, and a total of 0
    // cannot divide.
    if (place.position == kBarEnd || total == 0) return end;
    return static_cast<int>(start + before * (end - start) / total);
}

ScoreRect ScoreViewGeometry::GetPlaybackLineRect(const BarPlace& wanted) const {
    constexpr int32_t leastHeight = 160;
    constexpr int32_t margin = 64; // above and below a lower system
    constexpr int32_t behindSigns = 24;
    BarPlace place = wanted;
    // Places outside the music go to its start or its end, so that the line has a bar to stand in.
    if (place.bar <= 0) place = {1, kBarStart};
    if (place.bar > music_.GetNumBars()) place = {music_.GetNumBars(), kBarEnd};
    const Found found = FindBar(place.bar);
    if (!found) return {};

    const System& system = *found.system;
    int32_t x = system.StepLastBar(place.bar) > system.StepFirstBar(place.bar)
                    ? PlaceInMultirest(system, place)
                    : GetXAt(place);
    // An empty bar begins under its time signature, which stays legible.
    if (place.position == 0 && x != 0) {
        const int32_t start = music_.GetScoreBar(place.bar).GetXForPosition(part_.part, 0, true);
        if (x <= start) x = start + behindSigns;
    }
    // Added only now, because the x values compared above are counted from the page's edge.
    x += found.pageX;
    const auto& pens = music_.GetHouseStyle().PenStyles();
    const PenStyle* const line = pens.Find(StyleIds::PenPlayline);
    const PenStyle* const stem = pens.Find(StyleIds::PenStem);
    // The line stands to the left of its place by the widths of both pens; when either style is
    // missing, it is not shifted.
    if (line && stem) x -= line->Width + stem->Width;
    // A system less than 160 high gets 64 more on both sides: one of no height at y = 500 has a
    // line from 436 to 564. So top stays above bottom, and PlaybackFollowFocusPolicy does not take
    // the line for a missing one.
    const bool isLow = system.GetTop() - system.GetBottom() < leastHeight;
    return {x, system.GetTop() + (isLow ? margin : 0), x,
            system.GetBottom() - (isLow ? margin : 0)};
}

float ScoreViewGeometry::GetStaveHeight() const {
    return music_.GetEngravingRules().GetStaveHeightmm(part_);
}

BarPlace ScoreViewGeometry::GetFollowedPlace() const {
    return {followedBar_, followedPosition_};
}

void ScoreViewGeometry::SetFollowedPlace(const BarPlace& place) {
    // The place is stored without limiting its bar to the music.
    followedBar_ = place.bar;
    followedPosition_ = place.position;
}
