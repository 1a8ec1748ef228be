/*
 * Keeps each bitmap as pixels to draw on and, for DIB sections, a second packed buffer whose
 * address callers hold. TakeSharedBits copies that buffer into the pixels before a use and
 * GiveSharedBits copies them back after it; for other bitmaps both do nothing.
 */
#include "platform/gdi/bitmap_object.h"

#include <utility>

using namespace platform;

BitmapObject::BitmapObject(SIZE units, PixelScale scale, bool isMonochrome)
    : GdiObject(OBJ_BITMAP), pixels(units, scale, 0xFF000000), isMonochrome(isMonochrome),
      bitsPerPixel(isMonochrome ? 1 : 32) {}

BitmapObject::BitmapObject(PixelSurface picture)
    : GdiObject(OBJ_BITMAP), pixels(std::move(picture)) {}

BitmapObject::BitmapObject(const BITMAPINFOHEADER& header)
    : GdiObject(OBJ_BITMAP), bitsPerPixel(header.biBitCount), sharedFormat_(header) {
    pixels = PixelSurface(sharedFormat_.Width(), sharedFormat_.Height());
    sharedBits_ = std::make_unique<BYTE[]>(sharedFormat_.Size());
}

BitmapObject& BitmapObject::Initial() {
    // Made on first use and never destroyed, so references to it stay good until the program ends.
    static BitmapObject* const initial = [] {
        auto* made = new BitmapObject({1, 1}, PixelScale(), true);
        made->MakeStock();
        return made;
    }();
    return *initial;
}

void BitmapObject::TakeSharedBits() {
    if (!sharedBits_) return;
    // No colour table is passed, so the shared format must have more than 8 bits per pixel.
    for (int y = 0; y < pixels.Height(); ++y)
        sharedFormat_.ReadRow(sharedBits_.get() +
                                  sharedFormat_.RowSize() * sharedFormat_.PackedRow(y),
                              nullptr, pixels.Row(y));
}

void BitmapObject::GiveSharedBits() {
    if (!sharedBits_) return;
    // WriteRow clears each row first, so the fourth byte of a 32-bit pixel comes back as 0,
    // whatever the caller had put there.
    for (int y = 0; y < pixels.Height(); ++y)
        sharedFormat_.WriteRow(pixels.Row(y), sharedBits_.get() + sharedFormat_.RowSize() *
                                                                      sharedFormat_.PackedRow(y));
}
