// Cursors and icons: the system's own shapes and pictures from resources, each made once.

#include "platform/base.h"

#include <cstring>
#include <map>
#include <memory>

#include "platform/base/module_table.h"
#include "platform/base/standard_icon.h"
#include "platform/window/cursor_object.h"

namespace {

// Copied byte for byte from the start of the resource, so the order and widths of the fields are
// its format: 12 bytes, with the pixels right behind them.
struct PictureHead {
    WORD spotX;
    WORD spotY;
    WORD width;
    WORD height;
    DWORD density;
};

// Takes bytes in the order blue, green, red, alpha and gives 0xAARRGGBB. Adding 127 rounds to the
// nearest value: colour 201 at alpha 128 is 25728 / 255, about 100.9, and becomes 101.
uint32_t Premultiplied(const BYTE* bgra) {
    const uint32_t alpha = bgra[3];
    const auto scaled = [&](BYTE colour) { return (colour * alpha + 127) / 255; };
    return alpha << 24 | scaled(bgra[2]) << 16 | scaled(bgra[1]) << 8 | scaled(bgra[0]);
}

std::unique_ptr<CursorObject> Unpack(const std::byte* data, uint32_t size) {
    PictureHead head;
    std::memcpy(&head, data, sizeof head);
    // Density multiplies both directions: a 32 by 32 picture of density 2 holds 64 * 64 = 4096
    // pixels, 16384 bytes.
    const size_t count = size_t{head.width} * head.height * head.density * head.density;
    if (size < sizeof head + count * 4) return nullptr;
    auto cursor = std::make_unique<CursorObject>();
    cursor->width = head.width;
    cursor->height = head.height;
    cursor->density = static_cast<int>(head.density);
    cursor->hotspot = {head.spotX, head.spotY};
    const auto* bytes = reinterpret_cast<const BYTE*>(data + sizeof head);
    cursor->pixels.reserve(count);
    for (size_t i = 0; i < count; ++i)
        cursor->pixels.push_back(Premultiplied(bytes + 4 * i));
    return cursor;
}

// The number is set after drawing, because the drawn icon is assigned over the whole object. A
// standard cursor gets no pixels here, only its number.
std::unique_ptr<CursorObject> MakeStandard(int type, int number) {
    auto cursor = std::make_unique<CursorObject>();
    if (type == RT_ICON) *cursor = platform::DrawStandardIcon(number);
    cursor->standard = static_cast<WORD>(number);
    return cursor;
}

// Shared by all who load it, so that handles can be compared; never destroyed.
HCURSOR Load(HINSTANCE module, int type, ResourceName name) {
    // The type is part of the key, so a cursor and an icon of the same number stay apart. The maps
    // hold pointers, so handles stay valid as they grow.
    static auto& standard = *new std::map<std::pair<int, int>, std::unique_ptr<CursorObject>>;
    static auto& loaded = *new std::map<const ResourceEntry*, std::unique_ptr<CursorObject>>;
    if (!module && name.Number() >= IDI_APPLICATION) {
        auto& cursor = standard[{type, name.Number()}];
        if (!cursor) cursor = MakeStandard(type, name.Number());
        return cursor.get();
    }
    const ResourceEntry* entry = FindResource(module, name, type);
    if (!entry) return nullptr;
    auto& cursor = loaded[entry];
    // Data that cannot be unpacked leaves a null entry, so the next load tries again.
    if (!cursor) cursor = Unpack(ModuleTable::Get().ResourceData(entry), entry->size);
    return cursor.get();
}

} // namespace

HCURSOR LoadCursor(HINSTANCE module, ResourceName name) {
    return Load(module, RT_CURSOR, name);
}

HICON LoadIcon(HINSTANCE module, ResourceName name) {
    return Load(module, RT_ICON, name);
}

// Loaded ones are shared and stay.
BOOL DestroyIcon(HICON icon) {
    return icon != nullptr;
}

// Frees nothing, since others may hold the same handle; the answer only tells whether there was
// one.
BOOL DestroyCursor(HCURSOR cursor) {
    return cursor != nullptr;
}
