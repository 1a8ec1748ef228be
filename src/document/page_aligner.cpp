/*
 * Gives the staves of a run of pages common heights and stores these in the music as gaps below
 * staves. Align takes the heights of each page or of its model and can stretch them to the top and
 * bottom. CollectGaps turns them into gaps for each system, kept in stretches_, and SetGaps writes
 * them at the end. Heights count upwards from the lower edge of the page, so they fall from stave
 * to stave.
 */
#include "document/page_aligner.h"

#include "document/page_layouts.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

namespace {

constexpr int kHalfStave = 64;

} // namespace

PageAligner::PageAligner(Score& score, const EditContext& edit)
    : score_(score), music_(score.GetMusic()), edit_(edit) {}

PageAligner::Heights PageAligner::GetHeights(const Page& page) {
    Heights heights;
    for (int i = 0; i < page.GetSystemCount(); ++i) {
        std::vector<int>& system = heights.emplace_back();
        for (const StaveLayout& stave : page.GetSystem(i).GetStaves())
            system.push_back(stave.y);
    }
    return heights;
}

// The middle line of the first stave when its system has the ordinary gap.
int PageAligner::GetTop(const Page& page) const {
    const LayoutSource& source = page.GetSource();
    return source.Rules().GetPageH(edit_) - source.options.GetAboveTopStaveGap(edit_) -
           source.Rules().GetPageTMargin(edit_) - kHalfStave;
}

// That of the last stave when no height is left.
int PageAligner::GetBottom(const Page& page) const {
    const LayoutSource& source = page.GetSource();
    const System& last = page.GetSystem(page.GetSystemCount() - 1);
    // Solves CollectGaps for nothing left: the gaps there add up to the way from GetTop plus the
    // system gap down to the end of the last stave's gap. With a usable height of 2000, a stave
    // gap of 200 and 300 below the last stave, room is 2000 + 200 + 128 - 300 = 2028.
    const int room = Page::GetUsableHeight(source) + source.options.GetDefaultStaveGap(edit_) +
                     2 * kHalfStave - last.GetStaves().back().gapBelow;
    return GetTop(page) + source.options.GetDefaultSystemGap(edit_) - room;
}

// -1: the page is its own model.
int PageAligner::GetModel(int page, int first, int last, Wishes::Model model) const {
    // Even numbers are left pages. When numbering starts at 1, index 2 is page 3, a right one, and
    // with LeftPages it follows index 1. A partner outside the aligned range is not used.
    const int number = page + score_.GetScoreOptions().GetFirstPageNumber(edit_);
    const bool isLeft = number % 2 == 0;
    switch (model) {
    case Wishes::Model::FirstPage:
        return page == first ? -1 : first;
    case Wishes::Model::LastPage:
        return page == last ? -1 : last;
    case Wishes::Model::LeftPages:
        return isLeft || page == first ? -1 : page - 1;
    case Wishes::Model::RightPages:
        return !isLeft || page == last ? -1 : page + 1;
    default:
        return -1;
    }
}

// Moves the first and last staves there, and what is between them in proportion. The staves of a
// system keep their distances.
void PageAligner::Reach(Heights& heights, int top, int bottom) const {
    const int oldTop = heights.front().front();
    const int oldBottom = heights.back().back();
    const auto count = static_cast<int>(heights.size());
    for (int i = 0; i < count; ++i) {
        // The first system moves with the top, the last with the bottom: changes of 0 and -60 move
        // three systems by 0, -30 and -60. A single system follows the top alone.
        const double down = count > 1 ? static_cast<double>(i) / (count - 1) : 0;
        const long shift = std::lround((1 - down) * (top - oldTop) + down * (bottom - oldBottom));
        for (int& stave : heights[i])
            stave += static_cast<int>(shift);
    }
}

PageAligner::Heights PageAligner::FollowModel(const Page& page, const Page& model) const {
    const Heights wanted = GetHeights(model);
    Heights heights = GetHeights(page);
    const auto isLike = [](const std::vector<int>& a, const std::vector<int>& b) {
        return a.size() == b.size();
    };
    // Heights can be taken over one by one only with as many systems and as many staves in each.
    // Otherwise the outer staves are matched and the systems between are spread.
    if (std::ranges::equal(heights, wanted, isLike)) return wanted;
    Reach(heights, wanted.front().front(), wanted.back().back());
    return heights;
}

void PageAligner::CollectGaps(const Page& page, const Heights& heights) {
    const LayoutSource& source = page.GetSource();
    // Set so that a first stave at GetTop gets just the default system gap above it.
    const int start = GetTop(page) + source.options.GetDefaultSystemGap(edit_);
    int y = start; // where the gap above the next system begins
    int left = Page::GetUsableHeight(source) + source.options.GetDefaultStaveGap(edit_) +
               2 * kHalfStave;
    for (int i = 0; i < page.GetSystemCount(); ++i) {
        const System& system = page.GetSystem(i);
        const std::vector<StaveLayout>& staves = system.GetStaves();
        Stretch stretch{system.GetFirstBar(), system.GetEndBar(), {}};
        stretch.gaps.push_back({Music::kSystemStaveNumber, y - heights[i].front()});
        for (size_t k = 0; k < staves.size(); ++k) {
            const bool isLast = k + 1 == staves.size();
            // Staves at 2000 and 1700 have a gap of 300. The last one keeps its own, and the next
            // system's gap begins below that.
            const int gap = isLast ? staves[k].gapBelow : heights[i][k] - heights[i][k + 1];
            stretch.gaps.push_back({staves[k].index, gap});
        }
        y = heights[i].back() - staves.back().gapBelow;
        for (const Gap& gap : stretch.gaps)
            left -= gap.size;
        stretches_.push_back(std::move(stretch));
    }
    // A page that would be justified has nothing to share out any more.
    const int usable = Page::GetUsableHeight(source);
    // With 2000 usable and 100 left, 0.95 is filled; if that reaches the limit, the last gap takes
    // the 100. When the gaps overrun the page, left is negative and makes that gap smaller.
    const float filled = static_cast<float>(usable - left) / usable;
    if (filled >= source.options.GetMinHeightToJustify(edit_))
        stretches_.back().gaps.back().size += left;
}

void PageAligner::SetGaps() {
    const PartIdSet& parts = music_.GetParts().GetPartIds();
    // The gap goes into each bar of the system, up to but without endBar. Sizes are held between 1
    // and INT16_MAX, so the cast cannot wrap.
    for (const Stretch& stretch : stretches_)
        for (const Gap& gap : stretch.gaps)
            for (int bar = stretch.firstBar; bar < stretch.endBar; ++bar)
                music_.GetStave(gap.stave)
                    .GetBarAt(bar)
                    ->ChangeGapBelowStave(
                        static_cast<int16_t>(std::clamp<int>(gap.size, 1, INT16_MAX)), parts,
                        edit_);
}

// All is worked out before the first change, which throws the pages away.
void PageAligner::Align(int firstPage, int lastPage, const Wishes& wishes) {
    stretches_.clear();
    for (int i = firstPage; i <= lastPage; ++i) {
        const Page* const page = score_.GetPages().GetPage(edit_, i);
        if (!page || page->GetSystemCount() == 0) continue;
        const int modelIndex = GetModel(i, firstPage, lastPage, wishes.model);
        const Page* const model =
            modelIndex >= 0 ? score_.GetPages().GetPage(edit_, modelIndex) : nullptr;
        Heights heights = model && model->GetSystemCount() > 0 ? FollowModel(*page, *model)
                                                               : GetHeights(*page);
        if (wishes.reachesTop || wishes.reachesBottom) {
            // A side that is not wished for passes its present height, so that end does not move.
            const int top = heights.front().front();
            const int bottom = heights.back().back();
            Reach(heights, wishes.reachesTop ? GetTop(*page) : top,
                  wishes.reachesBottom ? GetBottom(*page) : bottom);
        }
        CollectGaps(*page, heights);
    }
    SetGaps();
}
