#pragma once

#include "score/painting/page_geometry.h"

#include <cstdint>
#include <vector>

class Bar;
class Editable;
class StaveBase;

// The area that something on a page covers, kept so that the mouse finds it. In page units, y grows
// upwards: a top is above its bottom. A line is recorded by its two ends and its thickness.
struct DrawnRegion {
    // Clicks never find a baseline: it tells where the handles of a curve are measured from. Nor a
    // velocity: the mouse draws those, from the lower edge up.
    enum class Shape : uint8_t { Rect, Line, SystemRect, Baseline, Velocity };
    static constexpr uint8_t kTopPriority = 255; // wins at once

    const Editable* item = nullptr;
    const Bar* bar = nullptr;
    const StaveBase* stave = nullptr;
    int16_t left = 0;
    int16_t top = 0;
    int16_t right = 0;
    int16_t bottom = 0;
    int32_t word = 0; // of a system rectangle: what the caller gave
    int16_t thickness = 0;
    int16_t lift = 0; // of a sign that was drawn further up than its item says
    Shape shape = Shape::Rect;
    uint8_t kind = 0; // which part of the item
    uint8_t priority = 0;

    bool IsHit(int x, int y, int tolerance) const;
    bool Intersects(const PageRect& area) const;
    // Whether the area belongs to an item of a bar.
    bool IsSelectable() const;
    int GetStaveNumber() const; // 0 without a bar
};

// The areas of one page, in the order of drawing.
class DrawnRegionList {
public:
    void Add(const DrawnRegion& region) { regions_.push_back(region); }
    void DropLast() { regions_.pop_back(); }
    void Clear() { regions_.clear(); }
    int Count() const { return static_cast<int>(regions_.size()); }

    // The one with the highest priority, the first of equals; null when nothing is there.
    const DrawnRegion* FindRegionAt(int x, int y, int tolerance) const;
    // The first one of an item, or of that part of it.
    const DrawnRegion* FindRegionOf(const Editable* item, int kind = -1) const;

    auto begin() const { return regions_.begin(); }
    auto end() const { return regions_.end(); }

private:
    std::vector<DrawnRegion> regions_;
};
