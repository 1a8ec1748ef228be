/*
 * Records a key combination and shows its name. Key messages go to Take, which packs the key and
 * the held modifiers into key_; Name turns that value back into text for Paint. HKM_SETHOTKEY and
 * HKM_GETHOTKEY exchange the same packed value with the program.
 */
#include "platform/controls/hot_key.h"

#include "platform/common_controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/window.h"

namespace platform {

namespace {

// Key messages and GetKeyNameText have this flag at the same bit, so one constant serves both Take
// and Name.
constexpr LPARAM kExtendedBit = 1 << 24;

struct Modifier {
    BYTE flag;
    int key;
    const WCHAR* name;
};
// Name adds the modifiers in this order, whatever the order in which they were pressed.
constexpr Modifier kModifiers[] = {{HOTKEYF_CONTROL, VK_CONTROL, u"Ctrl + "},
                                   {HOTKEYF_SHIFT, VK_SHIFT, u"Shift + "},
                                   {HOTKEYF_ALT, VK_MENU, u"Alt + "}};

} // namespace

void HotKey::Take(int key, LPARAM lParam) {
    // These keys clear the combination, even with a modifier held, because the flags are dropped
    // when key is 0.
    if (key == VK_BACK || key == VK_DELETE || key == VK_ESCAPE) key = 0;
    // A modifier alone leaves the old combination until a real key follows.
    if (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU) return;
    int flags = lParam & kExtendedBit ? HOTKEYF_EXT : 0;
    for (const Modifier& modifier : kModifiers)
        if (GetKeyState(modifier.key) < 0) flags |= modifier.flag;
    // Ctrl + Shift + A has the flags 2 and 1 and the key 0x41, which gives 0x0341.
    key_ = key ? static_cast<WORD>(flags << 8 | key) : 0;
    Redraw();
    NotifyCommand(0x300); // as a field does when it changes
}

std::u16string HotKey::Name() const {
    if (!key_) return u"None";
    std::u16string name;
    for (const Modifier& modifier : kModifiers)
        if (HIBYTE(key_) & modifier.flag) name += modifier.name;
    // GetKeyNameText expects the scan code from bit 16 on, as in a key message. The extended bit
    // tells an arrow key from its twin on the number pad.
    const LONG scanCode = static_cast<LONG>(MapVirtualKey(LOBYTE(key_), MAPVK_VK_TO_VSC)) << 16;
    const LONG extended = HIBYTE(key_) & HOTKEYF_EXT ? static_cast<LONG>(kExtendedBit) : 0;
    WCHAR key[32] = {};
    GetKeyNameText(scanCode | extended, key, 32);
    return name + key;
}

LRESULT HotKey::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        // Otherwise a dialog would keep Tab, Enter and the arrows for itself.
        return DLGC_WANTALLKEYS | DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
        SetFocus(Window());
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        Take(static_cast<int>(wParam), lParam);
        return 0;
    case WM_CHAR:
    case WM_SYSCHAR:
        // The key press has been recorded already; its character is swallowed so that default
        // handling does not act on it.
        return 0;
    case HKM_SETHOTKEY:
        key_ = static_cast<WORD>(wParam);
        Redraw();
        return 0;
    case HKM_GETHOTKEY:
        return key_;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void HotKey::Paint(HDC dc, const RECT& client) {
    FillBackground(WM_CTLCOLOREDIT, dc, client);
    const std::u16string name = Name();
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, TextColour(IsEnabled()));
    constexpr int kTextLeft = 3;
    const int top = (client.bottom - FontHeight(Font())) / 2;
    SelectObject(dc, Font());
    ExtTextOut(dc, kTextLeft, top, ETO_CLIPPED, &client, name.data(),
               static_cast<UINT>(name.size()), nullptr);
    if (!HasFocus()) return;
    // The bar one pixel wide behind the name stands in for a caret.
    const int x = kTextLeft + TextSize(Font(), name).cx;
    FillArea(dc, {x, top, x + 1, top + FontHeight(Font())}, GetSysColor(COLOR_WINDOWTEXT));
}

} // namespace platform
