// What can be asked of and set on a single window.

#include "platform/base.h"
#include "platform/display/display.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/compositor.h"
#include "platform/window/window_class.h"
#include "platform/window/window_painting.h"

#include <algorithm>
#include <cstring>

using namespace platform;

namespace {

HWND HandleOf(const WindowNode* window) {
    return window ? window->handle : nullptr;
}

// Cuts the text to what fits together with its terminating zero and returns the length without
// that zero: "Button" into a capacity of 4 gives "But" and 3.
int CopyText(const std::u16string& text, WCHAR* target, int capacity) {
    if (!target || capacity <= 0) return 0;
    size_t length = std::min<size_t>(text.size(), capacity - 1);
    std::copy_n(text.begin(), length, target);
    target[length] = 0;
    return static_cast<int>(length);
}

// The bytes of a window's own data that an index names, or null.
char* ExtraBytes(WindowNode& window, int index) {
    // The whole LONG_PTR must lie inside the window's data: with 16 bytes of data and an 8-byte
    // LONG_PTR, indexes 0 to 8 pass. The sign is tested first because the sum is unsigned, where
    // -4 + 8 wraps round to 4 and would pass.
    bool fits = index >= 0 && index + sizeof(LONG_PTR) <= window.extra.size();
    if (!fits) SetLastError(ERROR_INVALID_PARAMETER);
    return fits ? window.extra.data() + index : nullptr;
}

void ChangeStyle(WindowNode& window, DWORD style) {
    // Being shown, minimised or maximised is more than a bit, but callers may set it as one.
    bool visibilityChanges = (style ^ window.style) & WS_VISIBLE;
    // Compares with the old style, so it must come before the assignment below. The hosted frame
    // goes full screen when its caption bits are cleared and returns when they are set.
    if (window.isHosted && (style ^ window.style) & WS_CAPTION)
        Display::Get().SetFullScreen(!(style & WS_CAPTION));
    window.style = style;
    if (!visibilityChanges) return RefreshContexts();
    // Puts the old visibility back so that ShowWindow has a real change to carry out. Setting
    // WS_VISIBLE on a hidden window thus stores the bit, clears it here and leaves the showing to
    // ShowWindow.
    window.style ^= WS_VISIBLE;
    ShowWindow(window.handle, style & WS_VISIBLE ? SW_SHOWNA : SW_HIDE);
}

} // namespace

BOOL GetWindowRect(HWND handle, RECT* onScreen) {
    WindowNode* window = CheckNode(handle);
    if (window && onScreen) *onScreen = FrameOnScreen(*window);
    return window && onScreen;
}

BOOL GetClientRect(HWND handle, RECT* client) {
    WindowNode* window = CheckNode(handle);
    if (window && client) *client = {0, 0, window->ClientWidth(), window->ClientHeight()};
    return window && client;
}

// The result only tells whether the handle is a window. With a null handle the point stays as it
// is and the call returns FALSE.
BOOL ClientToScreen(HWND window, POINT* point) {
    return MapWindowPoints(window, nullptr, point, 1), IsWindow(window);
}
BOOL ScreenToClient(HWND window, POINT* point) {
    return MapWindowPoints(nullptr, window, point, 1), IsWindow(window);
}

// A handle that names no window counts as the screen, with its origin at zero. Points move by the
// difference of the two client origins: from a client at (100, 50) to one at (30, 20), each moves
// by (70, 30). That shift is also returned, x in the low word and y in the high word.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
    WindowNode* source = FindNode(from);
    WindowNode* target = FindNode(to);
    POINT start = source ? ClientOrigin(*source) : POINT{};
    POINT end = target ? ClientOrigin(*target) : POINT{};
    POINT move{start.x - end.x, start.y - end.y};
    for (UINT i = 0; i < count; i++)
        points[i] = {points[i].x + move.x, points[i].y + move.y};
    return static_cast<int>(MAKELONG(static_cast<WORD>(move.x), static_cast<WORD>(move.y)));
}

HWND GetDesktopWindow() {
    return Desktop().handle;
}

HWND GetParent(HWND handle) {
    WindowNode* window = CheckNode(handle);
    if (!window) return nullptr;
    // For a window that is not a child this is its owner or null, not the desktop that holds it in
    // the tree.
    return HandleOf(window->IsChild() ? window->parent : window->owner);
}

HWND SetParent(HWND handle, HWND parentHandle) {
    WindowNode* window = CheckNode(handle);
    WindowNode* parent = parentHandle ? CheckNode(parentHandle) : &Desktop();
    // Putting a window below one of its own descendants would make a loop in the tree, which walks
    // up the parents could not leave.
    if (!window || !parent || IsWithin(*parent, *window)) return nullptr;
    HWND old = HandleOf(window->parent);
    if (window->parent == parent) return old;
    bool wasShown = window->IsShown();
    // Hidden while still under the old parent and shown again only under the new one, so that each
    // step works with the tree it belongs to.
    if (wasShown) ShowWindow(handle, SW_HIDE);
    std::erase(window->parent->children, window);
    window->parent = parent;
    // The front of the list is the top of the stacking order, so the window lands above its new
    // siblings.
    parent->children.insert(parent->children.begin(), window);
    if (wasShown) ShowWindow(handle, SW_SHOWNA);
    return old;
}

HWND GetWindow(HWND handle, UINT relation) {
    WindowNode* window = CheckNode(handle);
    if (!window) return nullptr;
    if (relation == GW_OWNER) return HandleOf(window->owner);
    if (relation == GW_CHILD)
        return window->children.empty() ? nullptr : window->children.front()->handle;
    if (!window->parent) return nullptr;
    const auto& siblings = window->parent->children;
    // Relies on a window being listed among its parent's children. Stepping to the next or
    // previous sibling would be invalid from an end iterator.
    auto at = std::find(siblings.begin(), siblings.end(), window);
    switch (relation) {
    case GW_HWNDFIRST:
        return siblings.front()->handle;
    case GW_HWNDLAST:
        return siblings.back()->handle;
    case GW_HWNDNEXT:
        return ++at == siblings.end() ? nullptr : (*at)->handle;
    case GW_HWNDPREV:
        return at == siblings.begin() ? nullptr : (*--at)->handle;
    }
    return nullptr;
}

BOOL IsChild(HWND ancestor, HWND handle) {
    WindowNode* parent = FindNode(ancestor);
    WindowNode* window = FindNode(handle);
    return parent && window && parent != window && IsWithin(*window, *parent);
}

BOOL IsWindowVisible(HWND handle) {
    WindowNode* window = FindNode(handle);
    return window && IsShownInTree(*window);
}

BOOL IsWindowEnabled(HWND handle) {
    WindowNode* window = FindNode(handle);
    return window && !window->IsDisabled();
}

BOOL IsIconic(HWND handle) {
    WindowNode* window = FindNode(handle);
    return window && (window->style & WS_MINIMIZE);
}

BOOL IsZoomed(HWND handle) {
    WindowNode* window = FindNode(handle);
    return window && (window->style & WS_MAXIMIZE);
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    WindowNode* window = CheckNode(handle);
    if (!window) return FALSE;
    BOOL wasDisabled = window->IsDisabled();
    // Both sides are 0 or 1 and are equal when nothing would change: enabling an enabled window
    // compares 0 with 0. No messages are sent then.
    if (wasDisabled == !enable) return wasDisabled;
    // Sent before the disabled bit is set, so the window handles it while still enabled.
    if (!enable) SendMessage(handle, WM_CANCELMODE, 0, 0);
    window->style ^= WS_DISABLED;
    SendMessage(handle, WM_ENABLE, enable != FALSE, 0);
    // A handler of the messages above may have destroyed the window. If not, the focus must leave
    // it, also when a window inside it has the focus.
    if (!enable && !window->isDestroyed) {
        WindowNode* focused = FindNode(FocusWindow());
        if (focused && IsWithin(*focused, *window)) SetFocus(nullptr);
    }
    return wasDisabled;
}

LONG_PTR GetWindowLong(HWND handle, int index) {
    WindowNode* window = CheckNode(handle);
    if (!window) return 0;
    switch (index) {
    case GWL_WNDPROC:
        return reinterpret_cast<LONG_PTR>(window->procedure);
    case GWL_HINSTANCE:
        return reinterpret_cast<LONG_PTR>(window->instance);
    case GWL_HWNDPARENT:
        return reinterpret_cast<LONG_PTR>(GetParent(handle));
    case GWL_ID:
        return static_cast<LONG_PTR>(window->id);
    case GWL_STYLE:
        return static_cast<LONG_PTR>(window->style);
    case GWL_EXSTYLE:
        return static_cast<LONG_PTR>(window->exStyle);
    case GWL_USERDATA:
        return window->userData;
    }
    LONG_PTR value = 0;
    // Copied bytewise because an index need not be aligned for a LONG_PTR. A stored zero and a bad
    // index both return 0, but the bad index also sets the last error.
    if (char* bytes = ExtraBytes(*window, index)) std::memcpy(&value, bytes, sizeof(value));
    return value;
}

LONG_PTR SetWindowLong(HWND handle, int index, LONG_PTR value) {
    WindowNode* window = CheckNode(handle);
    if (!window) return 0;
    // Read before the switch overwrites it, since the old value is the result.
    LONG_PTR old = GetWindowLong(handle, index);
    switch (index) {
    case GWL_WNDPROC:
        window->procedure = reinterpret_cast<WNDPROC>(value);
        break;
    case GWL_HINSTANCE:
        window->instance = reinterpret_cast<HINSTANCE>(value);
        break;
    case GWL_HWNDPARENT:
        // A child's parent is not changed this way: the call returns 0 and leaves the window as it
        // was. SetParent moves children.
        if (window->IsChild()) return 0;
        window->owner = FindNode(reinterpret_cast<HWND>(value));
        Reorder(*window, HWND_TOP);
        break;
    case GWL_ID:
        window->id = static_cast<UINT_PTR>(value);
        break;
    case GWL_STYLE:
        ChangeStyle(*window, static_cast<DWORD>(value));
        SendMessage(handle, WM_STYLECHANGED, static_cast<WPARAM>(GWL_STYLE), 0);
        break;
    case GWL_EXSTYLE:
        window->exStyle = static_cast<DWORD>(value);
        // A window that is not layered is opaque, so its alpha goes back to 255.
        if (!(window->exStyle & WS_EX_LAYERED))
            SetLayeredWindowAttributes(handle, 0, 255, LWA_ALPHA);
        break;
    case GWL_USERDATA:
        window->userData = value;
        break;
    default:
        if (char* bytes = ExtraBytes(*window, index)) std::memcpy(bytes, &value, sizeof(value));
    }
    return old;
}

int GetWindowText(HWND window, WCHAR* text, int capacity) {
    if (!text || capacity <= 0) return 0;
    // Done before the handle is checked, so that a failed call still leaves an empty string.
    text[0] = 0;
    if (!CheckNode(window)) return 0;
    return static_cast<int>(
        SendMessage(window, WM_GETTEXT, capacity, reinterpret_cast<LPARAM>(text)));
}

int GetWindowTextA(HWND window, char* text, int capacity) {
    if (!text || capacity <= 0) return 0;
    // One more character than the text for the terminating zero. A bad handle gives length 0,
    // hence a buffer of one and an empty result.
    std::u16string wide(GetWindowTextLength(window) + 1, 0);
    int length = GetWindowText(window, wide.data(), static_cast<int>(wide.size()));
    length = std::min(length, capacity - 1); // code page 1252: one byte each
    WideCharToMultiByte(CP_WESTERN, 0, wide.data(), length, text, length, nullptr, nullptr);
    text[length] = 0;
    return length;
}

int GetWindowTextLength(HWND window) {
    return CheckNode(window) ? static_cast<int>(SendMessage(window, WM_GETTEXTLENGTH, 0, 0)) : 0;
}

BOOL SetWindowText(HWND window, const WCHAR* text) {
    return CheckNode(window) &&
           SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : u""));
}

int GetClassName(HWND handle, WCHAR* name, int capacity) {
    WindowNode* window = CheckNode(handle);
    return window ? CopyText(window->windowClass->name, name, capacity) : 0;
}

// The window's own id wins, then that of the nearest ancestor that has one; 0 means that none was
// found on the way up.
DWORD GetWindowContextHelpId(HWND handle) {
    for (WindowNode* window = CheckNode(handle); window; window = window->parent)
        if (window->helpId) return window->helpId;
    return 0;
}

BOOL SetWindowContextHelpId(HWND handle, DWORD id) {
    WindowNode* window = CheckNode(handle);
    if (window) window->helpId = id;
    return window != nullptr;
}

BOOL SetLayeredWindowAttributes(HWND handle, COLORREF, BYTE alpha, DWORD flags) {
    WindowNode* window = CheckNode(handle);
    // Only the alpha value is supported; a call without LWA_ALPHA, such as one for a colour key
    // alone, fails.
    if (!window || !(flags & LWA_ALPHA)) return FALSE;
    if (window->alpha == alpha) return TRUE;
    window->alpha = alpha;
    // Only a window directly on the desktop has its screen area marked for repainting here.
    if (window->parent == &Desktop()) DamageScreen(window->frame);
    return TRUE;
}
