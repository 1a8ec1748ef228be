/*
 * Owns the pixels that are drawn on and keeps track of where they changed. Drawing code writes to
 * the rows directly or through a cairo surface, made on first demand over the same memory, and
 * reports the changed boxes with AddDamage; TakeDamage hands out the collected area and starts
 * afresh. Resizing builds a second surface and swaps it in, so that a cairo surface stays with the
 * buffer it points into. Copies at another scale and PNG files are made here as well.
 */
#include "platform/gdi/pixel_surface.h"

#include "platform/gdi/picture_scaler.h"

#include <cairo.h>
#include <zlib.h>

#include <algorithm>
#include <utility>

namespace platform {
namespace {

int64_t Area(const RECT& r) {
    return int64_t{r.right - r.left} * (r.bottom - r.top);
}

RECT Joined(const RECT& a, const RECT& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

std::string BigEndian(uint32_t value) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(value >> shift);
    return bytes;
}

// The chunk of a PNG file that says how large its pixels are.
std::string DensityChunk(int pixelsPerMetre) {
    const std::string density = BigEndian(static_cast<uint32_t>(pixelsPerMetre));
    constexpr char inMetres = 1;
    const std::string data = "pHYs" + density + density + inMetres;
    const auto* const bytes = reinterpret_cast<const Bytef*>(data.data());
    // The checksum covers the name and the data of the chunk, but not the length in front of them.
    const auto sum = static_cast<uint32_t>(crc32(0, bytes, static_cast<uInt>(data.size())));
    constexpr uint32_t lengthOfName = 4;
    // The length counts the data alone: two densities of 4 bytes and the byte for the measure make
    // 9, while `data` holds 13 with its name.
    return BigEndian(static_cast<uint32_t>(data.size()) - lengthOfName) + data + BigEndian(sum);
}

} // namespace

PixelSurface::PixelSurface(int width, int height, uint32_t pixel)
    : width_(std::max(width, 0)), height_(std::max(height, 0)) {
    // Widened before multiplying, so that the product is not computed as an int.
    const size_t count = static_cast<size_t>(width_) * height_;
    pixels_ = std::make_unique_for_overwrite<uint32_t[]>(count);
    std::fill_n(pixels_.get(), count, pixel);
}

PixelSurface::PixelSurface(SIZE units, PixelScale scale, uint32_t pixel)
    : PixelSurface(scale.ToPixels(units.cx), scale.ToPixels(units.cy), pixel) {
    scale_ = scale;
}

PixelSurface::PixelSurface(PixelSurface&& other) noexcept {
    *this = std::move(other);
}

// The old pixels and cairo surface end up in `other`, whose destructor releases them. The move
// constructor relies on this too: its members still have their defaults, so `other` is left empty.
PixelSurface& PixelSurface::operator=(PixelSurface&& other) noexcept {
    std::swap(width_, other.width_);
    std::swap(height_, other.height_);
    std::swap(scale_, other.scale_);
    std::swap(pixels_, other.pixels_);
    std::swap(cairo_, other.cairo_);
    std::swap(damage_, other.damage_);
    std::swap(damageCount_, other.damageCount_);
    return *this;
}

PixelSurface::~PixelSurface() {
    // The cairo surface refers to pixels_, which is freed only after this body has run.
    DropCairoSurface();
}

void PixelSurface::Resize(int width, int height) {
    if (width == width_ && height == height_) return;
    PixelSurface resized(width, height);
    resized.scale_ = scale_;
    const int commonWidth = std::min(width_, resized.width_);
    for (int y = 0; y < std::min(height_, resized.height_); ++y)
        std::copy_n(Row(y), commonWidth, resized.Row(y));
    // Boxes may now reach outside a smaller surface; TakeDamage cuts them.
    std::copy_n(damage_, damageCount_, resized.damage_);
    resized.damageCount_ = damageCount_;
    *this = std::move(resized);
}

PixelSurface PixelSurface::At(PixelScale scale) const {
    PixelSurface picture(Units(), scale, 0);
    const int width = picture.Width();
    const RECT target{0, 0, width, picture.Height()}, source{0, 0, width_, height_};
    const PictureScaler scaler(*this, {target, source, false, false, true}, 0, width);
    for (int y = 0; y < picture.Height(); ++y) {
        const uint32_t* const row = scaler.ReadRow(y, picture.Row(y));
        // ReadRow may point to this surface's own pixels instead of filling the row it was given.
        if (row != picture.Row(y)) std::copy_n(row, width, picture.Row(y));
    }
    return picture;
}

bool PixelSurface::SavePng(const char* path) const {
    cairo_surface_t* picture =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels_.get()),
                                            CAIRO_FORMAT_ARGB32, width_, height_, width_ * 4);
    const bool saved = cairo_surface_write_to_png(picture, path) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(picture);
    return saved;
}

std::string PixelSurface::EncodePng(int pixelsPerMetre) const {
    std::string bytes;
    const auto append = [](void* to, const unsigned char* data, unsigned length) {
        static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
    };
    // RGB24 makes cairo ignore the highest byte, so the file has no alpha, unlike that of SavePng.
    cairo_surface_t* picture =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels_.get()),
                                            CAIRO_FORMAT_RGB24, width_, height_, width_ * 4);
    const bool isWritten =
        cairo_surface_write_to_png_stream(picture, append, &bytes) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(picture);
    // 8 bytes of signature and 25 of the header chunk: length 4, name 4, data 13, checksum 4. The
    // density has to stand before the image data.
    constexpr size_t afterHeader = 33; // the signature and the first chunk
    if (!isWritten || bytes.size() < afterHeader) return {};
    if (pixelsPerMetre > 0) bytes.insert(afterHeader, DensityChunk(pixelsPerMetre));
    return bytes;
}

_cairo_surface* PixelSurface::CairoSurface() {
    if (!cairo_)
        cairo_ =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels_.get()),
                                                CAIRO_FORMAT_ARGB32, width_, height_, width_ * 4);
    // Rows may have been written directly since cairo last looked at them.
    cairo_surface_mark_dirty(cairo_);
    return cairo_;
}

void PixelSurface::AddDamage(const RECT& drawn) {
    // Most drawing goes on close to where the last one was.
    int nearest = -1;
    int64_t leastGrowth = INT64_MAX;
    for (int i = damageCount_ - 1; i >= 0; --i) {
        // The growth is the area that joining would add. A box of 10 by 10 that takes in its
        // neighbour of 2 by 10 grows by 20, less than twice the neighbour's area, so the two are
        // joined.
        const int64_t growth = Area(Joined(damage_[i], drawn)) - Area(damage_[i]);
        if (growth == 0) return;
        if (growth < leastGrowth) {
            leastGrowth = growth;
            nearest = i;
        }
    }
    // Without boxes leastGrowth is still INT64_MAX, so the first one is always added and `nearest`
    // is not used as -1. Once all boxes are taken, the one that grows least is enlarged.
    if (damageCount_ < kDamageBoxes && leastGrowth > Area(drawn) * 2)
        damage_[damageCount_++] = drawn;
    else
        damage_[nearest] = Joined(damage_[nearest], drawn);
}

Region PixelSurface::TakeDamage() {
    Region taken;
    for (int i = 0; i < damageCount_; ++i)
        taken.Union(damage_[i]);
    damageCount_ = 0;
    taken.Intersect({0, 0, width_, height_});
    return taken;
}

void PixelSurface::DropCairoSurface() {
    if (cairo_) cairo_surface_destroy(std::exchange(cairo_, nullptr));
}

} // namespace platform
