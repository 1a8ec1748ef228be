/*
 * Keeps how far the ink of one stave reaches up and down in narrow columns across the page, and
 * finds from two such outlines how far apart their staves must stand. Begin has to come first,
 * since the columns that AddInk appends start at the stave's own edges. Heights are held from the
 * middle of the stave, so moving it changes one number, and the searches add the middle back.
 */
#include "score/engraving/stave_outline.h"

#include <algorithm>

namespace {

constexpr int kClearance = 24; // between what hangs from one stave and what stands on the next
constexpr int kHighest = 4096; // damaged scores ask for more than a page has

} // namespace

void StaveOutline::Begin(int top, int bottom) {
    middle_ = (top + bottom) / 2;
    half_ = top - middle_;
    marksTop_ = 0;
    reaches_.clear();
    between_.clear();
}

void StaveOutline::AddInk(const PageRect& box) {
    constexpr int widest = 1 << 15; // what a page can be
    // With 8 units to a column, a box from 20 to 50 fills columns 2 to 6.
    const size_t first = static_cast<size_t>(std::clamp(box.left, 0, widest) / kStep);
    const size_t last = static_cast<size_t>(std::clamp(box.right, 0, widest) / kStep);
    const Reach stave{static_cast<int16_t>(half_), static_cast<int16_t>(-half_)};
    // Columns between the old end and this box get the bare stave's edges, which the searches also
    // assume beyond the end of the list.
    if (last >= reaches_.size()) reaches_.resize(last + 1, stave);
    const auto fromMiddle = [&](int y) {
        return static_cast<int16_t>(std::clamp(y - middle_, -kHighest, kHighest));
    };
    const int16_t top = fromMiddle(box.top);
    const int16_t bottom = fromMiddle(box.bottom);
    for (size_t i = first; i <= last; ++i) {
        reaches_[i].top = std::max(reaches_[i].top, top);
        reaches_[i].bottom = std::min(reaches_[i].bottom, bottom);
    }
}

void StaveOutline::AddRehearsalMark(const PageRect& box) {
    marksTop_ = std::max(marksTop_, std::min(box.top - middle_, kHighest));
}

int StaveOutline::FindTop(int left, int right) const {
    int top = half_;
    const size_t end =
        std::min(reaches_.size(), static_cast<size_t>(std::max(right, 0) / kStep) + 1);
    for (size_t i = static_cast<size_t>(std::max(left, 0) / kStep); i < end; ++i)
        top = std::max<int>(top, reaches_[i].top);
    return middle_ + top;
}

int StaveOutline::FindBottom(int left, int right) const {
    int bottom = -half_;
    const size_t end =
        std::min(reaches_.size(), static_cast<size_t>(std::max(right, 0) / kStep) + 1);
    for (size_t i = static_cast<size_t>(std::max(left, 0) / kStep); i < end; ++i)
        bottom = std::min<int>(bottom, reaches_[i].bottom);
    return middle_ + bottom;
}

int FindStaveDistance(const StaveOutline& upper, const StaveOutline& lower, int left, int right) {
    // Strip by strip, so that a low note above and a high one far to its side can share the gap.
    // Two bare staves 128 high need 64 + 64 + 24 = 152.
    constexpr int width = 32;
    int distance = 0;
    for (int x = left; x < right; x += width) {
        const int down = upper.GetStaveMiddle() - upper.FindBottom(x, x + width);
        const int up = lower.FindTop(x, x + width) - lower.GetStaveMiddle();
        distance = std::max(distance, down + up + kClearance);
    }
    return distance;
}

int FindLineDistance(const StaveOutline& upper, const StaveOutline& lower, int left, int right) {
    const int distance = FindStaveDistance(upper, lower, left, right);
    if (!lower.HasRehearsalMarks()) return distance;
    const int down = upper.GetStaveMiddle() - upper.FindBottom(left, right);
    // Where a mark stands from left to right is not kept, so the highest one has to clear the
    // lowest ink of the whole range.
    return std::max(distance, down + lower.GetTopOfMarks() - lower.GetStaveMiddle() + kClearance);
}
