// Building menus and asking about their items.

#include "platform/base.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/menus/menu_bar.h"
#include "platform/window.h"
#include "platform/window/handle_table.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

// The table is made at the first call and is not deleted, so menus can still be looked up while
// other static objects are being destroyed.
HandleTable<Menu, HMENU>& Menus() {
    static auto* menus = new HandleTable<Menu, HMENU>;
    return *menus;
}

// These bits go into an item's type. MF_POPUP is left out on purpose: an item with a pop-up is
// known by its subMenu handle.
constexpr UINT kTypeFlags =
    MF_SEPARATOR | MF_OWNERDRAW | MF_BITMAP | MF_MENUBARBREAK | MF_MENUBREAK;
// Either bit alone disables an item, and ChangeState clears both before it sets new ones.
constexpr UINT kDisabled = MF_GRAYED | MF_DISABLED;
// It answers for a missing item. As a position it turns into -1, which matches no item, and
// AppendMenu relies on that.
constexpr UINT kNoItem = 0xFFFFFFFF;

// The flags decide what the last two parameters mean: a submenu handle or an id, and the owner's
// data, a bitmap or text.
MenuItem MakeItem(UINT flags, UINT_PTR idOrMenu, const WCHAR* content) {
    MenuItem item;
    // Bits outside the two masks, such as MF_BYPOSITION, are dropped here and not stored with the
    // item.
    item.type = flags & kTypeFlags;
    item.state = flags & (kDisabled | MF_CHECKED);
    // A line break alone, without content, is a line too.
    if (!content && !(flags & (MF_OWNERDRAW | MF_POPUP | MF_BITMAP)) && !idOrMenu)
        item.type |= MF_SEPARATOR;
    if (flags & MF_POPUP)
        item.subMenu = reinterpret_cast<HMENU>(idOrMenu);
    else
        item.id = static_cast<UINT>(idOrMenu);
    // Owner-drawn is tested first, so with both flags set the content is kept as the owner's data
    // and not as a bitmap.
    if (flags & MF_OWNERDRAW)
        item.data = reinterpret_cast<UINT_PTR>(content);
    else if (flags & MF_BITMAP)
        item.picture = reinterpret_cast<HBITMAP>(const_cast<WCHAR*>(content));
    else if (content)
        item.text = content;
    return item;
}

// Sets the masked state bits of an item and answers the ones before.
DWORD ChangeState(HMENU menu, UINT item, UINT flags, UINT mask) {
    MenuItem* found = FindMenuItem(menu, item, flags & MF_BYPOSITION).Item();
    if (!found) return kNoItem;
    UINT old = found->state & mask;
    // Only bits inside the mask change. Enabling an item that is grayed and checked answers
    // MF_GRAYED and leaves MF_CHECKED set.
    found->state = (found->state & ~mask) | (flags & mask);
    return old;
}

void AddSystemItems(HMENU menu, DWORD style) {
    auto add = [menu](WPARAM command, const WCHAR* text, bool enabled) {
        AppendMenu(menu, MF_STRING | (enabled ? 0 : kDisabled), command, text);
    };
    // Whether a command is grayed follows from the style passed in: a window that is neither
    // minimised nor maximised gets a disabled Restore.
    add(SC_RESTORE, u"&Restore", style & (WS_MINIMIZE | WS_MAXIMIZE));
    add(SC_MOVE, u"&Move", true);
    add(SC_SIZE, u"&Size", style & WS_THICKFRAME);
    add(SC_MINIMIZE, u"Mi&nimize", style & WS_MINIMIZEBOX);
    add(SC_MAXIMIZE, u"Ma&ximize", style & WS_MAXIMIZEBOX);
    AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
    add(SC_CLOSE, style & WS_CHILD ? u"&Close\tCtrl+F4" : u"&Close\tAlt+F4", true);
}

} // namespace

bool MenuItem::IsSeparator() const {
    return type & MF_SEPARATOR;
}
// Separators count as disabled, so letters and Enter pass over them without a test of their own.
bool MenuItem::IsEnabled() const {
    return !(state & kDisabled) && !IsSeparator();
}

Menu* FindMenu(HMENU menu) {
    return Menus().Find(menu);
}

// A position counts in this menu only, while an id is searched through the submenus too. The place
// that comes back may therefore lie in a nested menu, and callers must use its menu and not the
// one they passed in.
MenuPlace FindMenuItem(HMENU handle, UINT item, bool byPosition) {
    Menu* menu = FindMenu(handle);
    if (!menu) return {};
    auto count = static_cast<int>(menu->items.size());
    if (byPosition) {
        // Values above the int range become negative here, so kNoItem fails the range test.
        auto index = static_cast<int>(item);
        return index >= 0 && index < count ? MenuPlace{menu, index} : MenuPlace{};
    }
    for (int i = 0; i < count; i++) {
        // An item with a submenu is searched inside but not compared by its own id. The search
        // goes depth first, so of two equal ids the one reached first wins.
        if (menu->items[i].subMenu) {
            MenuPlace inside = FindMenuItem(menu->items[i].subMenu, item, false);
            if (inside.menu) return inside;
        } else if (menu->items[i].id == item && !menu->items[i].IsSeparator()) {
            return {menu, i};
        }
    }
    return {};
}

// Finds the item that opens `subMenu`, at any depth below `root`. The answer is empty when
// `subMenu` is the root itself or does not hang below it.
MenuPlace FindParentOf(HMENU root, HMENU subMenu) {
    Menu* menu = FindMenu(root);
    for (int i = 0; menu && i < static_cast<int>(menu->items.size()); i++) {
        if (!menu->items[i].subMenu) continue;
        if (menu->items[i].subMenu == subMenu) return {menu, i};
        MenuPlace inside = FindParentOf(menu->items[i].subMenu, subMenu);
        if (inside.menu) return inside;
    }
    return {};
}

} // namespace platform

using namespace platform;

HMENU CreateMenu() {
    auto menu = std::make_unique<Menu>();
    Menu* made = menu.get();
    // The pointer was taken before ownership moved to the table. The menu keeps its own handle,
    // because code that holds only a Menu needs it for messages.
    return made->handle = Menus().Add(std::move(menu));
}

HMENU CreatePopupMenu() {
    return CreateMenu();
}

BOOL DestroyMenu(HMENU handle) {
    // The menu leaves the table before its submenus are destroyed, so a handle met a second time
    // on the way down is no longer found and the recursion stops.
    std::unique_ptr<Menu> menu = Menus().Remove(handle);
    if (!menu) {
        SetLastError(ERROR_INVALID_MENU_HANDLE);
        return FALSE;
    }
    for (const MenuItem& item : menu->items)
        if (item.subMenu) DestroyMenu(item.subMenu);
    return TRUE;
}

BOOL IsMenu(HMENU menu) {
    return FindMenu(menu) != nullptr;
}

// With an id the new item lands in whichever menu holds that id, possibly a submenu. When nothing
// matches, it goes to the end of `handle`.
BOOL InsertMenu(HMENU handle, UINT before, UINT flags, UINT_PTR idOrMenu, const WCHAR* content) {
    MenuPlace place = FindMenuItem(handle, before, flags & MF_BYPOSITION);
    Menu* menu = place.menu ? place.menu : FindMenu(handle);
    if (!menu) {
        SetLastError(ERROR_INVALID_MENU_HANDLE);
        return FALSE;
    }
    size_t index = place.menu ? place.index : menu->items.size();
    // Inserting at position 1 of three items makes the new one item 1 and moves the old one to 2.
    // Position 3 or higher appends.
    menu->items.insert(menu->items.begin() + index, MakeItem(flags, idOrMenu, content));
    return TRUE;
}

BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR idOrMenu, const WCHAR* content) {
    // MF_BYPOSITION is needed here: without it kNoItem would be taken for an id and searched
    // through the submenus.
    return InsertMenu(menu, kNoItem, flags | MF_BYPOSITION, idOrMenu, content);
}

BOOL ModifyMenu(HMENU menu, UINT item, UINT flags, UINT_PTR idOrMenu, const WCHAR* content) {
    MenuItem* found = FindMenuItem(menu, item, flags & MF_BYPOSITION).Item();
    if (!found) return FALSE;
    // The item is built anew, so a check mark or gray state that is not in `flags` is lost.
    MenuItem changed = MakeItem(flags, idOrMenu, content);
    // The old submenu goes with the old item, unless the caller passes the same handle again to
    // keep it.
    if (found->subMenu && found->subMenu != changed.subMenu) DestroyMenu(found->subMenu);
    *found = std::move(changed);
    return TRUE;
}

// Takes the item out but leaves its submenu alive, so whoever holds that handle must destroy it or
// attach it elsewhere. DeleteMenu destroys it too.
BOOL RemoveMenu(HMENU menu, UINT item, UINT flags) {
    MenuPlace place = FindMenuItem(menu, item, flags & MF_BYPOSITION);
    if (!place.menu) return FALSE;
    place.menu->items.erase(place.menu->items.begin() + place.index);
    return TRUE;
}

BOOL DeleteMenu(HMENU menu, UINT item, UINT flags) {
    MenuItem* found = FindMenuItem(menu, item, flags & MF_BYPOSITION).Item();
    if (!found) return FALSE;
    // The handle is copied first, because erasing the item makes `found` invalid. Destroying comes
    // last, so the parent does not point at a dead menu meanwhile.
    HMENU subMenu = found->subMenu;
    RemoveMenu(menu, item, flags);
    if (subMenu) DestroyMenu(subMenu);
    return TRUE;
}

DWORD EnableMenuItem(HMENU menu, UINT item, UINT flags) {
    // MF_ENABLED is zero, so passing it just clears both disabling bits.
    return ChangeState(menu, item, flags, kDisabled);
}

DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags) {
    return ChangeState(menu, item, flags, MF_CHECKED);
}

int GetMenuItemCount(HMENU handle) {
    Menu* menu = FindMenu(handle);
    // An empty menu answers 0, a missing one -1.
    return menu ? static_cast<int>(menu->items.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position) {
    MenuItem* item = FindMenuItem(menu, static_cast<UINT>(position), true).Item();
    return item && !item->subMenu ? item->id : kNoItem;
}

UINT GetMenuState(HMENU menu, UINT item, UINT flags) {
    MenuItem* found = FindMenuItem(menu, item, flags & MF_BYPOSITION).Item();
    if (!found) return kNoItem;
    UINT state = found->type | found->state;
    // For a submenu the item count stands above the low byte: five items add 0x500.
    if (found->subMenu)
        state |= MF_POPUP | static_cast<UINT>(GetMenuItemCount(found->subMenu)) << 8;
    return state;
}

BOOL GetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFO* info) {
    MenuItem* found = FindMenuItem(menu, item, byPosition).Item();
    if (!found || !info) return FALSE;
    if (info->fMask & MIIM_STATE) info->fState = found->state;
    if (info->fMask & MIIM_ID) info->wID = found->id;
    if (info->fMask & MIIM_SUBMENU) info->hSubMenu = found->subMenu;
    if (info->fMask & MIIM_DATA) info->dwItemData = found->data;
    if (info->fMask & (MIIM_TYPE | MIIM_FTYPE)) info->fType = found->type;
    // The text is cut to fit with its closing zero, but cch then reports the full length. "Open"
    // with cch 3 stores "Op" and sets cch to 4; a null buffer just asks for the length.
    if (info->fMask & (MIIM_TYPE | MIIM_STRING)) {
        if (info->dwTypeData && info->cch) {
            size_t length = std::min<size_t>(found->text.size(), info->cch - 1);
            std::copy_n(found->text.begin(), length, info->dwTypeData);
            info->dwTypeData[length] = 0;
        }
        info->cch = static_cast<UINT>(found->text.size());
    }
    return TRUE;
}

// Changes only the fields named in the mask, where ModifyMenu replaces the whole item.
BOOL SetMenuItemInfo(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFO* info) {
    MenuItem* found = FindMenuItem(menu, item, byPosition).Item();
    if (!found || !info) return FALSE;
    if (info->fMask & MIIM_STATE) found->state = info->fState;
    if (info->fMask & MIIM_ID) found->id = info->wID;
    if (info->fMask & MIIM_SUBMENU) found->subMenu = info->hSubMenu;
    if (info->fMask & MIIM_DATA) found->data = info->dwItemData;
    if (info->fMask & (MIIM_TYPE | MIIM_FTYPE)) found->type = info->fType;
    if ((info->fMask & (MIIM_TYPE | MIIM_STRING)) && info->dwTypeData)
        found->text = info->dwTypeData;
    return TRUE;
}

int GetMenuString(HMENU menu, UINT item, WCHAR* text, int capacity, UINT flags) {
    MENUITEMINFO info{};
    info.fMask = MIIM_STRING;
    info.dwTypeData = text;
    info.cch = static_cast<UINT>(std::max(capacity, 0));
    if (!GetMenuItemInfo(menu, item, flags & MF_BYPOSITION, &info)) return 0;
    auto length = static_cast<int>(info.cch);
    // GetMenuItemInfo reports the full length, so it is reduced to what was copied: "Paste" with
    // capacity 4 gives 3. Without a buffer the answer is 5.
    return text && capacity ? std::min(length, capacity - 1) : length;
}

HMENU GetSubMenu(HMENU menu, int position) {
    MenuItem* item = FindMenuItem(menu, static_cast<UINT>(position), true).Item();
    return item ? item->subMenu : nullptr;
}

HMENU GetMenu(HWND handle) {
    WindowNode* window = CheckNode(handle);
    return window && !window->IsChild() ? window->menu : nullptr;
}

BOOL SetMenu(HWND handle, HMENU menu) {
    WindowNode* window = CheckNode(handle);
    // A null menu is allowed and takes the bar away. The former menu is not destroyed and stays
    // with the caller.
    if (!window || window->IsChild() || (menu && !IsMenu(menu))) return FALSE;
    window->menu = menu;
    // Place, size and order stay as they are; the call is made for SWP_FRAMECHANGED, which has the
    // frame worked out again around the new bar.
    SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    return TRUE;
}

BOOL DrawMenuBar(HWND handle) {
    WindowNode* window = CheckNode(handle);
    if (!window) return FALSE;
    FrameLayout layout(*window); // more items may need another row
    // Setting the same menu again is the way to get the frame recalculated when the bar's height
    // has changed. Otherwise drawing the frame is enough.
    if (layout.client.top != window->client.top) return SetMenu(handle, window->menu);
    DrawFrame(*window);
    return TRUE;
}

HMENU GetSystemMenu(HWND handle, BOOL revert) {
    WindowNode* window = CheckNode(handle);
    if (!window || !(window->style & WS_SYSMENU)) return nullptr;
    // Reverting only throws the menu away and answers null; the next call builds a fresh one from
    // the style of that moment.
    if (revert && window->systemMenu) {
        DestroyMenu(window->systemMenu);
        window->systemMenu = nullptr;
        return nullptr;
    }
    if (!window->systemMenu) {
        window->systemMenu = CreatePopupMenu();
        // This mark makes choices from the menu go out as WM_SYSCOMMAND instead of WM_COMMAND.
        FindMenu(window->systemMenu)->isSystemMenu = true;
        AddSystemItems(window->systemMenu, window->style);
    }
    return window->systemMenu;
}

BOOL GetMenuInfo(HMENU handle, MENUINFO* info) {
    Menu* menu = FindMenu(handle);
    if (menu && info && (info->fMask & MIM_BACKGROUND)) info->hbrBack = menu->background;
    return menu && info;
}

BOOL SetMenuInfo(HMENU handle, const MENUINFO* info) {
    Menu* menu = FindMenu(handle);
    if (menu && info && (info->fMask & MIM_BACKGROUND)) menu->background = info->hbrBack;
    return menu && info;
}
