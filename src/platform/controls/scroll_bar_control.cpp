/*
 * Wraps one ScrollBarPart in a window: the part holds range and position, draws itself and tracks
 * the mouse, while this code translates window messages into calls on it. Keys do not move the bar
 * here; they go to the parent as scroll messages, and the parent answers by setting a new
 * position. The SBM_ messages read and write the part's state directly and tell the parent
 * nothing.
 */
#include "platform/controls/scroll_bar_control.h"

#include "platform/controls.h"
#include "platform/window.h"

namespace platform {

bool ScrollBarControl::IsVertical() const {
    return Has(SBS_VERT);
}

LRESULT ScrollBarControl::SetPosition(int position, bool redraw) {
    // Read before Set, which may replace it, because the caller is owed the old position.
    const int previous = bar_.Position();
    const SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, position, 0};
    if (bar_.Set(info) && redraw) Redraw();
    return previous;
}

// Arrow keys scroll as the bar's own arrows do.
void ScrollBarControl::HandleKey(int key) {
    struct KeyCode {
        int key;
        UINT code;
    };
    // The codes for up and left have equal values, as do down and right, so one table serves both
    // directions.
    constexpr KeyCode kCodes[] = {{VK_LEFT, SB_LINEUP},    {VK_UP, SB_LINEUP},
                                  {VK_RIGHT, SB_LINEDOWN}, {VK_DOWN, SB_LINEDOWN},
                                  {VK_PRIOR, SB_PAGEUP},   {VK_NEXT, SB_PAGEDOWN},
                                  {VK_HOME, SB_TOP},       {VK_END, SB_BOTTOM}};
    const UINT message = IsVertical() ? WM_VSCROLL : WM_HSCROLL;
    const auto sender = reinterpret_cast<LPARAM>(Window());
    for (const KeyCode& each : kCodes) {
        if (each.key != key) continue;
        SendMessage(Parent(), message, each.code, sender);
        // Ends the scroll at once, so a held key sends the parent a complete pair for each
        // repeated WM_KEYDOWN.
        SendMessage(Parent(), message, SB_ENDSCROLL, sender);
    }
}

LRESULT ScrollBarControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        // Without this a dialog would use the arrow keys to move the focus, and HandleKey would
        // not see them.
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        if (Has(WS_TABSTOP)) SetFocus(Window());
        RECT onScreen;
        GetWindowRect(Window(), &onScreen);
        // Client coordinates plus the window's corner give the screen point: a press at (3, 40) in
        // a bar at (200, 100) becomes (203, 140).
        const POINT press{GET_X_LPARAM(lParam) + onScreen.left,
                          GET_Y_LPARAM(lParam) + onScreen.top};
        // The control passes itself as the part's Look, whose Redraw repaints this window.
        bar_.Track(Window(), Parent(), Window(), onScreen, IsVertical(), press, *this);
        return 0;
    }
    case WM_KEYDOWN:
        HandleKey(static_cast<int>(wParam));
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        return 0;
    case WM_ENABLE:
        bar_.Enable(wParam != 0);
        Redraw();
        return 0;
    case SBM_SETPOS:
        return SetPosition(static_cast<int>(wParam), lParam != 0);
    case SBM_GETPOS:
        return bar_.Position();
    case SBM_SETRANGE:
    case SBM_SETRANGEREDRAW: {
        const int previous = bar_.Position();
        const SCROLLINFO info{
            sizeof info, SIF_RANGE, static_cast<int>(wParam), static_cast<int>(lParam), 0, 0, 0};
        if (bar_.Set(info)) Redraw();
        // A new range may move the position. The old one is returned only then, so 0 means that it
        // stayed, or that it was 0 before.
        return bar_.Position() != previous ? previous : 0;
    }
    case SBM_GETRANGE: {
        SCROLLINFO info{sizeof info, SIF_RANGE, 0, 0, 0, 0, 0};
        bar_.Get(info);
        if (wParam) *reinterpret_cast<int*>(wParam) = info.nMin;
        if (lParam) *reinterpret_cast<int*>(lParam) = info.nMax;
        return 0;
    }
    case SBM_SETSCROLLINFO:
        if (bar_.Set(*reinterpret_cast<const SCROLLINFO*>(lParam)) && wParam) Redraw();
        return bar_.Position();
    case SBM_GETSCROLLINFO:
        return bar_.Get(*reinterpret_cast<SCROLLINFO*>(lParam));
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void ScrollBarControl::Paint(HDC dc, const RECT& client) {
    bar_.Draw(dc, client, IsVertical());
}

} // namespace platform
