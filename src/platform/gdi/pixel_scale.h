#pragma once

#include "platform/gdi/region.h"

#include <cmath>

namespace platform {

// Windows and bitmaps are measured in units, of which 96 make an inch; on dense screens each has
// more than one pixel. Edges go to the nearest pixel, so that neighbours neither overlap nor gape.
class PixelScale {
public:
    constexpr PixelScale() = default;
    explicit constexpr PixelScale(double factor) : factor_(factor) {}

    double Factor() const { return factor_; }
    bool IsOne() const { return factor_ == 1; }
    int ToPixels(int units) const {
        return IsOne() ? units : static_cast<int>(std::floor(units * factor_ + 0.5));
    }
    int LineWidth() const { return static_cast<int>(factor_); }
    int ToUnits(int pixels) const {
        return IsOne() ? pixels : static_cast<int>(std::floor(pixels / factor_ + 0.5));
    }
    SIZE ToPixels(SIZE units) const { return {ToPixels(units.cx), ToPixels(units.cy)}; }
    RECT ToPixels(const RECT& units) const {
        return {ToPixels(units.left), ToPixels(units.top), ToPixels(units.right),
                ToPixels(units.bottom)};
    }
    Region ToPixels(const Region& units) const;
    // Of something drawn: lines of one unit are equally thick wherever they lie, and rather thin.
    RECT LineToPixels(const RECT& units) const;
    Region Covering(const Region& pixels) const; // in units
    // Whether a way of so many units is one of whole pixels.
    bool IsWhole(int units) const { return std::floor(units * factor_) == units * factor_; }

    bool operator==(const PixelScale&) const = default;

private:
    double factor_ = 1;
};

// Of the display, and of the bitmaps that are made for it.
PixelScale ScreenScale();
void SetScreenScale(PixelScale scale);

} // namespace platform
