/*
 * Turns regions and lines of units into pixels and back, and holds the single scale of the screen,
 * which is 1 until SetScreenScale replaces it.
 */
#include "platform/gdi/pixel_scale.h"

#include <vector>

namespace platform {
namespace {

PixelScale screenScale;

} // namespace

Region PixelScale::ToPixels(const Region& units) const {
    if (IsOne()) return units;
    std::vector<RECT> scaled;
    for (const RECT& rectangle : units.Rectangles())
        scaled.push_back(ToPixels(rectangle));
    return Region(std::span<const RECT>(scaled));
}

// At 1.5, rows 0 and 1 would become two pixels and one pixel thick; LineWidth makes both one.
RECT PixelScale::LineToPixels(const RECT& units) const {
    RECT pixels = ToPixels(units);
    if (IsOne()) return pixels;
    // The other way a point may be a piece of a line, whose pieces have to meet.
    if (units.right - units.left == 1)
        pixels.right = pixels.left + LineWidth();
    else if (units.bottom - units.top == 1)
        pixels.bottom = pixels.top + LineWidth();
    return pixels;
}

Region PixelScale::Covering(const Region& pixels) const {
    if (IsOne()) return pixels;
    // Rounds outwards, so that a unit touched in part is covered too: at 1.5, pixels 1 to 2 give
    // units 0 to 2.
    const auto down = [this](int pixel) { return static_cast<int>(std::floor(pixel / factor_)); };
    const auto up = [this](int pixel) { return static_cast<int>(std::ceil(pixel / factor_)); };
    Region covering;
    for (const RECT& r : pixels.Rectangles())
        covering.Union(RECT{down(r.left), down(r.top), up(r.right), up(r.bottom)});
    return covering;
}

PixelScale ScreenScale() {
    return screenScale;
}

void SetScreenScale(PixelScale scale) {
    screenScale = scale;
}

} // namespace platform
