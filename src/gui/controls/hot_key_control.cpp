#include "gui/controls/hot_key_control.h"

#include "platform/common_controls.h"
#include "platform/window.h"

HotKeyControl::HotKeyControl(EventWindow* dialog, int id, HotKeyControlCallback* callback)
    : SubclassedControl(dialog, id), callback_(callback) {
    Subclass();
}

// The field's bits for held keys are those of a KeyCode, one byte higher.
static_assert(KeyCode::kShift == HOTKEYF_SHIFT << 8 && KeyCode::kCtrl == HOTKEYF_CONTROL << 8 &&
              KeyCode::kAlt == HOTKEYF_ALT << 8 && KeyCode::kExtended == HOTKEYF_EXT << 8);

KeyCode HotKeyControl::GetHotKey() const {
    return KeyCode(static_cast<uint32_t>(SendMessage(handle_, HKM_GETHOTKEY, 0, 0)));
}

void HotKeyControl::SetHotKey(KeyCode key) {
    SendMessage(handle_, HKM_SETHOTKEY, key.GetValue(), 0);
}

LRESULT HotKeyControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE) return DLGC_WANTARROWS | DLGC_WANTTAB | DLGC_WANTALLKEYS;
    const bool isKey = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    if (isKey && callback_ && IsWindowEnabled(handle_))
        return callback_->OnHotKey(this, KeyCode::FromKeyMessage(wParam, lParam),
                                   LOWORD(static_cast<uintptr_t>(lParam)));
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
