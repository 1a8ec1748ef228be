#include "score/engraving/stave_outline.h"

#include <algorithm>

void StaveOutline::Begin(int top, int bottom) {
    staveTop_ = top;
    staveBottom_ = bottom;
    reaches_.clear();
    between_.clear();
}

void StaveOutline::AddInk(const PageRect& box) {
    constexpr int widest = 1 << 15; // what a page can be
    const size_t first = static_cast<size_t>(std::clamp(box.left, 0, widest) / kStep);
    const size_t last = static_cast<size_t>(std::clamp(box.right, 0, widest) / kStep);
    const Reach stave{static_cast<int16_t>(staveTop_), static_cast<int16_t>(staveBottom_)};
    if (last >= reaches_.size()) reaches_.resize(last + 1, stave);
    for (size_t i = first; i <= last; ++i) {
        reaches_[i].top = std::max(reaches_[i].top, static_cast<int16_t>(box.top));
        reaches_[i].bottom = std::min(reaches_[i].bottom, static_cast<int16_t>(box.bottom));
    }
}

int StaveOutline::FindTop(int left, int right) const {
    int top = staveTop_;
    const size_t end =
        std::min(reaches_.size(), static_cast<size_t>(std::max(right, 0) / kStep) + 1);
    for (size_t i = static_cast<size_t>(std::max(left, 0) / kStep); i < end; ++i)
        top = std::max<int>(top, reaches_[i].top);
    return top;
}

int StaveOutline::FindBottom(int left, int right) const {
    int bottom = staveBottom_;
    const size_t end =
        std::min(reaches_.size(), static_cast<size_t>(std::max(right, 0) / kStep) + 1);
    for (size_t i = static_cast<size_t>(std::max(left, 0) / kStep); i < end; ++i)
        bottom = std::min<int>(bottom, reaches_[i].bottom);
    return bottom;
}

int FindStaveDistance(const StaveOutline& upper, const StaveOutline& lower, int left, int right) {
    constexpr int clearance = 24;
    constexpr int width = 32;
    int distance = 0;
    for (int x = left; x < right; x += width) {
        const int down = upper.GetStaveMiddle() - upper.FindBottom(x, x + width);
        const int up = lower.FindTop(x, x + width) - lower.GetStaveMiddle();
        distance = std::max(distance, down + up + clearance);
    }
    return distance;
}
