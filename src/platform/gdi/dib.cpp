/*
 * Converts rows between the packed layouts of DIBs and opaque 32-bit pixels. DibFormat takes a
 * header apart and judges it; ReadRow and WriteRow check nothing, so IsReadable or IsWritable has
 * to be asked first. ReadDib goes the whole way for a picture: it checks the format, copies the
 * colour table and then reads row by row.
 */
#include "platform/gdi/dib.h"

#include "platform/gdi/pixel_surface.h"

#include <cstring>

namespace platform {
namespace {

constexpr int kGreatestSide = 1 << 16;
// Needed besides the limit on sides: 65536 by 65536 would pass that one with 16 times this area.
constexpr int64_t kGreatestArea = int64_t{1} << 28; // a gigabyte of pixels
constexpr uint32_t kOpaque = 0xFF000000;

uint32_t PixelOf(const RGBQUAD& c) {
    return kOpaque | c.rgbRed << 16 | c.rgbGreen << 8 | c.rgbBlue;
}

uint32_t PixelOf555(unsigned value) {
    // Repeating the top bits below fills the whole range: 31 becomes 248 + 7 = 255, 16 becomes 132
    // and 0 stays 0.
    const auto widened = [](unsigned five) { return five << 3 | five >> 2; };
    return kOpaque | widened(value >> 10 & 31) << 16 | widened(value >> 5 & 31) << 8 |
           widened(value & 31);
}

} // namespace

DibFormat::DibFormat(const BITMAPINFOHEADER& header)
    : width_(header.biWidth), height_(header.biHeight), bits_(header.biBitCount),
      isTopDown_(header.biHeight < 0), isCompressed_(header.biCompression != BI_RGB) {
    // The smallest LONG has no positive counterpart; it becomes height 0, which IsReadable
    // refuses.
    if (isTopDown_) height_ = header.biHeight == INT32_MIN ? 0 : -header.biHeight;
}

bool DibFormat::IsReadable() const {
    const bool isKnown =
        bits_ == 1 || bits_ == 4 || bits_ == 8 || bits_ == 16 || bits_ == 24 || bits_ == 32;
    return isKnown && !isCompressed_ && width_ > 0 && height_ > 0 && width_ <= kGreatestSide &&
           height_ <= kGreatestSide && int64_t{width_} * height_ <= kGreatestArea;
}

bool DibFormat::IsWritable() const {
    return IsReadable() && (bits_ == 1 || bits_ == 24 || bits_ == 32);
}

void DibFormat::ReadRow(const BYTE* packed, const RGBQUAD* colours, uint32_t* pixels) const {
    for (int x = 0; x < width_; ++x) {
        if (bits_ <= 8) {
            const int bit = x * bits_;
            // The leftmost pixel sits in the highest bits. At 4 bits, x = 3 starts at bit 12, so
            // it is in byte 1 with a shift of 0, the low half.
            const int shift = 8 - bits_ - bit % 8;
            pixels[x] = PixelOf(colours[packed[bit / 8] >> shift & ((1 << bits_) - 1)]);
        } else if (bits_ == 16) {
            pixels[x] = PixelOf555(packed[2 * x] | packed[2 * x + 1] << 8);
        } else {
            const BYTE* p = packed + x * (bits_ / 8);
            // Blue comes first in memory. The fourth byte of a 32-bit pixel is ignored and the
            // result made opaque.
            pixels[x] = kOpaque | p[2] << 16 | p[1] << 8 | p[0];
        }
    }
}

void DibFormat::WriteRow(const uint32_t* pixels, BYTE* packed) const {
    // One-bit pixels are or-ed in below and need a cleared row; bytes that no pixel fills also end
    // up 0.
    std::memset(packed, 0, RowSize());
    for (int x = 0; x < width_; ++x) {
        const uint32_t pixel = pixels[x];
        if (bits_ == 1) {
            // Green alone decides: pure green turns white, while pure red and pure blue turn
            // black.
            const bool isWhite = (pixel >> 8 & 0xFF) >= 128;
            packed[x / 8] |= isWhite << (7 - x % 8);
            continue;
        }
        BYTE* p = packed + x * (bits_ / 8);
        p[0] = static_cast<BYTE>(pixel);
        p[1] = static_cast<BYTE>(pixel >> 8);
        p[2] = static_cast<BYTE>(pixel >> 16);
    }
}

const RGBQUAD* ColourTable(const BITMAPINFO& info) {
    // Goes by the header's own size, so a header longer than BITMAPINFOHEADER still leads to its
    // table.
    return reinterpret_cast<const RGBQUAD*>(reinterpret_cast<const BYTE*>(&info) +
                                            info.bmiHeader.biSize);
}

bool ReadDib(const BITMAPINFO& info, const void* bits, PixelSurface& picture) {
    const DibFormat format(info.bmiHeader);
    if (!bits || !format.IsReadable()) return false;
    // Tables may be shorter than the bits could count to: the missing colours are black.
    RGBQUAD colours[256] = {};
    if (info.bmiHeader.biBitCount <= 8) {
        const DWORD possible = 1u << info.bmiHeader.biBitCount;
        const DWORD used = info.bmiHeader.biClrUsed;
        // A count of 0 means a full table, and a greater one than the bits can address is cut,
        // which keeps the copy within the array. At 4 bits, 0 and 300 both give 16, and 10 stays
        // 10.
        const DWORD count = used == 0 || used > possible ? possible : used;
        std::memcpy(colours, ColourTable(info), count * sizeof(RGBQUAD));
    }
    // Reached only after the checks, so a refused DIB leaves the caller's picture as it was.
    picture = PixelSurface(format.Width(), format.Height());
    const BYTE* rows = static_cast<const BYTE*>(bits);
    for (int y = 0; y < format.Height(); ++y)
        format.ReadRow(rows + format.RowSize() * format.PackedRow(y), colours, picture.Row(y));
    return true;
}

} // namespace platform
