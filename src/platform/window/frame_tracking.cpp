/*
 * Follows the mouse after a press on a window's frame, to move or size the window or to work a
 * caption button. FollowMouse takes the capture and reads messages in a loop of its own, so its
 * callers return only when the gesture is over. Other messages are dispatched meanwhile and may
 * destroy the window, so the callers keep its handle and check IsWindow before they go on. Scroll
 * bars have their own tracking and only receive their place and a way to redraw.
 */
#include "platform/window/frame_tracking.h"

#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/placement.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_painting.h"

#include <algorithm>

namespace platform {
namespace {

// A corner pulls two edges, so it appears in two of these four tests.
bool PullsLeft(int hit) {
    return hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT;
}
bool PullsRight(int hit) {
    return hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT;
}
bool PullsTop(int hit) {
    return hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT;
}
bool PullsBottom(int hit) {
    return hit == HTBOTTOM || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT;
}

RECT Pulled(RECT frame, int hit, int dx, int dy, const MINMAXINFO& limits) {
    if (hit == HTCAPTION) return Moved(frame, dx, dy);
    POINT least = limits.ptMinTrackSize, most = limits.ptMaxTrackSize;
    auto bounded = [](int size, int low, int high) {
        // std::clamp requires low <= high; if the limits contradict each other, the minimum wins.
        return std::clamp(size, low, std::max(low, high));
    };
    // The opposite edge stays where it is, even at a limit. With a frame from 100 to 300, dx = 150
    // and a least width of 120, the width 50 becomes 120 and the left edge stops at 180.
    if (PullsLeft(hit)) frame.left = frame.right - bounded(Width(frame) - dx, least.x, most.x);
    if (PullsRight(hit)) frame.right = frame.left + bounded(Width(frame) + dx, least.x, most.x);
    if (PullsTop(hit)) frame.top = frame.bottom - bounded(Height(frame) - dy, least.y, most.y);
    if (PullsBottom(hit)) frame.bottom = frame.top + bounded(Height(frame) + dy, least.y, most.y);
    return frame;
}

// A caption dragged off the screen could never be caught again.
POINT KeepReachable(POINT pointer) {
    SIZE screen{GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    return {std::clamp<LONG>(pointer.x, 0, screen.cx - 1),
            std::clamp<LONG>(pointer.y, 0, screen.cy - 1)};
}

// Runs `onMove` for every move of the mouse until the button goes up, Escape is pressed or somebody
// takes the capture; answers whether the button went up.
template <class OnMove>
bool FollowMouse(HWND window, OnMove onMove) {
    SetCapture(window);
    bool released = false;
    MSG event;
    // Losing the capture ends the loop, as does WM_QUIT, for which GetMessage answers 0.
    while (!released && IsWindow(window) && GetCapture() == window &&
           GetMessage(&event, nullptr, 0, 0)) {
        // Escape counts whichever window it was meant for, and is not dispatched to it.
        if (event.message == WM_KEYDOWN && event.wParam == VK_ESCAPE) break;
        if (event.hwnd == window && event.message == WM_LBUTTONUP)
            released = true;
        else if (event.hwnd == window && event.message == WM_MOUSEMOVE)
            onMove(event.pt);
        else
            DispatchMessage(&event);
    }
    // If another window took the capture, it must keep it.
    if (GetCapture() == window) ReleaseCapture();
    return released;
}

// Keeps the handle instead of the node and looks it up for each redraw, because the window may go
// while the bar is tracked.
struct FrameLook : ScrollBarPart::Look {
    explicit FrameLook(HWND window) : window(window) {}
    void Redraw() override {
        if (WindowNode* node = FindNode(window)) DrawFrame(*node);
    }
    HWND window;
};

} // namespace

void TrackMoveOrSize(WindowNode& window, int hitCode) {
    if (window.isHosted || (window.style & WS_MAXIMIZE)) return;
    HWND handle = window.handle;
    RECT start = window.frame;
    // The position of the message being handled, not of the pointer now; otherwise the window
    // would lag by what the mouse moved in between.
    DWORD pressedAt = GetMessagePos();
    POINT press{GET_X_LPARAM(pressedAt), GET_Y_LPARAM(pressedAt)};
    MINMAXINFO limits = AskSizeLimits(window);
    SendMessage(handle, WM_ENTERSIZEMOVE, 0, 0);
    auto place = [&](const RECT& frame) {
        SetWindowPos(handle, nullptr, frame.left, frame.top, Width(frame), Height(frame),
                     SWP_NOZORDER | SWP_NOACTIVATE | (hitCode == HTCAPTION ? SWP_NOSIZE : 0));
    };
    bool done = FollowMouse(handle, [&](POINT pointer) {
        pointer = KeepReachable(pointer);
        // Computed from the starting frame each time, so limits met on the way leave no lasting
        // offset.
        place(Pulled(start, hitCode, pointer.x - press.x, pointer.y - press.y, limits));
    });
    if (!IsWindow(handle)) return;
    // After Escape or a lost capture the window returns to where it began.
    if (!done) place(start);
    SendMessage(handle, WM_EXITSIZEMOVE, 0, 0);
}

bool TrackCaptionButton(WindowNode& window, int hitCode) {
    HWND handle = window.handle;
    // The press itself was on the button, so it starts out drawn as pressed.
    bool isOver = true;
    auto draw = [&] {
        FrameLayout layout(window);
        RECT button = hitCode == HTCLOSE       ? layout.closeButton
                      : hitCode == HTMAXBUTTON ? layout.maximizeButton
                                               : layout.minimizeButton;
        HDC dc = OpenContext(window, Part::Frame);
        DrawCaptionButton(dc, button, hitCode, IsZoomed(handle), isOver,
                          GetSysColor(COLOR_CAPTIONTEXT), GetSysColor(COLOR_ACTIVECAPTION));
        CloseContext(dc);
    };
    draw();
    bool released = FollowMouse(handle, [&](POINT pointer) {
        RECT frame = FrameOnScreen(window);
        int hit = FrameLayout(window).HitTest({pointer.x - frame.left, pointer.y - frame.top});
        // Draws only when the pointer crosses the button's edge, not for every move.
        if (isOver == (hit == hitCode)) return;
        isOver = !isOver;
        draw();
    });
    if (!IsWindow(handle)) return false;
    // Must be worked out before isOver is reset to draw the button released.
    bool chosen = released && isOver;
    isOver = false;
    draw();
    return chosen;
}

void TrackScrollBar(WindowNode& window, bool vertical, POINT press) {
    FrameLayout layout(window);
    RECT frame = FrameOnScreen(window);
    // Moved to screen coordinates, which the press position uses too.
    RECT bar = Moved(vertical ? layout.verticalBar : layout.horizontalBar, frame.left, frame.top);
    FrameLook look(window.handle);
    window.scrollBars[vertical ? SB_VERT : SB_HORZ].Track(window.handle, window.handle, nullptr,
                                                          bar, vertical, press, look);
}

} // namespace platform
