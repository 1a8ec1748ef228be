/*
 * Tests, moves and cuts RECTs whose right and bottom edges lie just outside, so that a width is
 * simply right minus left. Nothing here puts crossed edges in order; IsEmpty is how a caller tells
 * such a result.
 */
#pragma once

#include "platform/types.h"

#include <algorithm>

// Small sums on rectangles and points.
namespace platform {

constexpr bool IsEmpty(const RECT& r) {
    return r.left >= r.right || r.top >= r.bottom;
}
constexpr bool Contains(const RECT& r, POINT p) {
    return p.x >= r.left && p.x < r.right && p.y >= r.top && p.y < r.bottom;
}
// Rectangles that only touch, such as 0 to 10 and 10 to 20, do not overlap.
constexpr bool Overlap(const RECT& a, const RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
constexpr RECT Moved(const RECT& r, int dx, int dy) {
    return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
}
constexpr RECT Inset(const RECT& r, int by) {
    return {r.left + by, r.top + by, r.right - by, r.bottom - by};
}
// Without a common part the edges cross: 0 to 10 with 20 to 30 gives left 20 and right 10, which
// IsEmpty reports.
constexpr RECT Intersection(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}
constexpr int Width(const RECT& r) {
    return r.right - r.left;
}
constexpr int Height(const RECT& r) {
    return r.bottom - r.top;
}
constexpr bool Same(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

} // namespace platform
