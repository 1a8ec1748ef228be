// The scroll-bar calls, for bars of windows and for scroll-bar controls.

#include "platform/controls.h"
#include "platform/window.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_tree.h"

using namespace platform;

namespace {

// Indexed by SB_HORZ and SB_VERT, like the scrollBars of a window.
constexpr DWORD kStyleOfBar[] = {WS_HSCROLL, WS_VSCROLL};

// Bars take room from the client area, so a changed style needs SWP_FRAMECHANGED to have that area
// calculated anew. Without a change no messages are caused.
void ShowBars(WindowNode& window, DWORD styles, bool show) {
    DWORD style = show ? window.style | styles : window.style & ~styles;
    if (style == window.style) return;
    window.style = style;
    SetWindowPos(window.handle, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

} // namespace

// Answers the position after fitting it to the range, which may differ from the one asked for. For
// SB_CTL the handle is the control itself, and the control does the work.
int SetScrollInfo(HWND handle, int bar, const SCROLLINFO* info, BOOL redraw) {
    if (!info) return 0;
    if (bar == SB_CTL)
        return static_cast<int>(
            SendMessage(handle, SBM_SETSCROLLINFO, redraw, reinterpret_cast<LPARAM>(info)));
    WindowNode* window = CheckNode(handle);
    if (!window || (bar != SB_HORZ && bar != SB_VERT)) return 0;
    ScrollBarPart& part = window->scrollBars[bar];
    bool changed = part.Set(*info);
    // A bar with nothing to scroll disappears: a range of 0 to 9 with a page of 10 leaves only
    // position 0. SIF_DISABLENOSCROLL keeps it visible instead. A new position alone never shows
    // or hides a bar.
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) {
        bool keeps = info->fMask & SIF_DISABLENOSCROLL;
        ShowBars(*window, kStyleOfBar[bar], part.CanScroll() || keeps);
    }
    if (changed && redraw && (window->style & kStyleOfBar[bar])) DrawFrame(*window);
    return part.Position();
}

BOOL GetScrollInfo(HWND handle, int bar, SCROLLINFO* info) {
    if (!info) return FALSE;
    if (bar == SB_CTL)
        return static_cast<BOOL>(
            SendMessage(handle, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)));
    WindowNode* window = CheckNode(handle);
    return window && (bar == SB_HORZ || bar == SB_VERT) && window->scrollBars[bar].Get(*info);
}

int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    // Has to be read before the new position replaces it.
    int old = GetScrollPos(window, bar);
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, position, 0};
    SetScrollInfo(window, bar, &info, redraw);
    return old;
}

int GetScrollPos(HWND window, int bar) {
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, 0, 0};
    return GetScrollInfo(window, bar, &info) ? info.nPos : 0;
}

// Goes through SetScrollInfo with SIF_RANGE, so it may also show or hide the bar and move the
// position into the new range.
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw) {
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_RANGE, minimum, maximum, 0, 0, 0};
    SetScrollInfo(window, bar, &info, redraw);
    return IsWindow(window);
}

BOOL ShowScrollBar(HWND handle, int bar, BOOL show) {
    if (bar == SB_CTL) return ShowWindow(handle, show ? SW_SHOW : SW_HIDE), TRUE;
    WindowNode* window = CheckNode(handle);
    if (!window) return FALSE;
    // Apart from SB_BOTH, whatever is not SB_VERT means the horizontal bar.
    ShowBars(*window, bar == SB_BOTH ? WS_HSCROLL | WS_VSCROLL : kStyleOfBar[bar == SB_VERT], show);
    return TRUE;
}

BOOL EnableScrollBar(HWND handle, UINT bar, UINT disabledArrows) {
    if (bar == SB_CTL) return EnableWindow(handle, !disabledArrows), TRUE;
    WindowNode* window = CheckNode(handle);
    if (!window) return FALSE;
    // The arrows cannot be disabled singly: a nonzero value turns off the whole bar, and zero
    // makes it usable again if there is something to scroll.
    for (int i : {SB_HORZ, SB_VERT})
        if (bar == SB_BOTH || bar == static_cast<UINT>(i))
            window->scrollBars[i].Enable(!disabledArrows);
    DrawFrame(*window);
    return TRUE;
}
