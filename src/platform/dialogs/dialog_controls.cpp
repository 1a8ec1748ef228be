/*
 * Helpers for dialogs laid out in code: one creates a visible child control at a place in pixels,
 * the other resizes the dialog around its middle.
 */
#include "platform/dialogs/dialog_controls.h"

#include <algorithm>

#include "platform/window.h"

namespace platform {

HWND AddControl(HWND dialog, const WCHAR* className, const WCHAR* text, DWORD style, int id,
                const RECT& place, DWORD exStyle) {
    HWND control = CreateWindowEx(
        exStyle | WS_EX_NOPARENTNOTIFY, className, text, WS_CHILD | WS_VISIBLE | style, place.left,
        place.top, place.right - place.left, place.bottom - place.top, dialog,
        reinterpret_cast<HMENU>(static_cast<intptr_t>(id)), nullptr, nullptr);
    // The control takes the font that the dialog has now, so the dialog needs its font before
    // controls are added.
    SendMessage(control, WM_SETFONT, static_cast<WPARAM>(SendMessage(dialog, WM_GETFONT, 0, 0)),
                FALSE);
    return control;
}

void SetClientSize(HWND dialog, SIZE client) {
    RECT old;
    GetWindowRect(dialog, &old);
    RECT place{0, 0, client.cx, client.cy};
    AdjustWindowRectEx(&place, static_cast<DWORD>(GetWindowLong(dialog, GWL_STYLE)), FALSE,
                       static_cast<DWORD>(GetWindowLong(dialog, GWL_EXSTYLE)));
    const SIZE size{place.right - place.left, place.bottom - place.top};
    // A window from 100 to 300 that becomes 100 wide starts at (100 + 300 - 100) / 2 = 150.
    // Negative corners become 0.
    SetWindowPos(dialog, nullptr, std::max<int>((old.left + old.right - size.cx) / 2, 0),
                 std::max<int>((old.top + old.bottom - size.cy) / 2, 0), size.cx, size.cy,
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

} // namespace platform
