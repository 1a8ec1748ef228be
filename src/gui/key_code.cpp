#include "gui/key_code.h"

#include "core/text/utf16_string.h"
#include "platform/window.h"

namespace {

struct KeyName {
    const WChar* platform;
    const WChar* shown;
};
constexpr KeyName kKeyNames[] = {
    {u"CTRL", u"Ctrl"},
    {u"SHIFT", u"Shift"},
    {u"ALT", u"Alt"},
    {u"BACKSPACE", u"Backspace"},
    {u"TAB", u"Tab"},
    {u"UP", u"Up"},
    {u"DOWN", u"Down"},
    {u"PGUP", u"Page Up"},
    {u"PGDOWN", u"Page Down"},
    {u"LEFT", u"Left"},
    {u"RIGHT", u"Right"},
    {u"HOME", u"Home"},
    {u"END", u"End"},
    {u"ESC", u"Esc"},
    {u"SPACE", u"Space"},
    {u"ENTER", u"Enter"},
    {u"NUM 0", u"Num 0"},
    {u"NUM 1", u"Num 1"},
    {u"NUM 2", u"Num 2"},
    {u"NUM 3", u"Num 3"},
    {u"NUM 4", u"Num 4"},
    {u"NUM 5", u"Num 5"},
    {u"NUM 6", u"Num 6"},
    {u"NUM 7", u"Num 7"},
    {u"NUM 8", u"Num 8"},
    {u"NUM 9", u"Num 9"},
    {u"NUM DECIMAL", u"Num decimal"},
    {u"NUM ENTER", u"Num enter"},
    {u"NUMMULT", u"Num *"},
    {u"NUM PLUS", u"Num +"},
    {u"NUM SUB", u"Num -"},
    {u"NUM DIVIDE", u"Num /"},
    {u"INSERT", u"Insert"},
    {u"CAPSLOCK", u"Caps lock"},
    {u"SCROLL LOCK", u"Scroll lock"},
};

constexpr LPARAM kExtendedInMessage = 1 << 24;

uint32_t IfHeld(int key, uint32_t modifier) {
    return GetKeyState(key) < 0 ? modifier : 0;
}

uint32_t ExtendedOf(LPARAM keyData) {
    return keyData & kExtendedInMessage ? KeyCode::kExtended : 0;
}

} // namespace

KeyCode KeyCode::FromKeyMessage(WPARAM key, LPARAM keyData) {
    return KeyCode((static_cast<uint32_t>(key) & kKeyMask) | IfHeld(VK_SHIFT, kShift) |
                   IfHeld(VK_CONTROL, kCtrl) | IfHeld(VK_MENU, kAlt) | ExtendedOf(keyData));
}

KeyCode KeyCode::FromScanCode(LPARAM keyData) {
    const UINT scanCode = static_cast<UINT>(keyData >> 16) & 0xFF;
    return KeyCode((MapVirtualKey(scanCode, MAPVK_VSC_TO_VK) & kKeyMask) |
                   IfHeld(VK_SHIFT, kShift) | IfHeld(VK_CONTROL, kCtrl) | ExtendedOf(keyData));
}

KeyCode KeyCode::ModifiersOfMouse(WPARAM mouseFlags) {
    return KeyCode((mouseFlags & MK_SHIFT ? kShift : 0) | (mouseFlags & MK_CONTROL ? kCtrl : 0) |
                   IfHeld(VK_MENU, kAlt));
}

String KeyCode::GetKeyName(int key, bool isExtended) {
    const UINT scanCode = MapVirtualKey(static_cast<UINT>(key), MAPVK_VK_TO_VSC);
    const LPARAM keyData =
        static_cast<LPARAM>(scanCode) << 16 | (isExtended ? kExtendedInMessage : 0);
    WChar name[256];
    const int length = GetKeyNameText(static_cast<LONG>(keyData), name, 256);
    if (length <= 0) return String();
    const TextRef found(name, length);
    for (const KeyName& each : kKeyNames)
        if (String(each.platform).Equals(found)) return each.shown;
    return String(found);
}

String KeyCode::ToString() const {
    String text;
    if (IsCtrl()) text += GetKeyName(VK_CONTROL, false) + u'+';
    if (IsShift()) text += GetKeyName(VK_SHIFT, false) + u'+';
    if (IsAlt()) text += GetKeyName(VK_MENU, false) + u'+';
    return text + GetKeyName(GetKey(), IsExtended());
}
