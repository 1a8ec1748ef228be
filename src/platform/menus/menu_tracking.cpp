/*
 * Starts menu sessions for bars, system menus and context menus, and turns their outcome into
 * messages. Each start creates a MenuTracker on the stack, announces the menu, opens the first
 * item or pop-up, runs the loop and posts the chosen command. The rest answers which bar item is
 * open and lets code choose an item by id, with or without a running session.
 */
#include "platform/menus/menu_tracking.h"

#include "platform/base.h"
#include "platform/mdi/document_client.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/menus/menu_bar.h"
#include "platform/menus/menu_tracker.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/interface_text.h"
#include "platform/window/window_tree.h"

namespace platform {
namespace {

// A frame on the whole screen shows its menu bar on a small window of its own.
HWND DocumentOnBar(HWND bar) {
    // The window itself is asked first, then its owner.
    const HWND document = ZoomedDocument(bar);
    return document ? document : ZoomedDocument(GetWindow(bar, GW_OWNER));
}

// The choice is posted, so that its handler runs with the menu gone.
void PostChoice(const MenuTracker& tracker) {
    UINT chosen = tracker.Chosen();
    // Zero means that the session ended without a choice.
    if (!chosen) return;
    if (!tracker.ChoseSystemCommand()) {
        PostMessage(tracker.Owner(), WM_COMMAND, chosen, 0);
        return;
    }
    // On a bar it can only be the system menu of the maximised document.
    HWND target = tracker.Bar() ? DocumentOnBar(tracker.Bar()) : tracker.Owner();
    POINT pointer{};
    // A choice by keyboard sends the position (0, 0).
    if (tracker.WasChosenByMouse()) GetCursorPos(&pointer);
    PostMessage(target, WM_SYSCOMMAND, chosen, MAKELPARAM(pointer.x, pointer.y));
}

template <class Open>
void TrackBar(WindowNode& window, Open open) {
    // Copied because handlers run by Begin may destroy the window, after which `window` must not
    // be touched.
    HWND handle = window.handle;
    MenuTracker tracker(handle, handle, true);
    tracker.Begin(window.menu);
    if (!IsWindow(handle)) return;
    open(tracker);
    tracker.Run();
    PostChoice(tracker);
}

int ItemWithLetter(HMENU menu, WCHAR letter) {
    Menu* found = FindMenu(menu);
    for (size_t i = 0; found && i < found->items.size(); i++)
        if (Label(found->items[i].text).Key() == LowerCase(letter)) return static_cast<int>(i);
    return -1;
}

} // namespace

void TrackMenuBar(WindowNode& window, POINT press) {
    RECT bar = MenuBarOnScreen(window);
    POINT inBar{press.x - bar.left, press.y - bar.top};
    MenuBarLayout layout(window, Width(bar));
    // Zero means no button. The buttons act on the maximised document without opening a menu, so
    // no tracker is made.
    if (int button = layout.ButtonAt(inBar)) {
        WPARAM command = button == HTCLOSE       ? SC_CLOSE
                         : button == HTMINBUTTON ? SC_MINIMIZE
                                                 : SC_RESTORE;
        PostMessage(ZoomedDocument(window.handle), WM_SYSCOMMAND, command,
                    MAKELPARAM(press.x, press.y));
        return;
    }
    int item = layout.ItemAt(inBar);
    if (item < 0) return;
    TrackBar(window, [item](MenuTracker& tracker) { tracker.OpenBarItem(item, false); });
}

void TrackMenuBarByKey(WindowNode& window, WCHAR letter) {
    if (letter == u' ') {
        RECT frame = FrameOnScreen(window);
        return TrackSystemMenu(window,
                               {frame.left + window.client.left, frame.top + window.client.top});
    }
    if (!FindMenu(window.menu)) return;
    // Without a letter the first item is only selected, not opened.
    int item = letter ? ItemWithLetter(window.menu, letter) : 0;
    if (item < 0) return;
    TrackBar(window, [=](MenuTracker& tracker) {
        letter ? tracker.OpenBarItem(item, true) : tracker.SelectBarItem(item);
    });
}

void TrackSystemMenu(WindowNode& window, POINT at) {
    HMENU menu = GetSystemMenu(window.handle, FALSE);
    if (!menu) return;
    MenuTracker tracker(window.handle, nullptr, true);
    tracker.Begin(menu);
    tracker.OpenPopup(menu, at, 0);
    tracker.Run();
    PostChoice(tracker);
}

int OpenBarItem(HWND window) {
    MenuTracker* tracker = MenuTracker::Current();
    // A session on another window's bar, or one without a bar, answers -1.
    return tracker && tracker->Bar() == window ? tracker->BarItem() : -1;
}

HMENU ReachableMenu() {
    // A running session comes first, then the active window's menu, then that of the hosted frame.
    if (MenuTracker* tracker = MenuTracker::Current()) return tracker->RootMenu();
    WindowNode* active = FindNode(ActiveWindow());
    if (active && active->menu) return active->menu;
    WindowNode* frame = HostedFrame();
    return frame ? frame->menu : nullptr;
}

bool ChooseMenuItem(UINT id) {
    HMENU menu = ReachableMenu();
    MenuTracker* tracker = MenuTracker::Current();
    WindowNode* active = FindNode(ActiveWindow());
    // Follows the same order as ReachableMenu, so the command goes to the window whose menu was
    // searched.
    WindowNode* owner = active && active->menu ? active : HostedFrame();
    HWND target = tracker ? tracker->Owner() : owner ? owner->handle : nullptr;
    MenuPlace place = FindMenuItem(menu, id, false);
    if (!place.menu || !target) return false;
    if (!tracker && !IsWindowEnabled(target)) return false; // a dialog waits for its answer
    // Handlers bring a pop-up up to date when it opens.
    HMENU holder = place.menu->handle;
    // Empty when the item lies directly in the root menu, which has no opening to announce.
    MenuPlace parent = FindParentOf(menu, holder);
    if (parent.menu && !tracker)
        SendMessage(target, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(holder),
                    MAKELPARAM(parent.index, 0));
    // Searched again, because the handler may have removed, replaced or disabled the item, and the
    // earlier place may be stale.
    place = FindMenuItem(menu, id, false);
    if (!place.menu || !place.Item()->IsEnabled()) return false;
    // During a session the choice ends its loop, and the code that started it delivers the
    // command. Otherwise it is posted directly.
    if (tracker)
        tracker->Choose(*place.Item(), place.menu->isSystemMenu);
    else
        PostMessage(target, place.menu->isSystemMenu ? WM_SYSCOMMAND : WM_COMMAND, id, 0);
    return true;
}

} // namespace platform

using namespace platform;

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
    if (!IsMenu(menu) || !CheckNode(owner)) {
        SetLastError(ERROR_INVALID_MENU_HANDLE);
        return FALSE;
    }
    MenuTracker tracker(owner, nullptr, !(flags & TPM_NONOTIFY));
    tracker.Begin(menu);
    // The messages sent by Begin may have destroyed either one.
    if (!IsMenu(menu) || !IsWindow(owner)) return FALSE;
    tracker.OpenPopup(menu, {x, y}, flags);
    tracker.Run();
    // The id goes back to the caller and nothing is posted; 0 means no choice.
    if (flags & TPM_RETURNCMD) return static_cast<BOOL>(tracker.Chosen());
    PostChoice(tracker);
    return TRUE;
}
