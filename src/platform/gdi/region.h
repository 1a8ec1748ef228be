#pragma once

#include "platform/types.h"

#include <span>

namespace platform {

// A set of pixels, kept as rectangles that do not overlap: clips, update areas, visible parts of
// windows.
class Region {
public:
    Region();
    explicit Region(const RECT& rectangle); // empty unless left < right and top < bottom
    explicit Region(std::span<const RECT> rectangles);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(const Region& other);
    Region& operator=(Region&& other) noexcept;
    ~Region();

    bool IsEmpty() const;
    RECT Bounds() const; // all zeros when empty
    bool Contains(POINT point) const;
    bool Intersects(const RECT& rectangle) const;
    bool Covers(const RECT& rectangle) const;
    bool operator==(const Region& other) const;
    // Top to bottom, then left to right. Valid until the region changes.
    std::span<const RECT> Rectangles() const;

    void Clear();
    void Offset(int dx, int dy);
    void Union(const RECT& rectangle);
    void Union(const Region& other);
    void Intersect(const RECT& rectangle);
    void Intersect(const Region& other);
    void Subtract(const RECT& rectangle);
    void Subtract(const Region& other);

private:
    // Holds a pixman_region32_t, so that users of this header need not see pixman.
    alignas(void*) unsigned char storage_[24];
};

} // namespace platform
