// Menus and accelerator tables from resources.

#include "platform/base.h"
#include "platform/menus.h"

#include <cstring>
#include <string>
#include <vector>

namespace {

// As tools/resource_formats.py writes them.
constexpr WORD kPopup = 1;
// Ends the current level, not the whole menu.
constexpr WORD kLast = 2;
constexpr WORD kSeparator = 4;
constexpr WORD kGreyed = 8;
constexpr WORD kChecked = 16;

// Copies the bytes because the position may not be aligned for Value, since texts of varying
// length lie between the fields. The caller's pointer moves on past the value.
template <typename Value>
Value Take(const std::byte*& data) {
    Value value;
    std::memcpy(&value, data, sizeof value);
    data += sizeof value;
    return value;
}

// Also consumes the closing zero, so data then stands at the next record.
std::u16string TakeText(const std::byte*& data) {
    std::u16string text;
    while (const WCHAR unit = Take<WCHAR>(data))
        text += unit;
    return text;
}

// Fills one level; an item that opens a menu is followed by that menu's items.
void FillMenu(HMENU menu, const std::byte*& data) {
    // Starting from 0 makes the loop read at least one record; each holds a WORD of flags, a DWORD
    // id and a text ending in zero.
    WORD kind = 0;
    while (!(kind & kLast)) {
        kind = Take<WORD>(data);
        UINT_PTR id = Take<DWORD>(data);
        const std::u16string text = TakeText(data);
        const bool isPlaceholder = (kind & kSeparator) && (kind & kGreyed); // of an empty menu
        // Leaves only after the whole record is read, so the level above goes on at its own next
        // item.
        if (isPlaceholder) return;
        if (kind & kPopup) {
            HMENU inner = CreatePopupMenu();
            // The position is shared by reference: when the inner menu has met its last item, this
            // level carries on right behind it.
            FillMenu(inner, data);
            // With MF_POPUP, AppendMenu expects the submenu's handle in place of the id, so the
            // stored id is read but dropped.
            id = reinterpret_cast<UINT_PTR>(inner);
        }
        const UINT flags = (kind & kPopup ? MF_POPUP : 0) | (kind & kSeparator ? MF_SEPARATOR : 0) |
                           (kind & kGreyed ? MF_GRAYED : 0) | (kind & kChecked ? MF_CHECKED : 0);
        AppendMenu(menu, flags, id, text.c_str());
    }
}

} // namespace

HMENU LoadMenu(HINSTANCE module, ResourceName name) {
    const HRSRC resource = FindResource(module, name, RT_MENU);
    const auto* data = static_cast<const std::byte*>(LockResource(LoadResource(module, resource)));
    // A resource that was not found arrives here as null through the calls above.
    if (!data) return nullptr;
    HMENU menu = CreateMenu();
    FillMenu(menu, data);
    return menu;
}

HACCEL LoadAccelerators(HINSTANCE module, ResourceName name) {
    const HRSRC resource = FindResource(module, name, RT_ACCELERATOR);
    const auto* data = static_cast<const std::byte*>(LockResource(LoadResource(module, resource)));
    if (!data) return nullptr;
    // A packed record takes 2 + 2 + 4 = 8 bytes, so 40 bytes give 5 entries.
    std::vector<ACCEL> entries(SizeofResource(module, resource) /
                               (2 * sizeof(WORD) + sizeof(DWORD)));
    for (ACCEL& entry : entries) {
        // The fields are read one by one because the packed widths differ from those of ACCEL: the
        // flags narrow to a BYTE and the command to a WORD.
        entry.fVirt = static_cast<BYTE>(Take<WORD>(data));
        entry.key = Take<WORD>(data);
        entry.cmd = static_cast<WORD>(Take<DWORD>(data));
    }
    return CreateAcceleratorTable(entries.data(), static_cast<int>(entries.size()));
}
