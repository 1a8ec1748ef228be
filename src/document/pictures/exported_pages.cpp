/*
 * Turns the choice in the options into a list of pages, counted from 0, with the systems to show
 * on each. A rectangle names its own page, a selected passage is followed from its first system to
 * its last, and otherwise a text with page numbers is read.
 */
#include "document/pictures/exported_pages.h"

#include "document/page_range.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/music.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"

#include <algorithm>
#include <numeric>

namespace {

struct SystemPlace {
    int page = 0;
    int system = 0;
};

SystemPlace FindBar(Score& score, const PartSelection& part, int bar) {
    PageLayouts& pages = score.GetPages();
    const Page* const page = pages.GetPageForBar(part, bar);
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    // A bar that isn't found on a page counts as the first system of the first page.
    if (!system) return {};
    return {pages.GetPageIndexForBar(part, bar), page->IndexOfSystem(*system)};
}

// Both ends are included, so 2 and 4 give 2, 3, 4. There is at least one entry, even if last is
// smaller than first.
std::vector<int> FromTo(int first, int last) {
    std::vector<int> systems(static_cast<size_t>(std::max(last - first + 1, 1)));
    std::iota(systems.begin(), systems.end(), first);
    return systems;
}

// A passage from system 2 of page 1 to system 0 of page 3 gives systems 2 to the last on page 1,
// the whole of page 2, and system 0 of page 3.
std::vector<PageSysInfo> FindPassage(Score& score, const PartSelection& part) {
    const MusicSelectionList& selection = score.GetMusic().GetSelectionList();
    SelectionRange range;
    // Nothing is selected in this part, so there are no pages.
    if (!selection.GetBoundingRange(part, range)) return {};
    const SystemPlace start = FindBar(score, part, range.GetStartBar());
    const SystemPlace end = FindBar(score, part, range.GetEndBar());
    if (start.page == end.page) return {{start.page, FromTo(start.system, end.system)}};
    const Page* const first = score.GetPages().GetPage(part, start.page);
    std::vector<PageSysInfo> pages{{start.page, FromTo(start.system, first->GetSystemCount() - 1)}};
    for (int page = start.page + 1; page < end.page; ++page)
        pages.push_back({page});
    pages.push_back({end.page, FromTo(0, end.system)});
    return pages;
}

std::vector<PageSysInfo> FindRange(Score& score, const PartSelection& part, const String& range) {
    const int first = score.GetScoreOptions().GetFirstPageNumber(part);
    const int count = score.GetPages().GetPageCount(part);
    // Marking the pages first gives each of them once and in order, even if the text names them
    // twice or backwards.
    std::vector<bool> isWanted(static_cast<size_t>(count));
    // The text uses the printed numbers. If the first page is numbered 3 and there are 4 pages,
    // the range runs from 3 to 6, and page 5 has index 2.
    PageRangeIterator walk(range, first, first + count - 1);
    for (PageInterval pages; walk.Next(pages);)
        for (int page = pages.first; page <= pages.last; ++page)
            isWanted[static_cast<size_t>(page - first)] = true;
    std::vector<PageSysInfo> pages;
    for (int page = 0; page < count; ++page)
        if (isWanted[static_cast<size_t>(page)]) pages.push_back({page});
    return pages;
}

} // namespace

std::vector<PageSysInfo> FindExportedPages(Score& score, const PartSelection& part,
                                           const SaveGraphicsOptions& options) {
    if (options.IsRectangle()) return {{options.rectanglePage}};
    if (options.IsSelectedPassage()) return FindPassage(score, part);
    return FindRange(score, part, options.GetPageRange());
}
