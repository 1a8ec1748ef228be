#pragma once

#include <algorithm>
#include <cstdint>

// An area of the pages of a part, which lie side by side in one row. In 1/32 spaces; x grows to the
// right, y upwards from the lower edge of the pages. All zeros: nowhere.
struct ScoreRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    bool IsEmpty() const { return *this == ScoreRect(); }
    int32_t Width() const { return right - left; }
    int32_t Height() const { return top - bottom; }
    int32_t CentreX() const { return (left + right) / 2; }
    int32_t CentreY() const { return (bottom + top) / 2; }

    ScoreRect MovedBy(int32_t dx, int32_t dy) const {
        return {left + dx, top + dy, right + dx, bottom + dy};
    }
    ScoreRect WidenedBy(int32_t margin) const {
        return {left - margin, top + margin, right + margin, bottom - margin};
    }
    ScoreRect UnitedWith(const ScoreRect& other) const {
        return {std::min(left, other.left), std::max(top, other.top), std::max(right, other.right),
                std::min(bottom, other.bottom)};
    }
    bool Contains(const ScoreRect& other) const {
        return other.left >= left && other.right <= right && other.top <= top &&
               other.bottom >= bottom;
    }
    // Edges that only touch do not count.
    bool Overlaps(const ScoreRect& other) const {
        return other.left < right && other.right > left && other.bottom < top && other.top > bottom;
    }
    bool operator==(const ScoreRect&) const = default;
};
