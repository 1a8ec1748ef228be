#include "gui/controls/gui_track_bar.h"

#include "gui/controls/slider_callback.h"
#include "platform/common_controls.h"
#include "platform/window.h"

GuiTrackBar::GuiTrackBar(EventWindow* dialog, int id, SliderCallback* callback)
    : SubclassedControl(dialog, id), callback_(callback) {
    Subclass();
}

GuiTrackBar::GuiTrackBar(EventWindow* parent, int id, SliderCallback* callback, int x, int y,
                         int width, int height, bool hasTicks)
    : SubclassedControl(parent, id, NoWindowYet()), callback_(callback) {
    const DWORD ticks = hasTicks ? 0 : TBS_NOTICKS;
    CreateControl(u"msctls_trackbar32", String(), WS_CHILD | WS_VISIBLE | WS_TABSTOP | ticks, x, y,
                  width, height);
    Subclass();
}

void GuiTrackBar::SetRange(int minimum, int maximum) {
    SendMessage(handle_, TBM_SETRANGE, TRUE, MAKELPARAM(minimum, maximum));
}

void GuiTrackBar::SetPosition(int position) {
    SendMessage(handle_, TBM_SETPOS, TRUE, position);
}

int GuiTrackBar::GetPosition() const {
    return static_cast<int>(SendMessage(handle_, TBM_GETPOS, 0, 0));
}

void GuiTrackBar::OnParentScroll(ScrollCode, int) {
    if (callback_) callback_->OnSliderMoved(this);
}

void GuiTrackBar::SetPressed(bool isPressed) {
    isPressed_ = isPressed;
    if (!callback_) return;
    isPressed ? callback_->OnSliderPressed(this) : callback_->OnSliderReleased(this);
}

LRESULT GuiTrackBar::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND window = handle_;
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_KEYDOWN:
        SetPressed(true);
        break;
    case WM_LBUTTONUP:
    case WM_KEYUP:
        SetPressed(false);
        break;
    case WM_MOUSEMOVE:
        if (isPressed_ && callback_) callback_->OnSliderMoved(this);
        break;
    }
    if (!IsStillThere(window)) return 0;
    return SubclassedControl::HandleControlMessage(message, wParam, lParam);
}
