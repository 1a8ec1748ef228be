// Making and destroying windows.

#include "platform/base.h"
#include "platform/display/display.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/mdi/document_client.h"
#include "platform/menus.h"
#include "platform/rectangles.h"
#include "platform/time/timer_list.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/compositor.h"
#include "platform/window/message_queue.h"
#include "platform/window/placement.h"
#include "platform/window/window_class.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_painting.h"

#include <algorithm>

namespace platform {
namespace {

// Unplaced windows stand one below the other: documents from the corner of their client on.
RECT DefaultPlace(const WindowNode& parent, bool hasSize, SIZE size) {
    static int count = 0;
    bool isTopLevel = &parent == &Desktop();
    // Top-level windows step through places 1 to 8 and then start again, so the first and the
    // ninth both lie at 24, 24. For other parents the new window is already in the list of
    // children, hence the - 1 that puts the first one at 0.
    int place = isTopLevel ? 1 + count++ % 8 : static_cast<int>(parent.children.size() - 1) % 8;
    int offset = 24 * place;
    if (!hasSize)
        size = {std::max(parent.ClientWidth() * 3 / 4, 200),
                std::max(parent.ClientHeight() * 3 / 4, 120)};
    return {offset, offset, offset + size.cx, offset + size.cy};
}

// Only a full overlapped window without parent or owner can become the hosted frame, and only
// while there is none yet.
bool IsProgramFrame(const CREATESTRUCT& record) {
    return !(record.style & (WS_CHILD | WS_POPUP)) && !record.hwndParent && !HostedFrame() &&
           (record.style & WS_OVERLAPPEDWINDOW) == WS_OVERLAPPEDWINDOW;
}

void PlaceNew(WindowNode& window, const CREATESTRUCT& record) {
    // Only x and cx are tested for CW_USEDEFAULT. If x has it, y is ignored, and if cx has it, so
    // is cy.
    bool isPlaced = record.x != CW_USEDEFAULT;
    bool isSized = record.cx != CW_USEDEFAULT;
    SIZE size{isSized ? std::max(record.cx, 0) : 0, isSized ? std::max(record.cy, 0) : 0};
    int x = isPlaced ? record.x : 0, y = isPlaced ? record.y : 0;
    window.frame = {x, y, x + size.cx, y + size.cy};
    bool isPopup = record.style & WS_POPUP; // whose maker places it later
    if (!isPopup && (!isPlaced || !isSized)) {
        RECT place = DefaultPlace(*window.parent, isSized, size);
        // A window with a position but no size gets the default size, moved to where the caller
        // wants it.
        if (isPlaced) place = Moved(place, x - place.left, y - place.top);
        window.frame = place;
    }
    if (window.isHosted) window.frame = Desktop().frame;
}

void NotifyParent(WindowNode& window, UINT event) {
    if (!window.IsChild() || (window.exStyle & WS_EX_NOPARENTNOTIFY)) return;
    SendMessage(window.parent->handle, WM_PARENTNOTIFY,
                MAKELONG(static_cast<WORD>(event), static_cast<WORD>(window.id)),
                reinterpret_cast<LPARAM>(window.handle));
}

// Clears what still refers to the handle and destroys the menus that belong to the window. Has to
// run before the node is retired.
void Forget(WindowNode& window) {
    TimerList::Get().RemoveFor(window.handle);
    MessageQueue::Get().DropFor(window.handle);
    if (window.menu && !window.IsChild()) DestroyMenu(window.menu);
    if (window.systemMenu) DestroyMenu(window.systemMenu);
}

// A parent hears of its end before its children do, and is gone after them.
void DestroyTree(WindowNode& window) {
    SendMessage(window.handle, WM_DESTROY, 0, 0);
    // Takes the front child anew each time, because handlers may destroy other children or this
    // window itself. The flag is read after the messages, so a retired node must stay readable
    // until these calls have returned.
    while (!window.isDestroyed && !window.children.empty())
        DestroyTree(*window.children.front());
    if (window.isDestroyed) return;
    GiveUpFocusAndCapture(window);
    SendMessage(window.handle, WM_NCDESTROY, 0, 0);
    Forget(window);
    RetireNode(window);
}

// Sends the creation messages in their fixed order and returns false if the window did not survive
// them. The client area is worked out between the two, so that WM_CREATE handlers can already
// measure it.
bool SendCreation(WindowNode& window, CREATESTRUCT& record) {
    auto parameter = reinterpret_cast<LPARAM>(&record);
    if (window.style & (WS_THICKFRAME | WS_CAPTION)) AskSizeLimits(window);
    if (!SendMessage(window.handle, WM_NCCREATE, 0, parameter)) {
        // A window that refuses WM_NCCREATE gets no WM_DESTROY; it is only cleaned up and retired.
        if (!window.isDestroyed) {
            Forget(window);
            RetireNode(window);
        }
        return false;
    }
    RecalculateClient(window);
    if (SendMessage(window.handle, WM_CREATE, 0, parameter) == -1) {
        // After WM_NCCREATE has succeeded, a refusal takes the normal way of destruction, with its
        // messages.
        DestroyWindow(window.handle);
        return false;
    }
    return !window.isDestroyed;
}

} // namespace
} // namespace platform

using namespace platform;

HWND CreateWindowEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x,
                    int y, int width, int height, HWND parentHandle, HMENU menuOrId,
                    HINSTANCE instance, void* parameter) {
    WindowClass* windowClass = WindowClass::Find(className);
    if (!windowClass) {
        SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
        return nullptr;
    }
    WindowNode* parent = parentHandle ? CheckNode(parentHandle) : nullptr;
    // A parent handle that is given must be valid, and a child cannot do without one.
    if ((parentHandle || (style & WS_CHILD)) && !parent) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return nullptr;
    }
    CREATESTRUCT record{parameter, instance, menuOrId, parentHandle, height,    width,
                        y,         x,        style,    text,         className, exStyle};
    // May change the record, so from here on the style is read from it and not from the argument.
    if (exStyle & WS_EX_MDICHILD) CompleteDocumentStyle(record);

    WindowNode& window = AddNode(*windowClass);
    HWND handle = window.handle;
    // The window stays hidden through all creation messages; ShowWindow makes it visible at the
    // end if the record asks for it.
    window.style = record.style & ~WS_VISIBLE;
    window.exStyle = record.dwExStyle;
    window.instance = instance;
    if (window.IsChild()) {
        window.parent = parent;
        window.id = reinterpret_cast<UINT_PTR>(menuOrId);
    } else {
        window.parent = &Desktop();
        // An owner is always a top-level window: if a control is given as parent, the window that
        // contains it becomes the owner. The desktop does not count as one.
        window.owner = parent && parent != &Desktop() ? &TopLevelOf(*parent) : nullptr;
        window.menu = menuOrId;
        window.isHosted = IsProgramFrame(record);
    }
    if (!(window.style & (WS_CHILD | WS_POPUP))) // only these two can lack a caption
        window.style |= WS_CAPTION | WS_CLIPSIBLINGS;
    // Must come before PlaceNew, which counts the parent's children to find the default place.
    window.parent->children.push_back(&window);
    // New children go below their siblings of a dialog, new top-level and document windows above.
    bool goesOnTop = !window.IsChild() || (exStyle & WS_EX_MDICHILD);
    if (goesOnTop) Reorder(window, HWND_TOP);
    PlaceNew(window, record);
    // The creation messages carry the real place and size instead of CW_USEDEFAULT.
    record.x = window.frame.left;
    record.y = window.frame.top;
    record.cx = window.Width();
    record.cy = window.Height();
    if (!SendCreation(window, record)) return nullptr;

    window.awaitsFirstShow = !window.IsChild() && !(record.style & WS_VISIBLE);
    SendSizeAndMove(window, true, true);
    if (window.isDestroyed) return nullptr;
    NotifyParent(window, WM_CREATE);
    if (window.style & (WS_MAXIMIZE | WS_MINIMIZE)) {
        bool minimize = window.style & WS_MINIMIZE;
        // Cleared so that ShowWindow starts from a normal window and makes the change itself, with
        // the frame set above as the normal place.
        window.style &= ~(WS_MAXIMIZE | WS_MINIMIZE);
        if (record.style & WS_VISIBLE) ShowWindow(handle, minimize ? SW_MINIMIZE : SW_MAXIMIZE);
    } else if (record.style & WS_VISIBLE) {
        ShowWindow(handle, SW_SHOW);
    }
    if (exStyle & WS_EX_MDICHILD) DocumentCreated(handle);
    // Handlers may have destroyed the window during any of these steps, so the handle is looked up
    // once more.
    return IsWindow(handle) ? handle : nullptr;
}

BOOL DestroyWindow(HWND handle) {
    WindowNode* window = CheckNode(handle);
    if (!window || window == &Desktop()) return FALSE;
    NotifyParent(*window, WM_DESTROY);
    // The parent's handler may already have destroyed the window, which still counts as success.
    // The same check comes before each later step, since all of them can run handlers.
    if (window->isDestroyed) return TRUE;
    if (window->IsShown())
        SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_HIDEWINDOW);
    // Windows owned by this one go first. The loop runs over a copy because each destruction
    // changes the desktop's list, and it skips those that have ended in the meantime.
    for (WindowNode* other : std::vector(Desktop().children))
        if (!other->isDestroyed && other->owner == window) DestroyWindow(other->handle);
    if (!window->isDestroyed) GiveUpActivation(*window);
    if (!window->isDestroyed) DestroyTree(*window);
    RefreshContexts();
    return TRUE;
}

BOOL IsWindow(HWND window) {
    return FindNode(window) != nullptr;
}
