/*
 * Wraps the Windows up-down control and passes its events to an optional listener. Arrow steps
 * come in through OnNotify, focus loss and mouse buttons through HandleControlMessage, and both
 * normally go on to the base class.
 */
#include "gui/controls/up_down_control.h"

#include "platform/common_controls.h"
#include "platform/window.h"

UpDownControl::UpDownControl(EventWindow* dialog, int id) : SubclassedControl(dialog, id) {
    Subclass();
}

UpDownControl::UpDownControl(EventWindow* parent, int id, int x, int y, int width, int height)
    : SubclassedControl(parent, id, NoWindowYet()) {
    CreateControl(u"msctls_updown32", String(), WS_CHILD | WS_VISIBLE, x, y, width, height);
    Subclass();
}

LRESULT UpDownControl::OnNotify(int id, NMHDR* notification) {
    // The codes of common controls are negative numbers in an unsigned field, hence the cast.
    if (static_cast<int>(notification->code) == UDN_DELTAPOS && listener_)
        listener_->UpDownDelta(reinterpret_cast<const NMUPDOWN*>(notification)->iDelta,
                               GetControlId());
    return SubclassedControl::OnNotify(id, notification);
}

LRESULT UpDownControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Copied before the listener runs: it may destroy this control, and then handle_ must not be
    // read nor the base class called.
    const HWND window = handle_;
    if (listener_) {
        if (message == WM_KILLFOCUS)
            listener_->UpDownFocusLost(this, reinterpret_cast<HWND>(wParam));
        if (message == WM_LBUTTONDOWN) listener_->UpDownButtonDown(GetControlId());
        if (message == WM_LBUTTONUP) listener_->UpDownButtonUp(GetControlId());
    }
    if (!IsStillThere(window)) return 0;
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
