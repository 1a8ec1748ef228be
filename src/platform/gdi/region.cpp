/*
 * Performs set arithmetic on pixels through pixman, whose region struct lives in the raw bytes of
 * storage_. Constructors initialise that struct first, directly or by delegating, because
 * assignment and the destructor need a live one. Operations on rectangles either filter out
 * improper ones or turn them into empty regions before the library combines the sets.
 */
#include "platform/gdi/region.h"

#include <pixman.h>

#include <utility>

namespace platform {
namespace {

// storage_ is declared without sight of the pixman type, so a struct of another size must stop the
// build here rather than overrun the bytes.
static_assert(sizeof(pixman_region32_t) == 24 && alignof(pixman_region32_t) == alignof(void*));
// Arrays of RECT and pixman boxes are cast to each other, which needs equal size and the same
// order of fields.
static_assert(sizeof(pixman_box32_t) == sizeof(RECT));

pixman_region32_t* Data(unsigned char* storage) {
    return reinterpret_cast<pixman_region32_t*>(storage);
}

// Dropping const gives both overloads one pointer type. Callers with const storage may pass the
// result only to pixman calls that read.
pixman_region32_t* Data(const unsigned char* storage) {
    return reinterpret_cast<pixman_region32_t*>(const_cast<unsigned char*>(storage));
}

bool IsProper(const RECT& r) {
    return r.left < r.right && r.top < r.bottom;
}

} // namespace

Region::Region() {
    pixman_region32_init(Data(storage_));
}

Region::Region(const RECT& rectangle) : Region() {
    Union(rectangle);
}

// The rectangles may overlap; pixman sorts and merges them.
Region::Region(std::span<const RECT> rectangles) {
    pixman_region32_init_rects(Data(storage_),
                               reinterpret_cast<const pixman_box32_t*>(rectangles.data()),
                               static_cast<int>(rectangles.size()));
}

Region::Region(const Region& other) : Region() {
    *this = other;
}

Region::Region(Region&& other) noexcept : Region() {
    *this = std::move(other);
}

Region& Region::operator=(const Region& other) {
    if (this != &other) pixman_region32_copy(Data(storage_), Data(other.storage_));
    return *this;
}

// The old pixels move into the other region and are freed with it. After move construction the
// source is therefore empty.
Region& Region::operator=(Region&& other) noexcept {
    std::swap(*Data(storage_), *Data(other.storage_));
    return *this;
}

Region::~Region() {
    pixman_region32_fini(Data(storage_));
}

bool Region::IsEmpty() const {
    return !pixman_region32_not_empty(Data(storage_));
}

// An empty pixman region can keep a position in its extents, hence the separate test.
RECT Region::Bounds() const {
    if (IsEmpty()) return {};
    const pixman_box32_t& box = *pixman_region32_extents(Data(storage_));
    return {box.x1, box.y1, box.x2, box.y2};
}

bool Region::Contains(POINT point) const {
    return pixman_region32_contains_point(Data(storage_), point.x, point.y, nullptr);
}

bool Region::Intersects(const RECT& r) const {
    pixman_box32_t box{r.left, r.top, r.right, r.bottom};
    return IsProper(r) &&
           pixman_region32_contains_rectangle(Data(storage_), &box) != PIXMAN_REGION_OUT;
}

bool Region::Covers(const RECT& r) const {
    pixman_box32_t box{r.left, r.top, r.right, r.bottom};
    return IsProper(r) &&
           pixman_region32_contains_rectangle(Data(storage_), &box) == PIXMAN_REGION_IN;
}

bool Region::operator==(const Region& other) const {
    return pixman_region32_equal(Data(storage_), Data(other.storage_));
}

std::span<const RECT> Region::Rectangles() const {
    int count = 0;
    const pixman_box32_t* boxes = pixman_region32_rectangles(Data(storage_), &count);
    return {reinterpret_cast<const RECT*>(boxes), static_cast<size_t>(count)};
}

void Region::Clear() {
    pixman_region32_clear(Data(storage_));
}

void Region::Offset(int dx, int dy) {
    pixman_region32_translate(Data(storage_), dx, dy);
}

// The library wants a width and height: 10 to 30 becomes x 10, width 20.
void Region::Union(const RECT& r) {
    if (IsProper(r))
        pixman_region32_union_rect(Data(storage_), Data(storage_), r.left, r.top, r.right - r.left,
                                   r.bottom - r.top);
}

void Region::Union(const Region& other) {
    pixman_region32_union(Data(storage_), Data(storage_), Data(other.storage_));
}

// An improper rectangle becomes an empty region, so it clears the whole set.
void Region::Intersect(const RECT& rectangle) {
    Intersect(Region(rectangle));
}

void Region::Intersect(const Region& other) {
    pixman_region32_intersect(Data(storage_), Data(storage_), Data(other.storage_));
}

void Region::Subtract(const RECT& rectangle) {
    Subtract(Region(rectangle));
}

void Region::Subtract(const Region& other) {
    pixman_region32_subtract(Data(storage_), Data(storage_), Data(other.storage_));
}

} // namespace platform
