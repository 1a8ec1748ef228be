/*
 * Runs a menu session as a message loop of its own: mouse and key messages steer the selection,
 * and the rest are dispatched as usual. Open pop-ups form a stack whose last entry is the deepest,
 * and beside it stands the index of the selected bar item. Callers use Begin, open something, then
 * Run, and afterwards read what was chosen; this code itself sends no command. Messages to the
 * owner run foreign handlers that may destroy windows or menus, so handles are looked up again
 * after them. Sessions can nest, each one remembering the session it interrupted.
 */
#include "platform/menus/menu_tracker.h"

#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/menus/menu_bar.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/input_queue.h"
#include "platform/window/interface_text.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace platform {
namespace {

// The innermost session. Trackers must end in the reverse order of their creation, as local
// variables do, or the chain through outer_ breaks.
MenuTracker* current = nullptr;

void RedrawBar(HWND window) {
    // Looked up by handle at each call, since the window may have been destroyed during the
    // session. A session without a bar finds nothing to draw.
    WindowNode* node = FindNode(window);
    if (node) DrawFrame(*node);
}

// Keeps a pop-up on the screen; one that finds no room below goes above `avoided`.
POINT FitOnScreen(POINT corner, SIZE size, const RECT& avoided, bool beside) {
    int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);
    // A submenu without room on the right goes to the left of its parent, overlapping it by 2
    // pixels. With an item starting at x 600 and a submenu 150 wide, the corner becomes 452.
    if (beside && corner.x + size.cx > width) corner.x = avoided.left - size.cx + 2;
    // It moves above only if it fits there completely; otherwise the clamp below pushes it up over
    // the avoided rectangle.
    if (!beside && corner.y + size.cy > height && avoided.top >= size.cy)
        corner.y = avoided.top - size.cy;
    // The upper bound is kept at 0 or more, because std::clamp is undefined when its bounds cross.
    // A pop-up larger than the screen starts at 0.
    corner.x = std::clamp<LONG>(corner.x, 0, std::max<LONG>(width - size.cx, 0));
    corner.y = std::clamp<LONG>(corner.y, 0, std::max<LONG>(height - size.cy, 0));
    return corner;
}

} // namespace

MenuTracker* MenuTracker::Current() {
    return current;
}

MenuTracker::MenuTracker(HWND owner, HWND bar, bool notifies)
    : owner_(owner), bar_(bar), notifies_(notifies), outer_(std::exchange(current, this)) {
    // MoveTo measures from this point whether the pointer has really moved since the menu opened.
    openedAt_ = InputQueue::Get().Pointer();
}

MenuTracker::~MenuTracker() {
    popups_.clear();
    // Reset before the redraw and while this tracker is still current, so that asking for the open
    // bar item during drawing yields -1.
    barItem_ = -1;
    RedrawBar(bar_);
    current = outer_;
}

void MenuTracker::Begin(HMENU menu) {
    // Stored even for a silent session, since the bar functions and RootMenu read it.
    root_ = menu;
    if (!notifies_) return;
    SendMessage(owner_, WM_ENTERMENULOOP, !bar_, 0);
    // The handler may destroy the owner or the menu, so callers check them before they open
    // anything.
    SendMessage(owner_, WM_INITMENU, reinterpret_cast<WPARAM>(menu), 0);
}

// Must come before the PopupMenu is made, since owners fill in or update items in this message and
// that changes the size.
void MenuTracker::AnnounceOpening(HMENU menu, int placeInParent) {
    if (!notifies_) return;
    bool isSystem = FindMenu(menu) && FindMenu(menu)->isSystemMenu;
    SendMessage(owner_, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu),
                MAKELPARAM(placeInParent, isSystem));
}

void MenuTracker::AnnounceSelection(const Menu* menu, int index) {
    if (!notifies_ || !menu || index < 0 || index >= static_cast<int>(menu->items.size())) return;
    const MenuItem& item = menu->items[index];
    UINT flags = item.type | item.state | (item.subMenu ? MF_POPUP : 0) |
                 (menu->isSystemMenu ? MF_SYSMENU : 0) | (byMouse_ ? MF_MOUSESELECT : 0);
    // An item with a submenu is named by its position, any other by its id.
    UINT name = item.subMenu ? static_cast<UINT>(index) : item.id;
    SendMessage(owner_, WM_MENUSELECT, MAKELONG(static_cast<WORD>(name), static_cast<WORD>(flags)),
                reinterpret_cast<LPARAM>(menu->handle));
}

void MenuTracker::SelectBarItem(int index) {
    // Pop-ups of the previous item go first, so an open pop-up belongs to the selected bar item.
    Close(0);
    barItem_ = index;
    RedrawBar(bar_);
    AnnounceSelection(FindMenu(root_), index);
}

void MenuTracker::OpenBarItem(int index, bool selectFirst) {
    SelectBarItem(index);
    WindowNode* window = FindNode(bar_);
    HMENU menu = GetSubMenu(root_, index);
    // A bar item without a submenu stays selected with nothing open; Enter on it does not choose a
    // command.
    if (!window || !menu) return;
    AnnounceOpening(menu, index);
    // The handler of WM_INITMENUPOPUP may have destroyed the window or the menu, so the earlier
    // pointer is not reused.
    window = FindNode(bar_);
    if (!window || !IsMenu(menu)) return;
    RECT bar = MenuBarOnScreen(*window);
    MenuBarLayout layout(*window, Width(bar));
    // The layout is measured after the handler ran, and by then the bar may have fewer items.
    if (index >= static_cast<int>(layout.items.size())) return;
    RECT item = Moved(layout.items[index], bar.left, bar.top);
    auto popup = std::make_unique<PopupMenu>(menu, owner_);
    popup->Open(FitOnScreen({item.left, item.bottom}, popup->Size(), item, false));
    popups_.push_back(std::move(popup));
    if (selectFirst) Top()->SelectNext(1);
}

void MenuTracker::OpenPopup(HMENU menu, POINT corner, UINT alignment) {
    AnnounceOpening(menu, 0);
    auto popup = std::make_unique<PopupMenu>(menu, owner_);
    SIZE size = popup->Size();
    // An empty rectangle at the requested point: a pop-up with no room below then ends at that
    // point. At y 700 with height 200 on a screen 768 high it opens at 500.
    RECT avoided{corner.x, corner.y, corner.x, corner.y};
    if (alignment & TPM_RIGHTALIGN) corner.x -= size.cx;
    if (alignment & TPM_CENTERALIGN) corner.x -= size.cx / 2;
    if (alignment & TPM_BOTTOMALIGN) corner.y -= size.cy;
    if (alignment & TPM_VCENTERALIGN) corner.y -= size.cy / 2;
    popup->Open(FitOnScreen(corner, size, avoided, false));
    popups_.push_back(std::move(popup));
}

void MenuTracker::OpenSubMenu(bool selectFirst) {
    PopupMenu* parent = Top();
    MenuItem* item = parent ? parent->SelectedItem() : nullptr;
    if (!item || !item->subMenu || !item->IsEnabled()) return;
    // Copied before the message, since a handler that changes the parent menu can leave `item`
    // dangling.
    HMENU menu = item->subMenu;
    AnnounceOpening(menu, parent->Selected());
    // The handler may have destroyed the submenu or closed the parent, and then there is nothing
    // to attach it to.
    if (!IsMenu(menu) || Top() != parent) return;
    RECT place = parent->ItemOnScreen(parent->Selected());
    auto popup = std::make_unique<PopupMenu>(menu, owner_);
    // Shifted to overlap the parent slightly: an item ending at x 200 with its top at 50 opens its
    // submenu at (198, 47).
    popup->Open(FitOnScreen({place.right - 2, place.top - 3}, popup->Size(), place, true));
    popups_.push_back(std::move(popup));
    if (selectFirst) Top()->SelectNext(1);
}

void MenuTracker::Close(size_t levels) {
    while (popups_.size() > levels)
        popups_.pop_back();
}

void MenuTracker::Run() {
    // The capture sends mouse messages to the owner even when the pointer is over other windows.
    // Losing it to another window ends the loop.
    SetCapture(owner_);
    MSG message;
    while (!isDone_ && IsWindow(owner_) && GetCapture() == owner_) {
        if (!GetMessage(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam)); // for the loop outside
            break;
        }
        if (isDone_) break; // chosen from outside while waiting
        if (HandleMouse(message) || HandleKey(message)) continue;
        // Timers, painting and everything else that is not menu input go on as usual.
        DispatchMessage(&message);
    }
    // Released only while it is still ours, so a window that took the capture meanwhile keeps it.
    if (IsWindow(owner_) && GetCapture() == owner_) ReleaseCapture();
    Close(0);
    if (!notifies_ || !IsWindow(owner_)) return;
    // Flags of 0xFFFF with no menu are the Win32 sign that the menu has closed.
    SendMessage(owner_, WM_MENUSELECT, MAKELONG(0, 0xFFFF), 0);
    SendMessage(owner_, WM_EXITMENULOOP, !bar_, 0);
}

int MenuTracker::BarItemAt(POINT pointer) const {
    WindowNode* window = FindNode(bar_);
    if (!window) return -1;
    RECT bar = MenuBarOnScreen(*window);
    return MenuBarLayout(*window, Width(bar)).ItemAt({pointer.x - bar.left, pointer.y - bar.top});
}

PopupMenu* MenuTracker::PopupAt(POINT pointer) const {
    // Searched from the deepest one back, because a submenu overlaps its parent and lies on top.
    for (auto popup = popups_.rbegin(); popup != popups_.rend(); ++popup)
        if ((*popup)->Covers(pointer)) return popup->get();
    return nullptr;
}

void MenuTracker::MoveTo(POINT pointer) {
    constexpr int kHandTremor = 3;
    // A move of up to 3 pixels still counts as the opening click. From x 100, reaching 103 changes
    // nothing, while 104 means dragging, and the next release may choose.
    if (std::abs(pointer.x - openedAt_.x) > kHandTremor ||
        std::abs(pointer.y - openedAt_.y) > kHandTremor)
        ignoresRelease_ = false;
    byMouse_ = true;
    PopupMenu* popup = PopupAt(pointer);
    if (!popup) {
        int barItem = BarItemAt(pointer);
        // With a pop-up open, moving along the bar opens the next menu; otherwise only the
        // selection moves.
        if (barItem >= 0 && barItem != barItem_) {
            bool wasOpen = !popups_.empty();
            wasOpen ? OpenBarItem(barItem, false) : SelectBarItem(barItem);
        } else if (Top() && barItem < 0 &&
                   (!Top()->SelectedItem() || !Top()->SelectedItem()->subMenu)) {
            // Leaving the menus clears the selection, except on an item that leads to a submenu.
            Top()->Select(-1);
        }
        return;
    }
    int index = popup->ItemAt(pointer);
    // Moving within the selected item stops here, so its open submenu is not closed and opened
    // again.
    if (index < 0 || index == popup->Selected()) return;
    auto level =
        std::find_if(popups_.begin(), popups_.end(), [&](auto& p) { return p.get() == popup; });
    // Keeps the pop-up under the pointer and those before it. With three open and the pointer in
    // the second, Close(2) drops the third, and the second becomes Top for OpenSubMenu.
    Close(level - popups_.begin() + 1);
    popup->Select(index);
    AnnounceSelection(popup->Items(), popup->Selected());
    OpenSubMenu(false);
}

void MenuTracker::Press(const MSG& message) {
    if (PopupAt(message.pt)) {
        // A press inside a pop-up is a new click, so its release counts.
        ignoresRelease_ = false;
        return MoveTo(message.pt);
    }
    int barItem = BarItemAt(message.pt);
    if (barItem >= 0 && barItem != barItem_) return OpenBarItem(barItem, false);
    if (barItem >= 0 && popups_.empty()) return OpenBarItem(barItem, false);
    // Reached by a press outside or on the bar item whose menu is already open; both end the
    // session. Only the press outside is put back, so it can still act where it fell.
    isDone_ = true;
    if (barItem < 0) InputQueue::Get().PutBack(message);
}

void MenuTracker::Release(POINT pointer) {
    // Only the first release can be skipped, the one that belongs to the press that opened the
    // menu.
    if (std::exchange(ignoresRelease_, false)) return;
    PopupMenu* popup = PopupAt(pointer);
    // Letting go over a gap or an item that is not selected chooses nothing.
    if (!popup || popup->ItemAt(pointer) != popup->Selected()) return;
    byMouse_ = true;
    if (popup == Top()) EnterSelected();
}

bool MenuTracker::HandleMouse(const MSG& message) {
    switch (message.message) {
    case WM_MOUSEMOVE:
        MoveTo(message.pt);
        return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
        Press(message);
        return true;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
        Release(message.pt);
        return true;
    case WM_MBUTTONDOWN:
    case WM_MBUTTONUP:
    case WM_MOUSEWHEEL:
        // Swallowed, so that windows underneath do not react while a menu is open.
        return true;
    }
    return false;
}

bool MenuTracker::HandleKey(const MSG& message) {
    if (message.message == WM_CHAR || message.message == WM_SYSCHAR) {
        // Control characters and the space are swallowed without a search.
        if (message.wParam > u' ') HandleCharacter(static_cast<WCHAR>(message.wParam));
        return true;
    }
    if (message.message == WM_KEYUP || message.message == WM_SYSKEYUP) return true;
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return false;
    byMouse_ = false;
    switch (message.wParam) {
    case VK_MENU:
    case VK_F10:
        isDone_ = true;
        break;
    case VK_ESCAPE:
        // Each press goes back one level. With a bar and one pop-up the sum is 2, so the pop-up
        // closes and the bar item stays selected; the next press ends the session. A lone context
        // menu ends at once.
        isDone_ = popups_.size() + (bar_ ? 1 : 0) <= 1;
        if (!isDone_) Close(popups_.size() - 1);
        break;
    case VK_UP:
    case VK_DOWN:
        if (!Top()) {
            OpenBarItem(barItem_, true);
        } else {
            Top()->SelectNext(message.wParam == VK_DOWN ? 1 : -1);
            AnnounceSelection(Top()->Items(), Top()->Selected());
        }
        break;
    case VK_LEFT:
        StepLeft();
        break;
    case VK_RIGHT:
        StepRight();
        break;
    case VK_RETURN:
        Top() ? EnterSelected() : OpenBarItem(barItem_, true);
        break;
    default:
        // Other keys are turned into WM_CHAR or WM_SYSCHAR, which come back through the loop to
        // HandleCharacter.
        TranslateMessage(&message);
    }
    return true;
}

void MenuTracker::StepLeft() {
    // The first pop-up is not closed by itself: from there the step goes to the neighbouring bar
    // item.
    if (popups_.size() > 1)
        Close(popups_.size() - 1);
    else
        StepBar(-1);
}

void MenuTracker::StepRight() {
    MenuItem* item = Top() ? Top()->SelectedItem() : nullptr;
    if (item && item->subMenu && item->IsEnabled())
        OpenSubMenu(true);
    else
        StepBar(1);
}

void MenuTracker::StepBar(int step) {
    int count = bar_ ? GetMenuItemCount(root_) : 0;
    if (count <= 0) return;
    // Adding the count keeps the remainder from going negative: of four items, stepping back from
    // 0 gives 3.
    int next = (barItem_ + step + count) % count;
    popups_.empty() ? SelectBarItem(next) : OpenBarItem(next, true);
}

void MenuTracker::HandleCharacter(WCHAR character) {
    Menu* menu = Top() ? Top()->Items() : FindMenu(root_);
    if (!menu) return;
    WCHAR wanted = LowerCase(character);
    auto count = static_cast<int>(menu->items.size());
    int selected = Top() ? Top()->Selected() : barItem_;
    std::vector<int> found;
    for (int i = 1; i <= count; i++) { // from the selected one on, so that repeating goes round
        // Starts after the selected item and ends with it: with item 0 of three selected the order
        // is 1, 2, 0. With none selected, -1, it is 0, 1, 2.
        int index = (selected + i + count) % count;
        const MenuItem& item = menu->items[index];
        if (item.IsEnabled() && Label(item.text).Key() == wanted) found.push_back(index);
    }
    if (found.empty()) return;
    if (!Top()) return OpenBarItem(found.front(), true);
    Top()->Select(found.front());
    AnnounceSelection(menu, found.front());
    // A letter that only one item has chooses it at once. With several, it only moves the
    // selection, and repeating it goes through them.
    if (found.size() == 1) EnterSelected();
}

void MenuTracker::EnterSelected() {
    MenuItem* item = Top() ? Top()->SelectedItem() : nullptr;
    if (!item || !item->IsEnabled()) return;
    if (item->subMenu) return OpenSubMenu(true);
    Choose(*item, Top()->Items()->isSystemMenu);
}

void MenuTracker::Choose(const MenuItem& item, bool isSystemCommand) {
    // Only notes the choice. The loop ends at its next check, and the id is read after Run, when
    // the item may no longer exist.
    chosen_ = item.id;
    choseSystemCommand_ = isSystemCommand;
    isDone_ = true;
}

} // namespace platform
