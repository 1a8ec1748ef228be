/*
 * Creates bitmaps, converts them to packed rows and copies pictures between device contexts. The
 * stretching calls turn their boxes into a PicturePlacement: MakeSide orders each side, Place
 * pairs target and source, and the context's drawing target does the rest. BitBlt is a StretchBlt
 * with equal sizes, and TransparentBlt mixes its pixels in a temporary bitmap between two BitBlts.
 * Callers count in units while a surface may hold more pixels, so boxes and rows are converted
 * before pixels are read. GetDIBits and StretchBlt also call TakeSharedBits on the bitmap they
 * read before looking at its pixels.
 */
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/pixel_target.h"
#include "platform/resource_pictures.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace platform;

namespace {

// A side of a picture box, which runs backwards when its extent is negative.
struct Side {
    // The lower end, which belongs to the side; the upper end does not. The direction is kept
    // apart, so the ends stay in order.
    int from;
    int to;
    bool isBackward;
};

// A start of 10 with an extent of -4 covers 6 to 10 and runs backwards.
Side MakeSide(int start, int extent) {
    return extent < 0 ? Side{start + extent, start, true} : Side{start, start + extent, false};
}

PicturePlacement Place(const Side& x, const Side& y, const Side& sourceX, const Side& sourceY,
                       int stretchMode) {
    // A picture is mirrored when just one of its two sides runs backwards; if both do, the effects
    // cancel out.
    return {{x.from, y.from, x.to, y.to},
            {sourceX.from, sourceY.from, sourceX.to, sourceY.to},
            x.isBackward != sourceX.isBackward,
            y.isBackward != sourceY.isBackward,
            stretchMode == HALFTONE};
}

// A copy of the part that a placement reads: the picture may be the target itself.
PixelSurface CopyOfSource(const PixelSurface& picture, PicturePlacement& placement) {
    const RECT wanted = placement.source;
    PixelSurface copy(wanted.right - wanted.left, wanted.bottom - wanted.top);
    // The copy is as large as the wanted box, but only what lies inside the picture is copied, to
    // its own place: if the box starts at -3, column 0 of the picture goes to column 3 of the
    // copy.
    const int left = std::max(wanted.left, 0);
    const int right = std::min(wanted.right, picture.Width());
    for (int y = std::max(wanted.top, 0); y < std::min(wanted.bottom, picture.Height()); ++y)
        if (left < right)
            std::copy(picture.Row(y) + left, picture.Row(y) + right,
                      copy.Row(y - wanted.top) + left - wanted.left);
    // The placement has to follow, as it will be used with the copy, whose first pixel is the
    // corner of the old box.
    placement.source = {0, 0, copy.Width(), copy.Height()};
    return copy;
}

// Bitmaps for the screen are as dense as it is.
PixelScale ScaleFor(HDC dc) {
    if (dc->device.isPrinter || (dc->bitmap && dc->bitmap->isMonochrome)) return PixelScale();
    const auto* pixels = dynamic_cast<const PixelTarget*>(dc->target.get());
    // A target without pixels of its own gets the plain scale, and a context without any target
    // that of the screen.
    return pixels ? pixels->Surface().Scale() : dc->target ? PixelScale() : ScreenScale();
}

// Each end is converted by itself, so two sides that meet in units still meet in pixels.
Side ToPixels(const Side& side, PixelScale scale) {
    return {scale.ToPixels(side.from), scale.ToPixels(side.to), side.isBackward};
}

HBITMAP MakeBitmap(const BITMAPINFO& info, const void* bits) {
    PixelSurface picture;
    return ReadDib(info, bits, picture) ? new BitmapObject(std::move(picture)) : nullptr;
}

} // namespace

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height) {
    BITMAPINFOHEADER header{};
    header.biWidth = width;
    header.biHeight = height;
    header.biBitCount = 32;
    // The header exists just to have DibFormat check the size. It would accept a negative height
    // as a picture with its top row first, so that is ruled out here.
    if (!dc || height < 0 || !DibFormat(header).IsReadable()) return nullptr;
    return new BitmapObject({width, height}, ScaleFor(dc), dc->bitmap && dc->bitmap->isMonochrome);
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT, void** bits, HANDLE, DWORD) {
    // IsWritable also lets 1 bit through, which the lower bound of 24 takes out: sections have 24
    // or 32 bits.
    const bool isPossible =
        info && info->bmiHeader.biBitCount >= 24 && DibFormat(info->bmiHeader).IsWritable();
    HBITMAP bitmap = isPossible ? new BitmapObject(info->bmiHeader) : nullptr;
    // Set on failure too, so the caller finds null there instead of an old pointer.
    if (bits) *bits = bitmap ? bitmap->SharedBits() : nullptr;
    return bitmap;
}

HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD flags, const void* bits,
                       const BITMAPINFO* info, UINT) {
    if (!header) return nullptr;
    // With CBM_INIT the size comes from info, which describes the bits, and the header's size is
    // not used. Without it the header gives the size, less the sign of its height, which
    // CreateCompatibleBitmap would refuse.
    if (flags & CBM_INIT) return info ? MakeBitmap(*info, bits) : nullptr;
    return CreateCompatibleBitmap(dc, header->biWidth, std::abs(header->biHeight));
}

void FitToScreen(HBITMAP bitmap, const BITMAPINFOHEADER& header) {
    constexpr int kOrdinary = 3780;
    // Rounded to the nearest whole multiple: 7560 gives 2, and so does 7000, as (7000 + 1890) /
    // 3780 is 2. A header that leaves the density at 0 counts as 1.
    const int density = std::max((header.biXPelsPerMeter + kOrdinary / 2) / kOrdinary, 1);
    if (!bitmap) return;
    // The picture's own density is noted first, because the comparison below goes by it; pixels
    // are converted only if the screen's differs.
    bitmap->pixels.SetScale(PixelScale(density));
    if (bitmap->pixels.Scale() != ScreenScale()) bitmap->pixels = bitmap->pixels.At(ScreenScale());
}

int GetDIBits(HDC, HBITMAP bitmap, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info, UINT) {
    if (!bitmap || !info) return 0;
    BITMAPINFOHEADER& header = info->bmiHeader;
    // A bit count of 0 asks what the bitmap is like. The header is filled in, and the call then
    // goes on as if the caller had asked for that format.
    if (header.biBitCount == 0) {
        header.biWidth = bitmap->pixels.Units().cx;
        header.biHeight = bitmap->pixels.Units().cy;
        header.biPlanes = 1;
        header.biBitCount = static_cast<WORD>(bitmap->bitsPerPixel);
        header.biCompression = BI_RGB;
    }
    const DibFormat format(header);
    // The width has to match in units. The height need not, as the loop below stops at the
    // bitmap's last row.
    if (!format.IsWritable() || format.Width() != bitmap->pixels.Units().cx) return 0;
    header.biSizeImage = static_cast<DWORD>(format.Size());
    if (header.biBitCount == 1) {
        const RGBQUAD blackAndWhite[] = {{0, 0, 0, 0}, {255, 255, 255, 0}};
        // Bit 0 means black and 1 white. The table lies in the caller's own record, which must
        // have room for two colours after the header.
        std::memcpy(const_cast<RGBQUAD*>(ColourTable(*info)), blackAndWhite, sizeof blackAndWhite);
    }
    if (!bits) return format.Height();

    bitmap->TakeSharedBits();
    // Rows are asked for in units, so a denser bitmap is converted first. This variable owns the
    // result while the reference below points to it, and stays empty otherwise.
    const PixelSurface inUnits =
        bitmap->pixels.Scale().IsOne() ? PixelSurface() : bitmap->pixels.At(PixelScale());
    const PixelSurface& pixels = bitmap->pixels.Scale().IsOne() ? bitmap->pixels : inUnits;
    const int height = pixels.Height();
    const bool isTopDown = header.biHeight < 0;
    int copied = 0;
    for (; copied < static_cast<int>(std::min<UINT>(rows, INT32_MAX)); ++copied) {
        // Wide enough that a large first row plus the count cannot overflow before it is compared
        // with the height.
        const int64_t row = int64_t{firstRow} + copied;
        if (row >= height) break;
        // Rows are counted in packed order: of 10 rows with the bottom one first, row 0 is the
        // picture's row 9. The buffer begins with the first row asked for, not with the picture's.
        format.WriteRow(pixels.Row(static_cast<int>(isTopDown ? row : height - 1 - row)),
                        static_cast<BYTE*>(bits) + format.RowSize() * static_cast<size_t>(copied));
    }
    return copied;
}

int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY,
                  int sourceWidth, int sourceHeight, const void* bits, const BITMAPINFO* info, UINT,
                  DWORD operation) {
    DrawingAccess target(dc);
    PixelSurface picture;
    if (!target || !info || !ReadDib(*info, bits, picture)) return 0;
    // Source rows count from the bottom of a picture whose bottom row comes first.
    Side rows = MakeSide(sourceY, sourceHeight);
    // In a picture 100 rows high, rows 0 to 20 from the bottom are rows 80 to 100 from the top.
    // The direction stays as it was, since turning the count round does not mirror the picture.
    if (info->bmiHeader.biHeight > 0)
        rows = {picture.Height() - rows.to, picture.Height() - rows.from, rows.isBackward};
    const POINT corner = dc->ToDevice(x, y);
    const PicturePlacement placement =
        Place(MakeSide(corner.x, width), MakeSide(corner.y, height), MakeSide(sourceX, sourceWidth),
              rows, dc->state.stretchMode);
    target->DrawPicture(picture, placement, operation, ColourOf(dc->state.brush->colour));
    // The answer is the height of the picture read, not the number of rows drawn.
    return picture.Height();
}

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation) {
    if (!source) return PatBlt(dc, x, y, width, height, operation);
    return StretchBlt(dc, x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation) {
    DrawingAccess target(dc);
    // Pixels can be read from a PixelTarget alone, so a source such as a printed page makes the
    // call fail.
    const auto* pixels = source ? dynamic_cast<const PixelTarget*>(source->target.get()) : nullptr;
    if (!target || !pixels) return FALSE;
    if (source->bitmap && source != dc) source->bitmap->TakeSharedBits();
    const POINT corner = dc->ToDevice(x, y);
    const POINT sourceCorner = source->ToDevice(sourceX, sourceY);
    const POINT origin = pixels->Origin();
    const PixelScale scale = pixels->Surface().Scale();
    // The origin is added while the numbers are still units, before the source sides become
    // pixels. The target sides stay in the context's device pixels.
    PicturePlacement placement = Place(
        MakeSide(corner.x, width), MakeSide(corner.y, height),
        ToPixels(MakeSide(sourceCorner.x + origin.x, sourceWidth), scale),
        ToPixels(MakeSide(sourceCorner.y + origin.y, sourceHeight), scale), dc->state.stretchMode);
    const uint32_t brush = ColourOf(dc->state.brush->colour);
    const auto* own = dynamic_cast<const PixelTarget*>(dc->target.get());
    // Surfaces are compared, not contexts. Drawing a surface onto itself could read pixels that
    // the same call has already overwritten, so the source is copied first.
    if (own && &own->Surface() == &pixels->Surface()) {
        const PixelSurface copy = CopyOfSource(pixels->Surface(), placement);
        target->DrawPicture(copy, placement, operation, brush);
    } else {
        target->DrawPicture(pixels->Surface(), placement, operation, brush);
    }
    return TRUE;
}

BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX,
                    int sourceY, int sourceWidth, int sourceHeight, COLORREF transparent) {
    const auto* pixels = source ? dynamic_cast<const PixelTarget*>(source->target.get()) : nullptr;
    if (!dc || !pixels || width <= 0 || height <= 0 || sourceWidth <= 0 || sourceHeight <= 0)
        return FALSE;
    // What is there now shows through the transparent pixels.
    HDC result = CreateCompatibleDC(dc);
    // May have more pixels than width times height, as it takes the density of the target, so the
    // loops below run over its pixels.
    const HBITMAP picture = CreateCompatibleBitmap(dc, width, height);
    SelectObject(result, picture);
    BitBlt(result, 0, 0, width, height, dc, x, y, SRCCOPY);
    const uint32_t invisible = ColourOf(transparent);
    const POINT corner = source->ToDevice(sourceX, sourceY);
    const int rows = picture ? picture->pixels.Height() : 0;
    const int columns = picture ? picture->pixels.Width() : 0;
    for (int row = 0; row < rows; ++row) {
        // The middle of each result row is looked up in the source: with 10 source rows over 20
        // result rows, rows 0 and 1 fall 0.25 and 0.75 below the corner. Columns work the same
        // way.
        const double fromY = corner.y + (row + 0.5) * sourceHeight / rows;
        for (int column = 0; column < columns; ++column) {
            const double fromX = corner.x + (column + 0.5) * sourceWidth / columns;
            const uint32_t pixel = pixels->PixelAt(fromX, fromY);
            // ColourOf leaves the top byte 0, so the comparison has to come before that byte is
            // filled. Where PixelAt answers ~0u, the background stays as well.
            if (pixel != ~0u && pixel != invisible)
                picture->pixels.Row(row)[column] = pixel | 0xFF000000;
        }
    }
    BitBlt(dc, x, y, width, height, result, 0, 0, SRCCOPY);
    // Deleting the context ends its hold on the picture, and DeleteObject then gives up the
    // holder's reference. If no picture could be made, the handle is null and DeleteObject does
    // nothing.
    DeleteDC(result);
    DeleteObject(picture);
    return picture != nullptr;
}
