/*
 * Moves, sizes, shows, hides, minimises and maximises windows. Nearly every change of a frame ends
 * in SetWindowPos, which asks the window, applies the result, repairs the screen, reports the
 * change and then settles focus and activation. The hosted window is special: it always fills the
 * desktop, so requests go to Display and its real size and state come back through
 * FollowDisplaySize and FollowDisplayState. Messages sent on the way may destroy the window, so
 * isDestroyed has to be tested after them.
 */
#include "platform/window/placement.h"

#include "platform/base.h"
#include "platform/display/display.h"
#include "platform/gdi/device_context.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/placement_repair.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_painting.h"

#include <utility>

namespace platform {
namespace {

// A window with neither bit is in its normal state; at most one of the two is set by the code
// here.
constexpr DWORD kStates = WS_MINIMIZE | WS_MAXIMIZE;
constexpr int kIconicWidth = 160;

// Minimised document windows stand in rows from the bottom left of their parent.
RECT IconicPlace(const WindowNode& window) {
    RECT margins = FrameMargins(window.style, window.exStyle, false);
    // Only the frame's margins: a minimised window shows its caption and has no client height.
    int height = margins.top + margins.bottom;
    const WindowNode& parent = *window.parent;
    // At least one column, or a parent narrower than 160 would lead to a division by zero below.
    int columns = std::max(1, parent.ClientWidth() / kIconicWidth);
    // Tries places from left to right, then upwards. A parent 500 wide has 3 columns, so place 4
    // is the second column (left 160) of the second row from the bottom.
    for (int place = 0;; place++) {
        int left = place % columns * kIconicWidth;
        int top = parent.ClientHeight() - (place / columns + 1) * height;
        bool isTaken = false;
        for (const WindowNode* other : parent.children)
            isTaken |= other != &window && other->IsShown() && (other->style & WS_MINIMIZE) &&
                       other->frame.left == left && other->frame.top == top;
        if (!isTaken) return {left, top, left + kIconicWidth, top + height};
    }
}

// SWP_STATECHANGED keeps SetWindowPos from asking the display to place a hosted window, and makes
// ReportChange count the client area as resized even if the numbers are equal.
void Move(WindowNode& window, const RECT& frame, UINT flags) {
    SetWindowPos(window.handle, nullptr, frame.left, frame.top, Width(frame), Height(frame),
                 flags | SWP_NOZORDER | SWP_NOACTIVATE | SWP_STATECHANGED);
}

// Brings the window into one of the states 0, WS_MINIMIZE or WS_MAXIMIZE. A maximised one fills its
// parent anew, which may have another size by now.
void ChangeState(WindowNode& window, DWORD state, UINT flags) {
    DWORD old = window.style & kStates;
    // Nothing to change, but the call still carries the flags, such as SWP_SHOWWINDOW.
    if (old == state && state != WS_MAXIMIZE) return Move(window, window.frame, flags);
    // Saved only on leaving the normal state. From maximised to minimised the older frame is kept,
    // or the window would later be restored to the size of its maximised frame.
    if (!old) window.normal = window.frame;
    if (state == WS_MINIMIZE) window.restoresToMaximized = old == WS_MAXIMIZE;
    // Must come before Move, because the messages sent from there lead to code that reads the new
    // state from the style.
    window.style = (window.style & ~kStates) | state;
    if (state == WS_MINIMIZE) return Move(window, IconicPlace(window), flags | SWP_FRAMECHANGED);
    if (state == WS_MAXIMIZE) {
        MINMAXINFO limits = AskSizeLimits(window);
        POINT at = limits.ptMaxPosition;
        RECT frame{at.x, at.y, at.x + limits.ptMaxSize.x, at.y + limits.ptMaxSize.y};
        return Move(window, frame, flags | SWP_FRAMECHANGED);
    }
    Move(window, window.normal, flags | SWP_FRAMECHANGED);
}

void RestoreWindow(WindowNode& window, UINT flags) {
    // A window that was minimised while maximised returns to maximised first; a second restore
    // then brings back its normal frame.
    bool maximize = (window.style & WS_MINIMIZE) && window.restoresToMaximized;
    ChangeState(window, maximize ? WS_MAXIMIZE : 0, flags);
}

void ShowHosted(int command) {
    Display& display = Display::Get();
    display.Show();
    if (command == SW_SHOWMAXIMIZED)
        display.SetState(DisplayState::Maximized);
    else if (command == SW_MINIMIZE || command == SW_SHOWMINIMIZED)
        display.SetState(DisplayState::Minimized);
    else if (command == SW_RESTORE || command == SW_SHOWNORMAL)
        display.SetState(DisplayState::Normal);
}

// Only those that were hidden with their owner come back with it, and the one that had the keys
// gets them again.
void ShowOwned(WindowNode& owner, bool show) {
    // A handle instead of a pointer, as the window may be destroyed while its owner is hidden.
    // FindNode looks it up again before use.
    static HWND hadKeys;
    if (!show) {
        const WindowNode* const active = FindNode(ActiveWindow());
        hadKeys = active && active->owner == &owner ? active->handle : nullptr;
        if (hadKeys) Activate(nullptr); // while its focus is still there to be remembered
    }
    for (WindowNode* window : std::vector(Desktop().children)) {
        if (window->owner != &owner || window->isDestroyed) continue;
        // Windows that are already hidden when the owner goes away are not marked, so they stay
        // hidden when it returns.
        if (show ? !window->isHiddenWithOwner : !window->IsShown()) continue;
        window->isHiddenWithOwner = !show;
        SetWindowPos(window->handle, nullptr, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE |
                         (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    }
    // Cleared as it is read, so it serves once. If another window has become active by now, that
    // one keeps the keys.
    WindowNode* const before = show ? FindNode(std::exchange(hadKeys, nullptr)) : nullptr;
    if (before && before->IsShown() && !ActiveWindow()) Activate(before);
}

void ReportChange(WindowNode& window, WINDOWPOS& pos, const RECT& oldFrame, const RECT& oldClient,
                  bool wasShown) {
    // Marks what stayed the same, even if the caller asked for a move or a new size. After a
    // change of state these marks are left out, so that the window treats it as a real change.
    if (!(pos.flags & SWP_STATECHANGED)) {
        if (oldFrame.left == window.frame.left && oldFrame.top == window.frame.top)
            pos.flags |= SWP_NOMOVE;
        if (Width(oldFrame) == window.Width() && Height(oldFrame) == window.Height())
            pos.flags |= SWP_NOSIZE;
    }
    // The client rectangle is relative to the frame, so both are added before comparing. If the
    // frame's left goes from 100 to 90 and the client's from 4 to 14, the client area has not
    // moved.
    bool clientMoved = oldFrame.left + oldClient.left != window.frame.left + window.client.left ||
                       oldFrame.top + oldClient.top != window.frame.top + window.client.top;
    bool clientSized = Width(oldClient) != window.ClientWidth() ||
                       Height(oldClient) != window.ClientHeight() || (pos.flags & SWP_STATECHANGED);
    if (!clientMoved) pos.flags |= SWP_NOCLIENTMOVE;
    if (!clientSized) pos.flags |= SWP_NOCLIENTSIZE;
    constexpr UINT kNothing = SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER;
    // A call that moved, resized, reordered and showed nothing sends no message, unless the caller
    // asked for a new frame with SWP_FRAMECHANGED.
    bool changed = (pos.flags & kNothing) != kNothing || clientMoved || clientSized ||
                   wasShown != window.IsShown() || (pos.flags & SWP_FRAMECHANGED);
    if (changed) SendMessage(window.handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&pos));
}

bool IsDialogLike(const WindowNode& window) {
    // WS_CAPTION consists of two bits, one of which is WS_BORDER. Comparing the whole value keeps
    // out windows that merely have a border.
    return !window.isHosted && !window.isDestroyed && (window.style & WS_CAPTION) == WS_CAPTION;
}

// Dialogs may be larger than the program's frame.
void MakeRoomForDialogs() {
    // Width and height are collected apart: dialogs of 400 by 300 and 300 by 500 need 400 by 500.
    // With no dialog shown the need falls back to nothing.
    SIZE least{};
    for (const WindowNode* window : Desktop().children) {
        if (!IsDialogLike(*window) || !window->IsShown()) continue;
        least.cx = std::max(least.cx, window->Width());
        least.cy = std::max(least.cy, window->Height());
    }
    Display::Get().MakeRoom(least);
}

// On a smaller screen dialogs and tool windows come back to it as a whole, and go where they were
// put as soon as there is room again. A tool window that the user pushed over the edge stays there,
// as long as it can be caught.
void FollowScreen(WindowNode& window, const RECT& formerScreen) {
    constexpr int kReachable = 20;
    const RECT& screen = Desktop().frame;
    const POINT corner{window.frame.left, window.frame.top};
    const RECT shown = Intersection(window.frame, screen);
    // Tells a window that the shrinking screen cut off from one that already stood over the edge
    // before.
    const bool wasWhole = Same(Intersection(window.frame, formerScreen), window.frame);
    const bool isInReach = Width(shown) >= kReachable && Height(shown) >= kReachable;
    const bool isOverEdge = !wasWhole && !window.wantedCorner && isInReach;
    if (window.exStyle & WS_EX_TOOLWINDOW && isOverEdge) return;
    // An earlier wish outlasts several changes of the screen, so a window pushed inwards twice
    // still returns to its first place.
    const POINT wanted = window.wantedCorner.value_or(corner);
    // A window 300 wide that wants x = 900 on a screen of 1024 goes to 724. The limit of 0 is
    // applied last, so a window larger than the screen keeps its top left corner visible.
    const POINT inside{std::max(std::min(wanted.x, screen.right - window.Width()), 0),
                       std::max(std::min(wanted.y, screen.bottom - window.Height()), 0)};
    if (inside.x != corner.x || inside.y != corner.y)
        SetWindowPos(window.handle, nullptr, inside.x, inside.y, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Has to come after SetWindowPos, which forgets the wanted corner whenever the corner changes.
    if (inside.x != wanted.x || inside.y != wanted.y) window.wantedCorner = wanted;
}

} // namespace

MINMAXINFO AskSizeLimits(WindowNode& window) {
    // A maximised window's frame lies outside what it fills.
    const WindowNode& area = window.IsChild() ? *window.parent : Desktop();
    RECT margins = FrameMargins(window.style, window.exStyle, false);
    int width = area.ClientWidth() + margins.left + margins.right;
    int height = area.ClientHeight() + margins.top + margins.bottom;
    int smallest = GetSystemMetrics(SM_CXMIN);
    // With margins of 4 at the sides and below and 24 on top, a child in an area of 800 by 600
    // gets the frame (-4, -24) with 808 by 628, so its client area fills the parent exactly.
    MINMAXINFO limits{{},
                      {width, height},
                      {-margins.left, -margins.top},
                      {smallest, margins.top + margins.bottom},
                      {width, height}};
    if (!window.IsChild()) // its caption has to stay on the screen
        limits.ptMaxPosition = {0, 0}, limits.ptMaxSize = {area.ClientWidth(), area.ClientHeight()};
    // The window may change these suggestions in place; what it leaves there is returned without
    // further checks.
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    return limits;
}

void RecalculateClient(WindowNode& window) {
    // The first rectangle goes in as the frame and comes back as the client area, both in the
    // parent's coordinates. It is then shifted to be relative to the frame, which is why a mere
    // move needs no new calculation.
    NCCALCSIZE_PARAMS sizes{{window.frame, window.frame, window.client}, nullptr};
    SendMessage(window.handle, WM_NCCALCSIZE, TRUE, reinterpret_cast<LPARAM>(&sizes));
    RECT client = Moved(sizes.rgrc[0], -window.frame.left, -window.frame.top);
    // A frame smaller than its margins would give a negative size; it becomes an empty area
    // instead.
    client.right = std::max(client.right, client.left);
    client.bottom = std::max(client.bottom, client.top);
    window.client = client;
}

void SendSizeAndMove(WindowNode& window, bool moved, bool sized) {
    if (moved)
        SendMessage(window.handle, WM_MOVE, 0,
                    MAKELPARAM(window.frame.left + window.client.left,
                               window.frame.top + window.client.top));
    // The handler of WM_MOVE may have destroyed the window.
    if (!sized || window.isDestroyed) return;
    WPARAM kind = window.style & WS_MINIMIZE   ? SIZE_MINIMIZED
                  : window.style & WS_MAXIMIZE ? SIZE_MAXIMIZED
                                               : SIZE_RESTORED;
    SendMessage(window.handle, WM_SIZE, kind,
                MAKELPARAM(window.ClientWidth(), window.ClientHeight()));
}

void FollowDisplaySize() {
    SIZE size = Display::Get().Size();
    WindowNode& desktop = Desktop();
    if (desktop.Width() == size.cx && desktop.Height() == size.cy) return;
    const RECT former = desktop.frame;
    // The desktop takes the new size first, because SetWindowPos gives the hosted window the
    // desktop's frame, whatever it is asked for.
    desktop.frame = desktop.client = {0, 0, size.cx, size.cy};
    SetDisplaySize(size, Display::Get().SizeInMillimetres());
    if (WindowNode* frame = HostedFrame()) Move(*frame, desktop.frame, 0);
    // Dialogs follow last, when the desktop has its new size; the former one is passed along to
    // tell which of them were wholly visible.
    for (WindowNode* window : std::vector(desktop.children))
        if (IsDialogLike(*window)) FollowScreen(*window, former);
}

void FollowDisplayState() {
    WindowNode* frame = HostedFrame();
    if (!frame) return;
    DisplayState state = Display::Get().State();
    DWORD style = state == DisplayState::Minimized   ? WS_MINIMIZE
                  : state == DisplayState::Maximized ? WS_MAXIMIZE
                                                     : 0;
    // Puts the display's state into the style and keeps the old state bits for the comparison.
    // Without a difference no message goes out, so repeated calls do no harm.
    DWORD old = std::exchange(frame->style, (frame->style & ~kStates) | style) & kStates;
    if (old == style) return;
    SendSizeAndMove(*frame, false, true);
    // Only minimising and coming back from it concern the owned windows; between normal and
    // maximised they stay as they are.
    if ((old | style) & WS_MINIMIZE) ShowOwned(*frame, style != WS_MINIMIZE);
}

} // namespace platform

using namespace platform;

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    WindowNode* window = CheckNode(handle);
    if (!window || window == &Desktop()) return FALSE;
    WINDOWPOS pos{handle, after, x, y, width, height, flags};
    // Handlers see the whole place, but move only what the caller moves.
    if (flags & SWP_NOMOVE) pos.x = window->frame.left, pos.y = window->frame.top;
    if (flags & SWP_NOSIZE) pos.cx = window->Width(), pos.cy = window->Height();
    if (!(flags & SWP_NOSENDCHANGING)) {
        SendMessage(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&pos));
        if (window->isDestroyed) return FALSE;
    }
    // The handler may have changed the flags as well as the numbers, so ignored coordinates are
    // replaced once more by the current ones.
    if (pos.flags & SWP_NOMOVE) pos.x = window->frame.left, pos.y = window->frame.top;
    if (pos.flags & SWP_NOSIZE) pos.cx = window->Width(), pos.cy = window->Height();
    // Negative sizes count as 0.
    RECT frame{pos.x, pos.y, pos.x + std::max(pos.cx, 0), pos.y + std::max(pos.cy, 0)};
    if (window->isHosted) {
        constexpr UINT kStays = SWP_NOMOVE | SWP_NOSIZE;
        // A change of state is excluded, since there the display has already changed and the
        // window only follows.
        if ((pos.flags & kStays) != kStays && !(pos.flags & SWP_STATECHANGED))
            Display::Get().Place(frame); // an event follows when the size really changes
        frame = Desktop().frame;
    }

    RECT oldFrame = window->frame;
    RECT oldClient = window->client;
    bool wasShown = window->IsShown();
    // Set up while the window still has its old place, and finished only when the new frame and
    // client area are known.
    PlacementRepair repair(*window);
    if (!(pos.flags & SWP_NOZORDER)) Reorder(*window, pos.hwndInsertAfter);
    // A window that is moved on purpose no longer wants the place from which a smaller screen
    // drove it.
    if (frame.left != oldFrame.left || frame.top != oldFrame.top) window->wantedCorner.reset();
    window->frame = frame;
    if (pos.flags & SWP_SHOWWINDOW) window->style |= WS_VISIBLE;
    if (pos.flags & SWP_HIDEWINDOW) window->style &= ~WS_VISIBLE;
    if (Width(oldFrame) != window->Width() || Height(oldFrame) != window->Height() ||
        (pos.flags & SWP_FRAMECHANGED))
        RecalculateClient(*window);
    if (window->isDestroyed) return FALSE;
    // Showing or hiding is repaired even with SWP_NOREDRAW.
    if (!(pos.flags & SWP_NOREDRAW) || wasShown != window->IsShown()) repair.Finish(pos.flags);
    RefreshContexts();

    ReportChange(*window, pos, oldFrame, oldClient, wasShown);
    const bool isSized = Width(oldFrame) != window->Width() || Height(oldFrame) != window->Height();
    if (IsDialogLike(*window) && !window->IsChild() && (isSized || wasShown != window->IsShown()))
        MakeRoomForDialogs();
    // The placement itself is done, so the answer is TRUE although the window is gone.
    if (window->isDestroyed) return TRUE;
    // Comes after the report, when the window already counts as hidden, so focus, capture and
    // activation do not stay with something invisible.
    if (wasShown && !window->IsShown()) {
        GiveUpFocusAndCapture(*window);
        GiveUpActivation(*window);
    }
    // Moving or resizing alone does not activate a window; it has to be reordered or shown, be
    // visible and not be a child.
    bool raises = !(pos.flags & SWP_NOZORDER) || (pos.flags & SWP_SHOWWINDOW);
    if (!(pos.flags & SWP_NOACTIVATE) && raises && !window->IsChild() && window->IsShown())
        Activate(window);
    return TRUE;
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(window, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL BringWindowToTop(HWND window) {
    // Without SWP_NOACTIVATE, so a visible window that is no child is activated too.
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

BOOL ShowWindow(HWND handle, int command) {
    WindowNode* window = CheckNode(handle);
    if (!window) return FALSE;
    BOOL wasShown = window->IsShown();
    if (command == SW_SHOWDEFAULT) command = SW_SHOW;
    bool show = command != SW_HIDE;
    // WM_SHOWWINDOW is sent only if the visibility really changes, and before it does.
    if (show != static_cast<bool>(wasShown)) {
        SendMessage(handle, WM_SHOWWINDOW, show, 0);
        if (window->isDestroyed) return wasShown;
    }
    UINT flags = SWP_NOMOVE | SWP_NOSIZE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW);
    // Without SWP_NOMOVE and SWP_NOSIZE, as ChangeState brings a new frame that must take effect.
    constexpr UINT kShowState = SWP_SHOWWINDOW;
    if (window->isHosted && show) {
        ShowHosted(command);
        FollowDisplaySize(); // before anybody places windows on it
        FollowDisplayState();
        // The display has dealt with the state by now. What is left is showing the window, so the
        // cases for minimising and maximising must not run again.
        command = SW_SHOW;
    }
    switch (command) {
    case SW_HIDE:
        SetWindowPos(handle, nullptr, 0, 0, 0, 0, flags | SWP_NOZORDER | SWP_NOACTIVATE);
        return wasShown;
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE:
    case SW_SHOWMINNOACTIVE:
        ChangeState(*window, WS_MINIMIZE, kShowState);
        // Passes the activation on, except for the command that promises to leave it alone.
        if (command != SW_SHOWMINNOACTIVE) GiveUpActivation(*window);
        return wasShown;
    case SW_SHOWMAXIMIZED:
        ChangeState(*window, WS_MAXIMIZE, kShowState);
        break;
    case SW_RESTORE:
    case SW_SHOWNORMAL:
        if (window->style & kStates)
            RestoreWindow(*window, kShowState);
        else
            SetWindowPos(handle, nullptr, 0, 0, 0, 0, flags | SWP_NOZORDER | SWP_NOACTIVATE);
        break;
    case SW_SHOWNOACTIVATE:
    case SW_SHOWNA:
        SetWindowPos(handle, nullptr, 0, 0, 0, 0, flags | SWP_NOZORDER | SWP_NOACTIVATE);
        return wasShown;
    default:
        SetWindowPos(handle, nullptr, 0, 0, 0, 0, flags | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    // Sends the first WM_MOVE and WM_SIZE once. Commands that returned above, such as SW_SHOWNA,
    // leave the mark set for a later one.
    if (!window->isDestroyed && std::exchange(window->awaitsFirstShow, false))
        SendSizeAndMove(*window, true, true);
    if (!window->isDestroyed && !window->IsChild()) Activate(window);
    return wasShown;
}

BOOL GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement) {
    WindowNode* window = CheckNode(handle);
    if (!window || !placement) return FALSE;
    placement->flags = window->restoresToMaximized ? WPF_RESTORETOMAXIMIZED : 0;
    placement->showCmd = window->style & WS_MINIMIZE   ? SW_SHOWMINIMIZED
                         : window->style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                                                       : SW_SHOWNORMAL;
    placement->ptMinPosition = placement->ptMaxPosition = {-1, -1};
    // While minimised or maximised the frame is not the normal place, so the saved one is given;
    // for the hosted window the display knows it.
    placement->rcNormalPosition = window->isHosted          ? Display::Get().NormalPlace()
                                  : window->style & kStates ? window->normal
                                                            : window->frame;
    return TRUE;
}

BOOL SetWindowPlacement(HWND handle, const WINDOWPLACEMENT* placement) {
    WindowNode* window = CheckNode(handle);
    if (!window || !placement) return FALSE;
    const RECT& normal = placement->rcNormalPosition;
    bool isMaximized = placement->showCmd == SW_SHOWMAXIMIZED;
    // A minimised or maximised window is not moved here. The new place is only stored below and is
    // used when the window is restored.
    if (window->isHosted) {
        Display::Get().Place(normal);
    } else if (!(window->style & kStates)) {
        SetWindowPos(handle, nullptr, normal.left, normal.top, Width(normal), Height(normal),
                     SWP_NOZORDER | SWP_NOACTIVATE);
    }
    window->normal = normal;
    ShowWindow(handle, static_cast<int>(placement->showCmd));
    // Set after ShowWindow, because minimising there writes the same field from the former state
    // and would overwrite the caller's wish.
    if (!window->isDestroyed)
        window->restoresToMaximized = !isMaximized && (placement->flags & WPF_RESTORETOMAXIMIZED);
    return TRUE;
}
