/*
 * Decides which recorded area of a page a click or a rectangle meets, and looks areas up by item.
 * FindRegionAt walks the list in drawing order and asks IsHit of the areas that could still win.
 * Baselines and velocities fail both IsHit and Intersects, but FindRegionOf still finds them.
 */
#include "score/painting/drawn_region.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <cmath>

namespace {

bool IsNearLine(const DrawnRegion& line, int x, int y, int reach) {
    if (x < std::min(line.left, line.right) - reach || x >= std::max(line.left, line.right) + reach)
        return false;
    if (y < std::min(line.top, line.bottom) - reach || y >= std::max(line.top, line.bottom) + reach)
        return false;
    const double dx = line.right - line.left;
    const double dy = line.bottom - line.top;
    // A level or upright line fills its widened box, so the tests above have settled it; only a
    // slanted one needs the distance.
    if (dx == 0 || dy == 0) return true;
    const double distance =
        std::abs(dy * (x - line.left) - dx * (y - line.top)) / std::hypot(dx, dy);
    return distance <= reach;
}

bool IsForClicks(DrawnRegion::Shape shape) {
    return shape != DrawnRegion::Shape::Baseline && shape != DrawnRegion::Shape::Velocity;
}

} // namespace

bool DrawnRegion::IsHit(int x, int y, int tolerance) const {
    if (!IsForClicks(shape)) return false;
    if (shape == Shape::Line) return IsNearLine(*this, x, y, tolerance + (thickness + 1) / 2);
    const int reach = tolerance / 2;
    return x >= left - reach && x < right + reach && y >= bottom - reach && y < top + reach;
}

// Level and upright strokes have no height or width, but their thickness.
bool DrawnRegion::Intersects(const PageRect& area) const {
    if (!IsForClicks(shape)) return false;
    // At least 1, or a level line would have an empty box and meet nothing.
    const int around = shape == Shape::Line ? std::max(thickness / 2, 1) : 0;
    return std::max<int>(std::min(left, right) - around, area.left) <
               std::min<int>(std::max(left, right) + around, area.right) &&
           std::max<int>(std::min(top, bottom) - around, area.bottom) <
               std::min<int>(std::max(top, bottom) + around, area.top);
}

bool DrawnRegion::IsSelectable() const {
    return stave && bar && item && IsItemType(item->TypeId());
}

int DrawnRegion::GetStaveNumber() const {
    return bar ? bar->GetStave().GetMusic().GetStaveNumber(bar->GetStave()) : 0;
}

const DrawnRegion* DrawnRegionList::FindRegionAt(int x, int y, int tolerance) const {
    const DrawnRegion* best = nullptr;
    for (const DrawnRegion& region : regions_) {
        // Equals are skipped too, which keeps the first one drawn.
        if (best && region.priority <= best->priority) continue;
        if (!region.IsHit(x, y, tolerance)) continue;
        if (region.priority == DrawnRegion::kTopPriority) return &region;
        best = &region;
    }
    return best;
}

// The pointer leads into the list and lasts only until areas are added or cleared.
const DrawnRegion* DrawnRegionList::FindRegionOf(const Editable* item, int kind) const {
    const auto found = std::find_if(regions_.begin(), regions_.end(), [&](const auto& region) {
        return region.item == item && (kind < 0 || region.kind == kind);
    });
    return found == regions_.end() ? nullptr : &*found;
}
