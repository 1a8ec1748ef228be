#include "gui/input_state.h"

#include "core/text/utf16_string.h"
#include "platform/controls.h"
#include "platform/window.h"

bool IsCtrlDown() {
    return GetAsyncKeyState(VK_CONTROL) < 0;
}

bool IsAltDown() {
    return GetAsyncKeyState(VK_MENU) < 0;
}

bool IsShiftDown() {
    return GetAsyncKeyState(VK_SHIFT) < 0;
}

bool IsMouseButtonDown() {
    return GetAsyncKeyState(VK_LBUTTON) < 0 || GetAsyncKeyState(VK_RBUTTON) < 0 ||
           GetAsyncKeyState(VK_MBUTTON) < 0;
}

void ConfinePointer(const RECT& onScreen) {
    ClipCursor(&onScreen);
}

void FreePointer() {
    ClipCursor(nullptr);
}

bool IsTextBoxFocused() {
    const HWND focus = GetFocus();
    WChar buffer[64] = u"";
    if (!focus || !GetClassName(focus, buffer, 64)) return false;
    const String start = String(buffer).First(4);
    if (start.EqualsNoCase(u"Edit")) return true;
    return start.EqualsNoCase(u"Comb") && !SendMessage(focus, CB_GETDROPPEDSTATE, 0, 0);
}
