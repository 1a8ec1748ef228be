#include "gui/controls/gui_scroll_bar.h"

#include "graphics/window_exception.h"
#include "platform/controls.h"
#include "platform/window.h"

GuiScrollBar::GuiScrollBar(EventWindow* parent, int id, ScrollbarCallback* callback, int x, int y,
                           int width, int height, bool isVertical)
    : GuiControlWindow(parent, id, NoWindowYet()), callback_(callback) {
    const DWORD direction = isVertical ? SBS_VERT : SBS_HORZ;
    if (!CreateControl(u"ScrollBar", String(), WS_CHILD | WS_VISIBLE | WS_TABSTOP | direction, x, y,
                       width, height))
        throw WindowException(u"Could not create scroll bar");
}

void GuiScrollBar::SetRange(int minimum, int maximum, int pageSize) {
    SendMessage(handle_, SBM_SETRANGE, static_cast<WPARAM>(minimum), maximum - 1);
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_PAGE;
    info.nPage = static_cast<UINT>(pageSize);
    SendMessage(handle_, SBM_SETSCROLLINFO, TRUE, reinterpret_cast<LPARAM>(&info));
}

void GuiScrollBar::GetRange(int& minimum, int& maximum, int& pageSize) const {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_RANGE | SIF_PAGE;
    SendMessage(handle_, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(&info));
    minimum = info.nMin;
    maximum = info.nMax + 1;
    pageSize = static_cast<int>(info.nPage);
}

void GuiScrollBar::SetPosition(int position) {
    SendMessage(handle_, SBM_SETPOS, static_cast<WPARAM>(position), TRUE);
}

int GuiScrollBar::GetPosition() const {
    return static_cast<int>(SendMessage(handle_, SBM_GETPOS, 0, 0));
}

int GuiScrollBar::GetTrackPosition() const {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_TRACKPOS;
    return GetScrollInfo(handle_, SB_CTL, &info) ? info.nTrackPos : -1;
}

void GuiScrollBar::OnParentScroll(ScrollCode code, int position) {
    if (callback_) callback_->OnScrollBar(this, code, position);
}
