/*
 * Manages the GDI bitmaps of one picture in its different looks, which come from a resource or are
 * computed from an array of colours. GetMemoryDC is the centre: it makes the device context of a
 * look when first asked, builds the bitmap if there are colours for it, and keeps both in `looks`
 * for later calls. GetBits goes through it, while SaveAs works on the first look alone and loads a
 * resource picture just for the time of writing.
 */
#include "graphics/bitmap_data.h"

#include "core/files/stream.h"
#include "core/logging/errors.h"
#include "graphics/bitmap_header.h"
#include "graphics/measuring_context.h"
#include "graphics/window_exception.h"
#include "platform/base.h"
#include "platform/gdi.h"
#include "platform/resource_pictures.h"

#include <algorithm>

namespace {

constexpr int kPixelsPerMetre = 3000;

// The height is positive, which in a DIB means that the bottom row comes first; MakeLook places
// its rows accordingly.
BITMAPINFOHEADER Header24(int width, int height) {
    BITMAPINFOHEADER header{};
    header.biSize = sizeof header;
    header.biWidth = width;
    header.biHeight = height;
    header.biPlanes = 1;
    header.biBitCount = 24;
    header.biXPelsPerMeter = header.biYPelsPerMeter = kPixelsPerMetre;
    return header;
}

// Rows of a DIB end on a multiple of 4 bytes: 5 pixels take 15 bytes and get 16.
size_t Stride24(int width) {
    return (static_cast<size_t>(width) * 3 + 3) / 4 * 4;
}

// Squeezes 0 to 255 into 204 to 255, so black turns light grey and white stays: 100 gives 255 -
// 3100 / 100 = 224.
int Faded(int part) {
    return 255 - (5100 - 20 * part) / 100;
}

// Scales the distance from white: 200 at 200 percent becomes 255 - 110 = 145. The limit of 255
// keeps dark parts from going below 0, as with 100, whose distance of 155 would double to 310.
int Tinted(int part, int percent) {
    return 255 - std::min(255, (255 - part) * percent / 100);
}

GuiColor ColourInLook(GuiColor colour, BitmapLook look) {
    const int red = colour >> 16 & 0xFF, green = colour >> 8 & 0xFF, blue = colour & 0xFF;
    const auto joined = [](int r, int g, int b) {
        return static_cast<GuiColor>(r << 16 | g << 8 | b);
    };
    switch (look) {
    case BitmapLook::Faded:
        return joined(Faded(red), Faded(green), Faded(blue));
    case BitmapLook::Tinted:
        // Red and green get darker and blue lighter, so a grey of 200 in each part becomes 145,
        // 145, 239.
        return joined(Tinted(red, 200), Tinted(green, 200), Tinted(blue, 30));
    case BitmapLook::Picture:
        break;
    }
    return colour;
}

} // namespace

BitmapData::~BitmapData() {
    for (Look& look : looks)
        Unload(look, ownsBitmaps);
}

void BitmapData::Unload(Look& look, bool deletesBitmap) {
    // The context goes first, because GDI doesn't delete a bitmap that is still selected into one.
    if (look.dc) DeleteDC(look.dc);
    if (look.bitmap && deletesBitmap) DeleteObject(look.bitmap);
    // Cleared handles make GetMemoryDC start afresh and keep the destructor from deleting them
    // twice.
    look = {};
}

void BitmapData::Load() {
    looks[0].bitmap = LoadBitmapResource(resource, palette);
    if (!looks[0].bitmap)
        ReportWindowFailure(String(u"Could not load bitmap ") + String(resource.Number()));
}

void BitmapData::GetSize(int& outWidth, int& outHeight) {
    if (colours) {
        // Worked out anew at each call from the array: 12 colours at a width of 4 make 3 rows. The
        // width has to be set beforehand.
        height = width > 0 ? colours->Count() / width : 0;
    } else if (width < 0) {
        // Asked of GDI once, since the width is no longer negative afterwards, even if the call
        // fails and leaves 0.
        BITMAP bitmap{};
        GetObject(looks[0].bitmap, sizeof bitmap, &bitmap);
        width = bitmap.bmWidth;
        height = bitmap.bmHeight;
    }
    outWidth = width;
    outHeight = height;
}

HDC BitmapData::GetMemoryDC(const Surface& surface, BitmapLook look) {
    Look& entry = looks[static_cast<int>(look)];
    if (entry.dc) return entry.dc;
    entry.dc = CreateCompatibleDC(surface.GetDC());
    // MakeLook needs the new context, so the bitmap can't be made before it.
    if (!entry.bitmap && colours) entry.bitmap = MakeLook(entry.dc, look);
    if (entry.bitmap) SelectObject(entry.dc, entry.bitmap);
    return entry.dc;
}

HBITMAP BitmapData::MakeLook(HDC dc, BitmapLook look) {
    int columns = 0, rows = 0;
    GetSize(columns, rows);
    BITMAPINFO info{Header24(columns, rows), {}};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(dc, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    // From here on the destructor deletes the bitmaps along with the contexts.
    ownsBitmaps = true;
    for (int y = 0; bitmap && y < rows; ++y) {
        // The bottom row comes first.
        BYTE* pixel =
            static_cast<BYTE*>(bits) + Stride24(columns) * static_cast<size_t>(rows - 1 - y);
        for (int x = 0; x < columns; ++x) {
            // A 24-bit DIB stores blue, green, red, which is the colour's lowest byte first.
            const GuiColor colour = ColourInLook((*colours)[x + columns * y], look);
            *pixel++ = static_cast<BYTE>(colour);
            *pixel++ = static_cast<BYTE>(colour >> 8);
            *pixel++ = static_cast<BYTE>(colour >> 16);
        }
    }
    return bitmap;
}

std::vector<BYTE> BitmapData::GetBits(const Surface& surface, BitmapLook look,
                                      BITMAPINFOHEADER& header) {
    // Called before the bitmap is read from `looks`, since this may be what creates it.
    const HDC dc = GetMemoryDC(surface, look);
    int columns = 0, rows = 0;
    GetSize(columns, rows);
    header = Header24(columns, rows);
    header.biSizeImage = static_cast<DWORD>(Stride24(columns) * static_cast<size_t>(rows));
    std::vector<BYTE> bits(header.biSizeImage);
    BITMAPINFO info{header, {}};
    const int copied = GetDIBits(dc, looks[static_cast<int>(look)].bitmap, 0,
                                 static_cast<UINT>(rows), bits.data(), &info, DIB_RGB_COLORS);
    // An empty result tells the caller that GDI copied no rows.
    if (copied == 0) bits.clear();
    return bits;
}

void BitmapData::SaveAs(const Surface& surface, const String& path) {
    if (isFromResource && !looks[0].bitmap) Load();
    BitmapHeader header;
    if (!header.Prepare(looks[0].bitmap, palette)) return;
    WriteBitmapFile(path, header, looks[0].bitmap, surface.GetDC());
    if (isFromResource) Unload(looks[0], true); // loaded again when it is next needed
}

HBITMAP LoadBitmapResource(const ResId& id, GuiPalette& palette) {
    // Keeps an older error code from being logged as the reason for a failure here.
    SetLastError(0);
    const auto module = static_cast<HMODULE>(id.Module());
    const HRSRC found = FindResource(module, id.Number(), RT_BITMAP);
    if (!found) {
        LogErrorf(u"FindResource failed for resource bitmap %x", id.Number());
        return nullptr;
    }
    const auto* info = static_cast<const BITMAPINFO*>(LockResource(LoadResource(module, found)));
    if (!info) {
        LogErrorf(u"LoadResource failed for resource bitmap %x", id.Number());
        return nullptr;
    }
    int colours = 0;
    palette = GuiPalette::Owning(CreateDIBPalette(*info, colours));
    // A header may leave biClrUsed at 0; then the count from CreateDIBPalette applies. With a
    // header of 40 bytes and 256 colours of 4 bytes, the pixels start at byte 1064.
    const size_t tableSize =
        (info->bmiHeader.biClrUsed ? info->bmiHeader.biClrUsed : static_cast<size_t>(colours)) *
        sizeof(RGBQUAD);
    const BYTE* bits = reinterpret_cast<const BYTE*>(info) + info->bmiHeader.biSize + tableSize;
    const MeasuringContext screen(nullptr);
    const HBITMAP bitmap =
        CreateDIBitmap(screen.GetDC(), &info->bmiHeader, CBM_INIT, bits, info, DIB_RGB_COLORS);
    if (!bitmap)
        LogErrorf(u"CreateDIBitmap failed for resource bitmap %x; last error = %d", id.Number(),
                  static_cast<int>(GetLastError()));
    FitToScreen(bitmap, info->bmiHeader);
    return bitmap;
}
