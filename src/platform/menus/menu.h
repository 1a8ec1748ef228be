#pragma once

#include "platform/types.h"

#include <string>
#include <vector>

namespace platform {

struct MenuItem {
    UINT type =
        0; // MF_SEPARATOR, MF_OWNERDRAW, MF_BITMAP, MF_MENUBARBREAK, MF_MENUBREAK, MFT_RADIOCHECK
    UINT state = 0; // MF_GRAYED, MF_DISABLED, MF_CHECKED
    UINT id = 0;
    HMENU subMenu = nullptr;
    std::u16string text; // a tab stands before the shortcut
    UINT_PTR data = 0;
    HBITMAP picture = nullptr;

    bool IsSeparator() const;
    bool IsEnabled() const;
};

struct Menu {
    HMENU handle = nullptr;
    bool isSystemMenu = false; // its ids are system commands of a window
    std::vector<MenuItem> items;
    HBRUSH background = nullptr;
};

struct MenuPlace {
    Menu* menu = nullptr;
    int index = -1;
    MenuItem* Item() const { return menu ? &menu->items[index] : nullptr; }
};

Menu* FindMenu(HMENU menu);
// By place, or by command id in the menu and all its sub-menus.
MenuPlace FindMenuItem(HMENU menu, UINT item, bool byPosition);
// The sub-menu that holds the item, for WM_INITMENUPOPUP: its handle and place in its parent.
MenuPlace FindParentOf(HMENU root, HMENU subMenu);

} // namespace platform
