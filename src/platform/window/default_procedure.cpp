// DefWindowProc: what a window does with the messages that its class leaves to the system.

#include "platform/base.h"
#include "platform/display/display.h"
#include "platform/gdi.h"
#include "platform/menus.h"
#include "platform/menus/menu_tracking.h"
#include "platform/rectangles.h"
#include "platform/sideways_wheel.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/compositor.h"
#include "platform/window/frame_tracking.h"
#include "platform/window/input_queue.h"
#include "platform/window/placement.h"
#include "platform/window/window_class.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_painting.h"

#include <algorithm>
#include <utility>

using namespace platform;

namespace {

constexpr WPARAM kCommandBits = 0xFFF0; // the low bits of a system command say which part was hit

// The halves are signed, as screen positions can be negative: a low word of 0xFFFF is x = -1.
POINT PointOf(LPARAM packed) {
    return {GET_X_LPARAM(packed), GET_Y_LPARAM(packed)};
}

// Answers 0, the same as an unhandled message, when there is no parent other than the desktop to
// ask.
LRESULT PassToParent(const WindowNode& window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window.IsChild() || window.parent == &Desktop()) return 0;
    return SendMessage(window.parent->handle, message, wParam, lParam);
}

LRESULT CopyTextOut(const WindowNode& window, WPARAM capacity, LPARAM target) {
    // The capacity includes the closing zero. With 5 and the text "Window", "Wind" and the zero
    // are written and the answer is 4. A capacity of 0 has no room even for the zero, and capacity
    // - 1 would wrap to a huge number.
    if (!capacity) return 0;
    size_t length = std::min<size_t>(window.text.size(), capacity - 1);
    auto* text = reinterpret_cast<WCHAR*>(target);
    std::copy_n(window.text.begin(), length, text);
    text[length] = 0;
    return static_cast<LRESULT>(length);
}

void SetText(WindowNode& window, const WCHAR* text) {
    window.text = text ? text : u"";
    if (window.isHosted) Display::Get().SetTitle(window.text);
    // The caption shows the text, so a visible one is drawn again at once. Both bits of WS_CAPTION
    // must be set; a plain border has no text to update.
    if ((window.style & WS_CAPTION) == WS_CAPTION && IsShownInTree(window)) DrawFrame(window);
}

LRESULT EraseBackground(WindowNode& window, HDC dc) {
    HBRUSH brush = ClassBrush(window);
    // Without a class brush nothing is filled, and the 0 tells the sender that the background is
    // still to be erased.
    if (!brush) return 0;
    RECT client{0, 0, window.ClientWidth(), window.ClientHeight()};
    FillRect(dc, &client, brush);
    return 1;
}

// BeginPaint and EndPaint are needed even though nothing is drawn between them: they mark the area
// as painted, and without that WM_PAINT would keep coming.
void PaintBackgroundOnly(HWND window) {
    PAINTSTRUCT paint;
    BeginPaint(window, &paint);
    EndPaint(window, &paint);
}

// Edit fields and list boxes get the window colours, other controls those of a button face. The
// brush belongs to the system, so the control must not delete it.
LRESULT ControlBrush(UINT message, HDC dc) {
    bool isField = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    SetTextColor(dc, GetSysColor(isField ? COLOR_WINDOWTEXT : COLOR_BTNTEXT));
    SetBkColor(dc, GetSysColor(isField ? COLOR_WINDOW : COLOR_BTNFACE));
    return reinterpret_cast<LRESULT>(GetSysColorBrush(isField ? COLOR_WINDOW : COLOR_BTNFACE));
}

// Runs on WM_WINDOWPOSCHANGING, before the size takes effect, and changes the sender's structure
// in place. With a least width of 120, a request for 50 becomes 120. Only the minimum is applied
// here. Minimized and maximized windows are exempt, as the limits are for sizes that the user
// drags.
void LimitSize(WindowNode& window, WINDOWPOS& pos) {
    if ((pos.flags & SWP_NOSIZE) || !(window.style & WS_THICKFRAME) || window.isHosted ||
        (window.style & (WS_MINIMIZE | WS_MAXIMIZE)))
        return;
    MINMAXINFO limits = AskSizeLimits(window);
    pos.cx = std::max<int>(pos.cx, limits.ptMinTrackSize.x);
    pos.cy = std::max<int>(pos.cy, limits.ptMinTrackSize.y);
}

WORD CursorOfHit(int hit) {
    switch (hit) {
    case HTLEFT:
    case HTRIGHT:
        return IDC_SIZEWE;
    case HTTOP:
    case HTBOTTOM:
        return IDC_SIZENS;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
        return IDC_SIZENWSE;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
        return IDC_SIZENESW;
    }
    // Hits that are no sizing edge, such as the caption and its buttons, get the arrow.
    return IDC_ARROW;
}

LRESULT ChooseCursor(WindowNode& window, WPARAM wParam, LPARAM lParam) {
    // The parent is asked first and may settle the cursor for its children. When the message has
    // climbed to a parent this way, wParam still names the child, so the parent's own default
    // answers FALSE on the next line and the child goes on to choose.
    if (PassToParent(window, WM_SETCURSOR, wParam, lParam)) return TRUE;
    if (reinterpret_cast<HWND>(wParam) != window.handle) return FALSE;
    // Hit codes can be negative, such as HTERROR, so the low word must be extended with its sign.
    int hit = static_cast<int16_t>(LOWORD(lParam));
    // A class without a cursor sets its own in the program; FALSE leaves the present one
    // untouched.
    if (hit == HTCLIENT && !window.windowClass->cursor) return FALSE;
    SetCursor(hit == HTCLIENT ? window.windowClass->cursor : LoadCursor(nullptr, CursorOfHit(hit)));
    return TRUE;
}

LRESULT PressFrame(WindowNode& window, int hit, LPARAM at) {
    auto command = [&](WPARAM wParam) {
        return SendMessage(window.handle, WM_SYSCOMMAND, wParam, at);
    };
    // The edge travels in the low bits of the command, counted from 1: HTLEFT (10) gives 1 and
    // HTBOTTOMRIGHT (17) gives 8. RunSystemCommand reverses this.
    if (hit >= HTLEFT && hit <= HTBOTTOMRIGHT) return command(SC_SIZE | (hit - HTLEFT + 1));
    switch (hit) {
    case HTCAPTION:
        return command(SC_MOVE | HTCAPTION);
    case HTCLOSE:
        // TrackCaptionButton returns once the press is over, and answers true only if the button
        // was let go on the same part. It also answers false if the window was destroyed
        // meanwhile, so `command` does not read the window then.
        return TrackCaptionButton(window, hit) ? command(SC_CLOSE) : 0;
    case HTMINBUTTON:
        return TrackCaptionButton(window, hit)
                   ? command(IsIconic(window.handle) ? SC_RESTORE : SC_MINIMIZE)
                   : 0;
    case HTMAXBUTTON:
        return TrackCaptionButton(window, hit)
                   ? command(IsZoomed(window.handle) ? SC_RESTORE : SC_MAXIMIZE)
                   : 0;
    case HTMENU:
        return command(SC_MOUSEMENU | HTMENU);
    case HTHSCROLL:
        return command(SC_HSCROLL | HTHSCROLL);
    case HTVSCROLL:
        return command(SC_VSCROLL | HTVSCROLL);
    }
    return 0;
}

LRESULT DoubleClickFrame(WindowNode& window, int hit, LPARAM at) {
    // On other parts the second press counts like a first one, so that quick clicks on a scroll
    // bar are not lost.
    if (hit != HTCAPTION) return PressFrame(window, hit, at);
    if (!(window.style & WS_MAXIMIZEBOX) || window.IsDisabled()) return 0;
    // A double click toggles: it restores a maximized or minimized window and maximizes any other.
    bool restores = window.style & (WS_MAXIMIZE | WS_MINIMIZE);
    return SendMessage(window.handle, WM_SYSCOMMAND, restores ? SC_RESTORE : SC_MAXIMIZE, at);
}

LRESULT RunSystemCommand(WindowNode& window, WPARAM wParam, LPARAM lParam) {
    HWND handle = window.handle;
    switch (wParam & kCommandBits) {
    case SC_SIZE:
        // Without low bits no edge is named, and nothing happens. For SC_SIZE | 1 the sum is 1 +
        // 10 - 1 = 10, which is HTLEFT again.
        if (wParam & ~kCommandBits)
            TrackMoveOrSize(window, static_cast<int>(wParam & ~kCommandBits) + HTLEFT - 1);
        break;
    case SC_MOVE:
        TrackMoveOrSize(window, HTCAPTION);
        break;
    case SC_MINIMIZE:
        ShowWindow(handle, SW_MINIMIZE);
        break;
    case SC_MAXIMIZE:
        ShowWindow(handle, SW_MAXIMIZE);
        break;
    case SC_RESTORE:
        ShowWindow(handle, SW_RESTORE);
        break;
    case SC_CLOSE:
        // Sent as WM_CLOSE instead of destroying the window here, so that the program can ask the
        // user or refuse.
        return SendMessage(handle, WM_CLOSE, 0, 0);
    case SC_HSCROLL:
    case SC_VSCROLL:
        TrackScrollBar(window, (wParam & kCommandBits) == SC_VSCROLL, PointOf(lParam));
        break;
    case SC_MOUSEMENU:
        TrackMenuBar(window, PointOf(lParam));
        break;
    case SC_KEYMENU:
        // lParam holds the character typed with Alt, or 0 when the menu bar was opened by Alt or
        // F10 alone.
        TrackMenuBarByKey(window, static_cast<WCHAR>(lParam));
        break;
    }
    return 0;
}

// System commands of the keyboard are for the window with the menu, whatever child has the focus.
LRESULT SendToTop(WindowNode& window, WPARAM command, LPARAM lParam) {
    return SendMessage(TopLevelOf(window).handle, WM_SYSCOMMAND, command, lParam);
}

LRESULT SystemKeyDown(WindowNode& window, WPARAM key, LPARAM lParam) {
    constexpr LPARAM kAlt = 1 << 29;
    constexpr LPARAM kRight = 1 << 24; // types further characters on many keyboards
    constexpr LPARAM kWasDown = 1 << 30; // held on, maybe after a click
    // Only a fresh press of the left Alt is noted. The repeats of a held key must not count, or an
    // Alt already used with a click would look like a new one.
    if (key == VK_MENU && !(lParam & (kRight | kWasDown))) InputQueue::Get().NoteAlt();
    if (key == VK_F4 && (lParam & kAlt)) return SendToTop(window, SC_CLOSE, 0);
    if (key != VK_F10) return 0;
    // GetKeyState is negative while the key is down, so this is F10 without Shift. With Shift it
    // asks for the context menu, and the position -1 says that the keyboard did.
    if (GetKeyState(VK_SHIFT) >= 0) return SendToTop(window, SC_KEYMENU, 0);
    return SendMessage(window.handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle), -1);
}

LRESULT SystemKeyUp(WindowNode& window, WPARAM key) {
    // Decided on release, because only then is it known whether Alt was used together with
    // something else.
    bool opensMenu = key == VK_MENU && InputQueue::Get().IsAltAlone();
    return opensMenu ? SendToTop(window, SC_KEYMENU, 0) : 0;
}

LRESULT MediaKey(WindowNode& window, WPARAM key) {
    constexpr std::pair<int, int> kCommands[] = {
        {VK_MEDIA_NEXT_TRACK, APPCOMMAND_MEDIA_NEXTTRACK},
        {VK_MEDIA_PREV_TRACK, APPCOMMAND_MEDIA_PREVIOUSTRACK},
        {VK_MEDIA_STOP, APPCOMMAND_MEDIA_STOP},
        {VK_MEDIA_PLAY_PAUSE, APPCOMMAND_MEDIA_PLAY_PAUSE},
    };
    for (auto [mediaKey, command] : kCommands)
        if (static_cast<WPARAM>(mediaKey) == key)
            SendMessage(window.handle, WM_APPCOMMAND, reinterpret_cast<WPARAM>(window.handle),
                        MAKELPARAM(0, command));
    return 0;
}

LRESULT AskForHelp(WindowNode& window) {
    HELPINFO help{sizeof(HELPINFO),
                  HELPINFO_WINDOW,
                  window.IsChild() ? static_cast<int>(window.id) : 0,
                  window.handle,
                  GetWindowContextHelpId(window.handle),
                  InputQueue::Get().Pointer()};
    return SendMessage(window.handle, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

void AfterMove(WindowNode& window, const WINDOWPOS& pos) {
    // The flags say what did not change, hence the negation.
    SendSizeAndMove(window, !(pos.flags & SWP_NOCLIENTMOVE), !(pos.flags & SWP_NOCLIENTSIZE));
}

LRESULT HandleFrameMessage(WindowNode& window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Means something only for the mouse messages below; the others use wParam differently or not
    // at all.
    auto hit = static_cast<int>(wParam);
    switch (message) {
    case WM_NCCREATE: {
        auto* record = reinterpret_cast<CREATESTRUCT*>(lParam);
        window.text = record->lpszName ? record->lpszName : u"";
        if (window.isHosted) Display::Get().SetTitle(window.text);
        // FALSE would make the creation of the window fail.
        return TRUE;
    }
    case WM_NCCALCSIZE: {
        // The rectangle comes in as the whole frame and goes out as the client area in the same
        // coordinates. With a frame at (100, 100) and a client area that starts at (4, 24) in the
        // layout, it begins at (104, 124). When wParam is FALSE, lParam points to a plain RECT,
        // which lies at the same place as rgrc[0], so both forms work.
        RECT& area = reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0];
        FrameLayout layout(window, Width(area), Height(area));
        area = Moved(layout.client, area.left, area.top);
        return 0;
    }
    case WM_NCHITTEST: {
        RECT frame = FrameOnScreen(window);
        POINT at = PointOf(lParam);
        // The layout counts from the frame's own corner, while the message brings a screen
        // position.
        return FrameLayout(window).HitTest({at.x - frame.left, at.y - frame.top});
    }
    case WM_NCPAINT:
        DrawFrame(window);
        return 0;
    case WM_NCACTIVATE:
        // Kept even while the window is hidden, so that the frame is drawn in the right state when
        // it appears.
        window.looksActive = wParam;
        if (IsShownInTree(window)) DrawFrame(window);
        return TRUE;
    case WM_NCLBUTTONDOWN:
        return PressFrame(window, hit, lParam);
    case WM_NCLBUTTONDBLCLK:
        return DoubleClickFrame(window, hit, lParam);
    case WM_NCRBUTTONUP:
        if (hit == HTCAPTION || hit == HTSYSMENU) TrackSystemMenu(window, PointOf(lParam));
        return 0;
    }
    return 0;
}

LRESULT HandleInput(WindowNode& window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND handle = window.handle;
    switch (message) {
    case WM_MOUSEACTIVATE: {
        LRESULT answer = PassToParent(window, message, wParam, lParam);
        // An answer from the parent, for instance one that refuses activation, takes precedence.
        return answer ? answer : MA_ACTIVATE;
    }
    case WM_SETCURSOR:
        return ChooseCursor(window, wParam, lParam);
    case WM_MOUSEWHEEL:
    case WM_MOUSEHWHEEL:
    case WM_APPCOMMAND:
    case WM_HELP:
        return PassToParent(window, message, wParam, lParam);
    case WM_RBUTTONUP: {
        // The button message counts from the client area, but WM_CONTEXTMENU carries a screen
        // position.
        POINT at = PointOf(lParam);
        ClientToScreen(handle, &at);
        return SendMessage(handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(handle),
                           MAKELPARAM(at.x, at.y));
    }
    case WM_CONTEXTMENU:
        return PassToParent(window, message, wParam, lParam);
    case WM_CANCELMODE:
        // The capture may belong to another window, which must not lose it here.
        if (GetCapture() == handle) ReleaseCapture();
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_F1) return AskForHelp(window);
        return MediaKey(window, wParam);
    case WM_KEYUP:
        if (wParam == VK_APPS)
            return SendMessage(handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(handle), -1);
        return 0;
    case WM_SYSKEYDOWN:
        return SystemKeyDown(window, wParam, lParam);
    case WM_SYSKEYUP:
        return SystemKeyUp(window, wParam);
    case WM_SYSCHAR:
        // Alt with a printable character looks for a menu with that letter; control characters are
        // ignored.
        return wParam >= u' ' ? SendToTop(window, SC_KEYMENU, static_cast<LPARAM>(wParam)) : 0;
    }
    return 0;
}

} // namespace

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    WindowNode* found = FindNode(handle);
    if (!found) return 0;
    WindowNode& window = *found;
    // Both ranges are answered entirely by HandleFrameMessage. Messages in them without a case
    // there, such as WM_NCDESTROY, get 0 and never reach the switch below.
    if ((message >= WM_NCCREATE && message <= WM_NCACTIVATE) ||
        (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK))
        return HandleFrameMessage(window, message, wParam, lParam);

    switch (message) {
    case WM_GETTEXT:
        return CopyTextOut(window, wParam, lParam);
    case WM_GETTEXTLENGTH:
        return static_cast<LRESULT>(window.text.size());
    case WM_SETTEXT:
        SetText(window, reinterpret_cast<const WCHAR*>(lParam));
        return TRUE;
    case WM_SETICON:
    case WM_GETICON: {
        // Index 1 is the big icon and 0 stands for every other kind. Both messages answer the icon
        // held before; only WM_SETICON then stores another.
        HICON& icon = window.icons[wParam == ICON_BIG];
        HICON old = icon;
        if (message == WM_SETICON) icon = reinterpret_cast<HICON>(lParam);
        if (message == WM_SETICON && window.isHosted && icon) Display::Get().SetIcon(*icon);
        return reinterpret_cast<LRESULT>(old);
    }
    case WM_PAINT:
        PaintBackgroundOnly(handle);
        return 0;
    case WM_ERASEBKGND:
        return EraseBackground(window, reinterpret_cast<HDC>(wParam));
    case WM_SETREDRAW:
        window.drawsNothing = !wParam;
        RefreshContexts();
        return 0;
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        return ControlBrush(message, reinterpret_cast<HDC>(wParam));
    case WM_WINDOWPOSCHANGING:
        LimitSize(window, *reinterpret_cast<WINDOWPOS*>(lParam));
        return 0;
    case WM_WINDOWPOSCHANGED:
        // WM_SIZE and WM_MOVE arise from here, so a window that handles WM_WINDOWPOSCHANGED
        // without passing it on does not get them this way.
        AfterMove(window, *reinterpret_cast<WINDOWPOS*>(lParam));
        return 0;
    case WM_CLOSE:
        DestroyWindow(handle);
        return 0;
    case WM_QUERYENDSESSION:
        return TRUE;
    case WM_ACTIVATE:
        // This is how activation brings the focus along. The window is already stored as active
        // when Activate sends the message, so SetFocus does not activate it a second time. The
        // high word of wParam is not part of the state, hence LOWORD.
        if (LOWORD(wParam) != WA_INACTIVE && !(window.style & WS_MINIMIZE)) SetFocus(handle);
        return 0;
    case WM_SYSCOMMAND:
        return RunSystemCommand(window, wParam, lParam);
    }
    return HandleInput(window, message, wParam, lParam);
}
