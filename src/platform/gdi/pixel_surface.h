#pragma once

#include "platform/gdi/pixel_scale.h"

#include <memory>
#include <string>

struct _cairo_surface;

namespace platform {

// A rectangle of pixels in memory, each 0xAARRGGBB with its colour multiplied by alpha: what a
// top-level window shows, or the inside of a bitmap. Remembers what was drawn since it was last
// presented.
class PixelSurface {
public:
    PixelSurface() = default;
    PixelSurface(int width, int height, uint32_t pixel = 0); // transparent at first
    // For so many units: see PixelScale.
    PixelSurface(SIZE units, PixelScale scale, uint32_t pixel);
    PixelSurface(PixelSurface&& other) noexcept;
    PixelSurface& operator=(PixelSurface&& other) noexcept;
    ~PixelSurface();

    int Width() const { return width_; }
    int Height() const { return height_; }
    PixelScale Scale() const { return scale_; }
    SIZE Units() const { return {scale_.ToUnits(width_), scale_.ToUnits(height_)}; }
    uint32_t* Row(int y) { return pixels_.get() + static_cast<size_t>(y) * width_; }
    const uint32_t* Row(int y) const { return pixels_.get() + static_cast<size_t>(y) * width_; }

    // Keeps what lies in both sizes; new area is transparent.
    void Resize(int width, int height);
    void SetScale(PixelScale scale) { scale_ = scale; } // of the same pixels
    PixelSurface At(PixelScale scale) const;            // the same units with other pixels
    bool SavePng(const char* path) const;               // path in UTF-8
    // A PNG file, without alpha; empty when it could not be made. 0: the density is not known.
    std::string EncodePng(int pixelsPerMetre) const;

    // The same pixels for cairo; valid until the next resize. Flushed and dirty: callers may draw
    // at once and need not mark anything.
    _cairo_surface* CairoSurface();

    void AddDamage(const RECT& rectangle);
    Region TakeDamage(); // covers what was drawn since the last call

private:
    void DropCairoSurface();

    int width_ = 0;
    int height_ = 0;
    PixelScale scale_;
    std::unique_ptr<uint32_t[]> pixels_;
    _cairo_surface* cairo_ = nullptr;
    // A few boxes that cover what was drawn; exact regions are slow to add thousands of glyphs to.
    static constexpr int kDamageBoxes = 8;
    RECT damage_[kDamageBoxes];
    int damageCount_ = 0;
};

} // namespace platform
