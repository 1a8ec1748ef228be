#include "document/page_layouts.h"

#include "document/score.h"
#include "layout/page.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"

#include <algorithm>

namespace {

constexpr int kSpreadGap = 256;
constexpr int kSinglePageX = 160; // of a first page that stands alone

bool EndsBefore(const std::unique_ptr<Page>& page, int bar) {
    return page->GetEndBar() <= bar;
}

} // namespace

PageLayouts::PageLayouts(Score& score) : score_(score) {}

PageLayouts::~PageLayouts() = default;

void PageChanges::Add(const PageChanges& other) {
    firstLayout = std::min(firstLayout, other.firstLayout);
    firstRedraw = std::min(firstRedraw, other.firstRedraw);
    lastRedraw = std::max(lastRedraw, other.lastRedraw);
}

// False when every bar is on a page.
bool PageLayouts::AddPage(const PartSelection& part, PageList& pages) {
    const Music& music = score_.GetMusic();
    const int next = pages.empty() ? 1 : pages.back()->GetEndBar();
    // A view learns only after the pages that its part is gone.
    const bool hasStaves = !music.GetParts().GetPartStaves(part.part).empty();
    const bool hasMore = hasStaves && next <= music.GetNumBars();
    if (!hasMore && !pages.empty()) return false;
    const LayoutSource source{score_.GetMusic(), score_.GetScoreOptions(), part};
    const int number = static_cast<int>(pages.size()) + source.options.GetFirstPageNumber(part);
    pages.push_back(std::make_unique<Page>(source, hasMore ? next : 0, number));
    return true;
}

void PageLayouts::LayOut(const PartSelection& part, int lastIndex) {
    PageList& pages = pages_[part.part];
    while (static_cast<int>(pages.size()) <= lastIndex && AddPage(part, pages)) {
    }
}

void PageLayouts::LayOutBar(const PartSelection& part, int bar) {
    PageList& pages = pages_[part.part];
    while ((pages.empty() || pages.back()->GetEndBar() <= bar) && AddPage(part, pages)) {
    }
}

Page* PageLayouts::GetPage(const PartSelection& part, int index) {
    if (index < 0) return nullptr;
    LayOut(part, index);
    const PageList& pages = pages_[part.part];
    return index < static_cast<int>(pages.size()) ? pages[index].get() : nullptr;
}

int PageLayouts::GetPageCount(const PartSelection& part) {
    LayOut(part, PageChanges::kNone);
    return CountLaidOutPages(part);
}

int PageLayouts::CountLaidOutPages(const PartSelection& part) {
    return static_cast<int>(pages_[part.part].size());
}

int PageLayouts::FindLaidOutPage(const PartSelection& part, int index) {
    LayOut(part, index);
    return std::min(index, CountLaidOutPages(part) - 1);
}

Page* PageLayouts::GetPageForBar(const PartSelection& part, int bar) {
    if (bar <= 0) return nullptr;
    LayOutBar(part, bar);
    const PageList& pages = pages_[part.part];
    const auto page = std::lower_bound(pages.begin(), pages.end(), bar, EndsBefore);
    return page != pages.end() && (*page)->Contains(bar) ? page->get() : nullptr;
}

int PageLayouts::GetPageIndexForBar(const PartSelection& part, int bar) {
    if (!GetPageForBar(part, bar)) return 0;
    const PageList& pages = pages_[part.part];
    return static_cast<int>(std::lower_bound(pages.begin(), pages.end(), bar, EndsBefore) -
                            pages.begin());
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
    const int inSpread = x % spread;
    const bool isLeft = inSpread < width + kSpreadGap;
    dx = inSpread - kSpreadGap - (isLeft ? 0 : width);
    return firstIndex + x / spread * 2 + (isLeft ? 0 : 1);
}

int PageLayouts::GetPagesExtent(const PartSelection& part) {
    const int bars = score_.GetMusic().GetNumBars();
    if (bars == 0 || !GetPage(part, 0)) return 0;
    const PageList& pages = pages_[part.part];
    const int64_t shown = pages.back()->GetEndBar() - pages.front()->GetFirstBar();
    const int count =
        shown > 0 ? static_cast<int>(bars * static_cast<int64_t>(pages.size()) / shown) : 1;
    return GetPageX(part, count - 1) + GetPageWidth(part);
}

PageChanges PageLayouts::DropMoved(PageList& pages, const ChangedBars& changes) {
    // A page may end where it does because of what follows it.
    const int layoutFrom = changes.RelayoutFirst() - 1;
    const int first = changes.FirstChanged();
    const int last = changes.RedrawLast();

    PageChanges change;
    for (int i = 0; i < static_cast<int>(pages.size()); ++i) {
        const Page& page = *pages[i];
        if (first <= last && page.GetFirstBar() <= last && page.GetEndBar() > first)
            change.Add({PageChanges::kNone, i, i});
        if (page.GetEndBar() >= layoutFrom)
            change.firstLayout = std::min(change.firstLayout, std::max(i - 1, 0));
    }
    if (change.firstLayout < static_cast<int>(pages.size()))
        pages.resize(static_cast<size_t>(change.firstLayout));
    return change;
}

PageLayouts::PartChanges PageLayouts::Invalidate(const ChangedBars& changes) {
    PartChanges result;
    pages_[kFullScore]; // is told of even without pages
    for (auto& [part, pages] : pages_)
        result.emplace_back(part, DropMoved(pages, changes));
    return result;
}

void PageLayouts::Forget(const PartSelection& part) {
    pages_.erase(part.part);
}

void PageLayouts::Refresh(const PartSelection& part, const ChangedBars& changes) {
    DropMoved(pages_[part.part], changes);
}
