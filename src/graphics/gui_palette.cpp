/*
 * Makes and shares platform palettes, from the system's colours, a picture's colour table or the
 * application's palette. New ones come from MakePalette, which answers null for an empty list, and
 * its callers rely on that to mean no palette. A Record deletes and counts its handle only when it
 * owns it.
 */
#include "graphics/gui_palette.h"

#include "core/logging/errors.h"
#include "graphics/surface.h"
#include "platform/gdi.h"

#include <algorithm>
#include <vector>

namespace {

int liveCount = 0;
HPALETTE applicationPalette = nullptr;

HPALETTE MakePalette(const std::vector<PALETTEENTRY>& colours) {
    if (colours.empty()) return nullptr;
    // LOGPALETTE already holds one entry, so this leaves room for one more than is filled.
    std::vector<BYTE> buffer(sizeof(LOGPALETTE) + colours.size() * sizeof(PALETTEENTRY));
    auto* record = reinterpret_cast<LOGPALETTE*>(buffer.data());
    record->palVersion = 0x300;
    record->palNumEntries = static_cast<WORD>(colours.size());
    std::copy(colours.begin(), colours.end(), record->palPalEntry);
    const HPALETTE palette = CreatePalette(record);
    if (!palette) LogError(u"CreatePalette failed");
    return palette;
}

std::vector<PALETTEENTRY> ColoursOf(const BITMAPINFO& picture, int count) {
    // The colour table starts right after the header, whose length is read from biSize; the memory
    // behind it must hold `count` entries.
    const auto* table = reinterpret_cast<const RGBQUAD*>(reinterpret_cast<const BYTE*>(&picture) +
                                                         picture.bmiHeader.biSize);
    std::vector<PALETTEENTRY> colours;
    for (int i = 0; i < count; ++i)
        colours.push_back({table[i].rgbRed, table[i].rgbGreen, table[i].rgbBlue, 0});
    return colours;
}

std::vector<PALETTEENTRY> ApplicationColours() {
    std::vector<PALETTEENTRY> colours(256);
    // With no application palette no entries are read, and the empty list leads MakePalette to
    // null.
    colours.resize(GetPaletteEntries(applicationPalette, 0, 256, colours.data()));
    return colours;
}

} // namespace

struct GuiPalette::Record {
    Record(HPALETTE handle, bool isOwned) : handle(handle), isOwned(isOwned) {
        liveCount += isOwned;
    }
    ~Record() {
        if (!isOwned) return;
        DeleteObject(handle);
        --liveCount;
    }

    HPALETTE handle;
    bool isOwned;
};

GuiPalette::GuiPalette(const Surface& surface) {
    const UINT count = GetSystemPaletteEntries(surface.GetDC(), 0, 0, nullptr);
    std::vector<PALETTEENTRY> colours(count);
    GetSystemPaletteEntries(surface.GetDC(), 0, count, colours.data());
    if (const HPALETTE palette = MakePalette(colours)) *this = Owning(palette);
}

GuiPalette::GuiPalette(HPALETTE palette) : record_(std::make_shared<Record>(palette, false)) {}

GuiPalette GuiPalette::Owning(HPALETTE palette) {
    GuiPalette owner;
    if (palette) owner.record_ = std::make_shared<Record>(palette, true);
    return owner;
}

HPALETTE GuiPalette::GetHandle() const {
    return record_ ? record_->handle : nullptr;
}

int GuiPalette::LiveCount() {
    return liveCount;
}

HPALETTE CreateDIBPalette(const BITMAPINFO& picture, int& count) {
    const int bits = picture.bmiHeader.biBitCount;
    // 4 bits give 16 colours and 8 give 256; 24 give 0, so the list is empty and the application's
    // colours are used instead. The caller owns the new palette either way.
    count = bits <= 8 ? 1 << bits : 0;
    const HPALETTE own = MakePalette(ColoursOf(picture, count));
    return own ? own : MakePalette(ApplicationColours());
}

void SetApplicationPalette(HPALETTE palette) {
    applicationPalette = palette;
}
