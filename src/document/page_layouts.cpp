/*
 * Lays a score out into pages, with a separate list for each part, and finds them by index, by bar
 * or by horizontal place. Pages are made only as far as a question needs them: LayOut and
 * LayOutBar call AddPage until the wanted one is there, and GetPage places its staves. Each page
 * begins where the one before ends, so Invalidate drops an affected page together with all that
 * follow, and later questions make them anew. A Page pointer is therefore not to be kept across an
 * edit or Forget.
 */
#include "document/page_layouts.h"

#include "document/score.h"
#include "document/score_data_cache.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kSpreadGap = 256;
constexpr int kSinglePageX = 160; // of a first page that stands alone

// The end bar is the first one after the page, so a page that ends at 21 lies before bar 21.
bool EndsBefore(const std::unique_ptr<Page>& page, int bar) {
    return page->GetEndBar() <= bar;
}

} // namespace

PageLayouts::PageLayouts(Score& score)
    : score_(score), times_(std::make_unique<ScoreDataCache>(score)) {}

PageLayouts::~PageLayouts() = default;

void PageChanges::Add(const PageChanges& other) {
    firstLayout = std::min(firstLayout, other.firstLayout);
    firstRedraw = std::min(firstRedraw, other.firstRedraw);
    lastRedraw = std::max(lastRedraw, other.lastRedraw);
}

// False when every bar is on a page.
bool PageLayouts::AddPage(const PartSelection& part) {
    PartPages& own = parts_[part.part];
    const Music& music = score_.GetMusic();
    const int next = own.pages.empty() ? 1 : own.pages.back()->GetEndBar();
    // A view learns only after the pages that its part is gone.
    const bool hasStaves = !music.GetParts().GetPartStaves(part.part).empty();
    const bool hasMore = hasStaves && next <= music.GetNumBars();
    // The first page is made even without staves or bars, and then starts at bar 0, so a part that
    // is laid out has at least one. With 40 bars, a page that ends at 41 is the last.
    if (!hasMore && !own.pages.empty()) return false;
    const LayoutSource source{score_.GetMusic(), score_.GetScoreOptions(), part, &own.lines,
                              times_.get()};
    const int number = static_cast<int>(own.pages.size()) + source.options.GetFirstPageNumber(part);
    // Heights wait for GetPage; counting pages and finding bars need only where they begin and
    // end.
    own.pages.push_back(
        std::make_unique<Page>(source, hasMore ? next : 0, number, Page::Heights::Later));
    return true;
}

void PageLayouts::LayOut(const PartSelection& part, int lastIndex) {
    const PageList& pages = parts_[part.part].pages;
    while (static_cast<int>(pages.size()) <= lastIndex && AddPage(part)) {
    }
}

void PageLayouts::LayOutBar(const PartSelection& part, int bar) {
    const PageList& pages = parts_[part.part].pages;
    while ((pages.empty() || pages.back()->GetEndBar() <= bar) && AddPage(part)) {
    }
}

Page* PageLayouts::GetPage(const PartSelection& part, int index) {
    if (index < 0) return nullptr;
    LayOut(part, index);
    const PageList& pages = parts_[part.part].pages;
    if (index >= static_cast<int>(pages.size())) return nullptr;
    pages[index]->Place();
    return pages[index].get();
}

int PageLayouts::GetPageCount(const PartSelection& part) {
    // No index reaches kNone, so this lays out the whole part.
    LayOut(part, PageChanges::kNone);
    return CountLaidOutPages(part);
}

int PageLayouts::CountLaidOutPages(const PartSelection& part) {
    return static_cast<int>(parts_[part.part].pages.size());
}

int PageLayouts::FindLaidOutPage(const PartSelection& part, int index) {
    LayOut(part, index);
    // An index past the end gives the last page: 9 becomes 4 when there are five.
    return std::min(index, CountLaidOutPages(part) - 1);
}

int PageLayouts::FindPageOfBar(const PartSelection& part, int bar) {
    if (bar <= 0) return -1;
    LayOutBar(part, bar);
    const PageList& pages = parts_[part.part].pages;
    // End bars rise from page to page, which the binary search needs. Contains then rules out a
    // page that does not hold the bar after all.
    const auto page = std::lower_bound(pages.begin(), pages.end(), bar, EndsBefore);
    const bool isThere = page != pages.end() && (*page)->Contains(bar);
    return isThere ? static_cast<int>(page - pages.begin()) : -1;
}

Page* PageLayouts::GetPageForBar(const PartSelection& part, int bar) {
    return GetPage(part, FindPageOfBar(part, bar));
}

int PageLayouts::GetPageIndexForBar(const PartSelection& part, int bar) {
    return std::max(FindPageOfBar(part, bar), 0);
}

int PageLayouts::GetPageWidth(const PartSelection& part) const {
    return score_.GetMusic().GetEngravingRules().GetPageW(part);
}

// An odd first page is a right-hand one.
bool PageLayouts::StartsWithSinglePage(const PartSelection& part) const {
    return score_.GetScoreOptions().GetFirstPageNumber(part) % 2 != 0;
}

int PageLayouts::GetPageX(const PartSelection& part, int index) const {
    const int width = GetPageWidth(part);
    const bool isSingle = StartsWithSinglePage(part);
    if (isSingle && index == 0) return kSinglePageX;
    const int inSpreads = isSingle ? index - 1 : index;
    const int start = isSingle ? kSinglePageX + width : 0;
    // With a width of 2000 and a single first page, index 1 is at 2160 + 256 = 2416, index 2 at
    // 4416 and index 3 at 2160 + 4256 + 256 = 6672.
    return start + inSpreads / 2 * (2 * width + kSpreadGap) + inSpreads % 2 * width + kSpreadGap;
}

int PageLayouts::GetPageAtX(const PartSelection& part, int x, int& dx) const {
    const int width = GetPageWidth(part);
    const int spread = 2 * width + kSpreadGap;
    int firstIndex = 0;
    if (StartsWithSinglePage(part)) {
        if (x < kSinglePageX + width) {
            dx = x - kSinglePageX;
            return 0;
        }
        x -= kSinglePageX + width;
        firstIndex = 1;
    }
    // Reverses GetPageX: with the same width, x = 4500 leaves 2340, which is beyond 2256, so it is
    // the right page, index 2, and dx is 84. The gap before a spread belongs to its left page,
    // with a negative dx. The index may lie past the last page.
    const int inSpread = x % spread;
    const bool isLeft = inSpread < width + kSpreadGap;
    dx = inSpread - kSpreadGap - (isLeft ? 0 : width);
    return firstIndex + x / spread * 2 + (isLeft ? 0 : 1);
}

int PageLayouts::GetPagesExtent(const PartSelection& part) {
    const int bars = score_.GetMusic().GetNumBars();
    if (bars == 0 || FindLaidOutPage(part, 0) < 0) return 0;
    const PageList& pages = parts_[part.part].pages;
    // Estimates from the pages made so far, without laying out the rest: three pages that show 60
    // of 200 bars make 200 * 3 / 60 = 10. Once all bars are shown, it is exact. The product is
    // taken in 64 bits against overflow.
    const int64_t shown = pages.back()->GetEndBar() - pages.front()->GetFirstBar();
    const int count =
        shown > 0 ? static_cast<int>(bars * static_cast<int64_t>(pages.size()) / shown) : 1;
    return GetPageX(part, count - 1) + GetPageWidth(part);
}

PageChanges PageLayouts::DropMoved(PartPages& part, int firstBar, int lastBar) {
    PageChanges change;
    if (firstBar > lastBar) return change;
    part.lines.Forget(firstBar, lastBar);
    PageList& pages = part.pages;
    // For bar 20, a page that ends at 19 is found already, although its last bar is 18. The page
    // before the found one goes too, and so does everything from an earlier one that depends on
    // the bars.
    const auto moved = std::ranges::find_if(
        pages, [&](const auto& page) { return page->GetEndBar() >= firstBar - 1; });
    if (moved == pages.end()) return change;
    // A page may end where it does because of what follows it.
    const auto first = std::min(moved == pages.begin() ? moved : std::prev(moved),
                                std::ranges::find_if(pages, [&](const auto& page) {
                                    return page->DependsOn(firstBar, lastBar);
                                }));
    // Taken before erase, which makes the iterator invalid.
    change.firstLayout = static_cast<int>(first - pages.begin());
    pages.erase(first, pages.end());
    return change;
}

// Bars that look different when some of them change: lines lead on from there, and slurs from
// before keep clear of notes that they lead over.
static std::pair<int, int> FindBarsThatFollow(const Music& music, const ChangedBars& changes) {
    constexpr int longestSlur = 32;
    const int first = changes.FirstChanged();
    const int last = changes.LastChanged();
    std::pair<int, int> bars(first, last);
    if (first > last || first > music.GetNumBars()) return bars;
    const int32_t start = music.GetBarStartPosition(first);
    // When the change reaches the last bar, its lines cannot lead any further, so only bars before
    // it are searched.
    const int end = last < music.GetNumBars() ? last + 1 : first; // no bar follows the last one
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        const StaveBase& stave = music.GetStave(i);
        for (const int bar : stave.GetStateBars(std::max(first - longestSlur, 0), end))
            for (const Item* const item : stave.GetBarAt(bar)->Items()) {
                const auto* const line = As<Line>(item);
                if (!line) continue;
                // For a change in bars 40 and 41, a line from 41 to 45 moves the end to 45, and a
                // slur from 38 to 40 moves the beginning to 38. Other lines from before the change
                // have no effect.
                if (bar >= first)
                    bars.second = std::max(bars.second, music.PositionToBar(line->GetEnd()).bar);
                else if (line->GetEnd() >= start && As<Slur>(item))
                    bars.first = std::min(bars.first, bar);
            }
    }
    return bars;
}

PageLayouts::PartChanges PageLayouts::Invalidate(const EditContext& edit) {
    times_->OnEdit(edit);
    const ChangedBars& changes = edit.Changes();
    const auto [first, last] = FindBarsThatFollow(score_.GetMusic(), changes);
    PartChanges result;
    parts_[kFullScore]; // is told of even without pages
    for (auto& [part, own] : parts_) {
        PageChanges change;
        // Redraws are found before DropMoved removes pages. Bars that only have a new colour count
        // here but not there, so they leave the layout as it is.
        for (int i = 0; i < static_cast<int>(own.pages.size()); ++i) {
            const Page& page = *own.pages[i];
            const auto shows = [&](int from, int to) {
                return from <= to && page.GetFirstBar() <= to && page.GetEndBar() > from;
            };
            if (shows(changes.FirstChanged(), changes.LastChanged()) ||
                shows(changes.FirstRecoloured(), changes.LastRecoloured()))
                change.Add({PageChanges::kNone, i, i});
        }
        change.Add(DropMoved(own, first, last));
        result.emplace_back(part, change);
    }
    return result;
}

// The pages and the stored lines go together; the next question makes the entry again and starts
// from the first page.
void PageLayouts::Forget(const PartSelection& part) {
    parts_.erase(part.part);
}
