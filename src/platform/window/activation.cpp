/*
 * Holds the handles of the active, focused and capturing windows and sends the messages that go
 * with each change. A message handler can run anything, even a further change of the same state,
 * so after some sends the code compares the state with what it expects and gives way if another
 * change came first. Handles kept across a send are looked up again with FindNode, since their
 * window may be gone. Activation and focus lean on each other: SetFocus activates the top-level
 * window first, and the default handling of WM_ACTIVATE calls SetFocus in turn.
 */
#include "platform/window/activation.h"

#include "platform/display/display.h"
#include "platform/window.h"
#include "platform/window/window_tree.h"

#include <utility>

namespace platform {
namespace {

HWND activeWindow = nullptr;
HWND focusWindow = nullptr;
HWND captureWindow = nullptr;
bool isProgramActive = true;
HWND activeBeforeLeaving = nullptr; // while another program has the desktop's focus

// The new handle is stored before either message goes out, so a WM_KILLFOCUS handler that calls
// GetFocus already gets the new window.
void MoveFocus(HWND window) {
    if (window == focusWindow) return;
    HWND old = std::exchange(focusWindow, window);
    if (FindNode(old)) SendMessage(old, WM_KILLFOCUS, reinterpret_cast<WPARAM>(window), 0);
    if (focusWindow != window) return; // the handler set another focus
    if (FindNode(window)) SendMessage(window, WM_SETFOCUS, reinterpret_cast<WPARAM>(old), 0);
}

void ShowActive(WindowNode& window, bool active) {
    SendMessage(window.handle, WM_NCACTIVATE, active, 0);
}

// Raises the owners too, from the outermost in, so that the whole group comes up together.
void Raise(WindowNode& window) {
    if (window.owner) Raise(*window.owner);
    // The front of the desktop's list is the top of the order, so a window already there is left
    // alone. SWP_NOACTIVATE is needed because activation is already under way.
    if (!window.isHosted && Desktop().children.front() != &window)
        SetWindowPos(window.handle, HWND_TOP, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
}

bool CanBeActive(const WindowNode& window) {
    return window.IsShown() && !window.IsDisabled() && !window.isDestroyed &&
           !(window.exStyle & WS_EX_NOACTIVATE);
}

} // namespace

HWND ActiveWindow() {
    return activeWindow;
}
HWND FocusWindow() {
    return focusWindow;
}
HWND CaptureWindow() {
    return captureWindow;
}

void Activate(WindowNode* window, bool byMouse) {
    HWND next = window ? window->handle : nullptr;
    if (next == activeWindow) return;
    HWND old = activeWindow;
    if (WindowNode* previous = FindNode(old)) {
        ShowActive(*previous, false);
        SendMessage(old, WM_ACTIVATE, WA_INACTIVE, reinterpret_cast<LPARAM>(next));
        if (activeWindow != old) return; // the handler activated another
    }
    // Stored only after the old window was told, so its handlers still see themselves as active,
    // and the check above can compare with the old handle.
    activeWindow = next;
    if (!window) return MoveFocus(nullptr);
    if (window->isDestroyed) return;
    Raise(*window);
    ShowActive(*window, true);
    SendMessage(next, WM_ACTIVATE, byMouse ? WA_CLICKACTIVE : WA_ACTIVE,
                reinterpret_cast<LPARAM>(old));
    // The WM_ACTIVATE handler usually brings the focus into the window. If it did not, a focus
    // left under another top-level window is cleared, or keys would go to an inactive window.
    WindowNode* focused = FindNode(focusWindow);
    if (activeWindow == next && focused && &TopLevelOf(*focused) != window) MoveFocus(nullptr);
}

// The nearest owner that can be active comes first, then the topmost other window, then none. A
// closing dialog thus returns to its owner even if an unrelated window lies above that.
void GiveUpActivation(WindowNode& node) {
    if (node.handle != activeWindow) return;
    for (WindowNode* owner = node.owner; owner; owner = owner->owner)
        if (CanBeActive(*owner)) return Activate(owner);
    for (WindowNode* window : Desktop().children)
        if (window != &node && CanBeActive(*window)) return Activate(window);
    Activate(nullptr);
}

void GiveUpFocusAndCapture(WindowNode& node) {
    WindowNode* holder = FindNode(captureWindow);
    if (holder && IsWithin(*holder, node)) ReleaseCapture();
    // Looked up after the capture is released, as the WM_CAPTURECHANGED handler may have moved the
    // focus.
    WindowNode* focused = FindNode(focusWindow);
    if (!focused || !IsWithin(*focused, node)) return;
    bool hasParent = node.IsChild() && node.parent && node.parent != &Desktop();
    MoveFocus(hasParent ? node.parent->handle : nullptr);
}

void SetProgramActive(bool active) {
    if (std::exchange(isProgramActive, active) == active) return;
    if (!active) {
        ReleaseCapture();
        // Must be noted before the next line clears the active window.
        activeBeforeLeaving = activeWindow;
        Activate(nullptr);
    }
    // Goes through a copy of the list, because a handler may create, destroy or reorder windows.
    for (WindowNode* window : std::vector(Desktop().children))
        if (!window->isDestroyed && !window->owner)
            SendMessage(window->handle, WM_ACTIVATEAPP, active, 0);
    // The exchange lets the remembered handle serve once; FindNode drops it if the window went
    // away meanwhile. A window that a WM_ACTIVATEAPP handler activated itself is not replaced.
    WindowNode* before = active ? FindNode(std::exchange(activeBeforeLeaving, nullptr)) : nullptr;
    if (before && !activeWindow) Activate(before);
}

} // namespace platform

using namespace platform;

HWND SetFocus(HWND window) {
    HWND old = FocusWindow();
    if (!window) {
        MoveFocus(nullptr);
        return old;
    }
    WindowNode* node = CheckNode(window);
    if (!node || !IsEnabledInTree(*node)) return nullptr;
    WindowNode& top = TopLevelOf(*node);
    // Activation may give the focus to the top-level window for a moment; MoveFocus below then
    // hands it on to the window that was asked for.
    if (top.handle != ActiveWindow()) {
        Activate(&top);
        if (node->isDestroyed || ActiveWindow() != top.handle) return old;
    }
    MoveFocus(window);
    return old;
}

HWND GetFocus() {
    return FocusWindow();
}
HWND GetActiveWindow() {
    return ActiveWindow();
}
HWND GetForegroundWindow() {
    return ActiveWindow();
}

HWND SetActiveWindow(HWND window) {
    HWND old = ActiveWindow();
    WindowNode* node = CheckNode(window);
    if (!node || node->IsChild()) return nullptr;
    Activate(node);
    return old;
}

BOOL SetForegroundWindow(HWND window) {
    WindowNode* node = CheckNode(window);
    if (!node) return FALSE;
    if (!isProgramActive) Display::Get().Raise();
    // A window that waits for a dialog stays behind it.
    if (!TopLevelOf(*node).IsDisabled()) Activate(&TopLevelOf(*node));
    return TRUE;
}

HWND SetCapture(HWND window) {
    if (!CheckNode(window)) return nullptr;
    HWND old = std::exchange(captureWindow, window);
    // A window that takes the capture again while holding it gets no message.
    if (old && old != window && FindNode(old))
        SendMessage(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    return old;
}

HWND GetCapture() {
    return CaptureWindow();
}

BOOL ReleaseCapture() {
    HWND old = std::exchange(captureWindow, nullptr);
    if (old && FindNode(old)) SendMessage(old, WM_CAPTURECHANGED, 0, 0);
    return TRUE;
}
