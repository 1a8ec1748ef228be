/*
 * Keeps a picture in memory and hands out its pixels one row at a time. ReadRow asks GDI for a
 * single row in the wanted depth and puts it into row_, a buffer shared by the colour and the
 * black and white reader, so a row must be used up before the next one is read. FindContentBounds
 * goes through the rows with the colour reader, whatever kind of picture it is.
 */
#include "graphics/bitmap_capture_surface.h"

#include "core/resources/res_id.h"
#include "graphics/bitmap_header.h"
#include "graphics/display_surface.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/gui_palette.h"
#include "platform/gdi.h"
#include "texts/pictures.h"

#include <algorithm>

namespace {

// Leaves out the highest byte of a pixel, which carries no colour, so that white is recognised
// whatever that byte holds.
constexpr uint32_t kColour = 0xFFFFFF;
constexpr int kBitsInWord = 32;

// With the two colours of pictures that have a bit for each pixel.
struct RowFormat {
    // BITMAPINFO has room for one colour, but GetDIBits writes two for rows of 1 bit; without the
    // second place it would write past the end.
    BITMAPINFOHEADER header;
    RGBQUAD colours[2];
};

} // namespace

BitmapCaptureSurface::BitmapCaptureSurface(int width, int height, bool isColour)
    : MemorySurface(DisplaySurface(), width, height, isColour), width_(width), height_(height),
      isColour_(isColour), row_(static_cast<size_t>(std::max(width, 0))) {
    if (!GetDC()) throw GraphicsExportException(ResId(Texts::PictureTooLarge));
}

void BitmapCaptureSurface::ReadRow(int row, int bitsPerPixel, void* pixels) const {
    RowFormat format{};
    format.header.biSize = sizeof format.header;
    format.header.biWidth = width_;
    format.header.biHeight = -height_; // rows from the top down
    format.header.biPlanes = 1;
    format.header.biBitCount = static_cast<WORD>(bitsPerPixel);
    GetDIBits(dc_, GetBitmap().GetHandle(), static_cast<UINT>(row), 1, pixels,
              reinterpret_cast<BITMAPINFO*>(&format), DIB_RGB_COLORS);
}

std::span<const uint32_t> BitmapCaptureSurface::ReadColourRow(int row) const {
    ReadRow(row, kBitsInWord, row_.data());
    return row_;
}

std::span<const uint8_t> BitmapCaptureSurface::ReadBlackAndWhiteRow(int row) const {
    ReadRow(row, 1, row_.data());
    // Ten pixels give (10 + 7) / 8 = 2 bytes. GDI pads such a row to 4 bytes, which row_ can hold,
    // as it has 4 bytes for each pixel.
    return {reinterpret_cast<const uint8_t*>(row_.data()), static_cast<size_t>(width_ + 7) / 8};
}

void BitmapCaptureSurface::SaveAsBitmap(const DiskFile& file, int pixelsPerMetre) const {
    const HBITMAP bitmap = GetBitmap().GetHandle();
    BitmapHeader header;
    if (!header.Prepare(bitmap, GuiPalette()))
        throw GraphicsExportException(ResId(Texts::CannotWritePicture));
    BITMAPINFOHEADER& info = header.Info().bmiHeader;
    // Has to follow Prepare, which enters the resolution of the display.
    info.biXPelsPerMeter = info.biYPelsPerMeter = pixelsPerMetre;
    try {
        WriteBitmapFile(file.GetPathString(), header, bitmap, dc_);
    } catch (const Exception&) {
        throw GraphicsExportException(ResId(Texts::CannotWritePicture));
    }
}

RECT BitmapCaptureSurface::FindInkInRow(int row) const {
    const std::span<const uint32_t> pixels = ReadColourRow(row);
    const auto isInk = [](uint32_t pixel) { return (pixel & kColour) != kColour; };
    const auto first = std::ranges::find_if(pixels, isInk);
    if (first == pixels.end()) return {};
    const auto last = std::find_if(pixels.rbegin(), pixels.rend(), isInk);
    // The right edge lies behind the last ink: with ink in columns 3 to 5 the result is left 3 and
    // right 6.
    return {static_cast<LONG>(first - pixels.begin()), row, static_cast<LONG>(pixels.rend() - last),
            row + 1};
}

RECT BitmapCaptureSurface::FindContentBounds() const {
    // Starts inside out, so that the first row with ink replaces each side through min and max.
    RECT ink{width_, height_, 0, 0};
    for (int row = 0; row < height_; ++row) {
        const RECT found = FindInkInRow(row);
        if (found.left == found.right) continue;
        ink = {std::min(ink.left, found.left), std::min<LONG>(ink.top, row),
               std::max(ink.right, found.right), row + 1};
    }
    // A row with ink has a right edge of at least 1, so 0 means that none was found.
    if (ink.right == 0) return {0, 0, width_, height_};
    return {std::max(ink.left - 1, 0), std::max(ink.top - 1, 0), ink.right, ink.bottom};
}
