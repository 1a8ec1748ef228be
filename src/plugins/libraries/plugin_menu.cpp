/*
 * Adds a library's items to a menu of the editor, and lets the library measure and draw the items
 * of its own menus.
 */
#include "plugins/libraries/plugin_menu.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "plugins/libraries/library_interface.h"
#include "plugins/plugin_list_owner.h"

#include <algorithm>

void InsertBeforeLast(GuiMenu& menu, const PluginMenuItem& item) {
    // With three items this is 2, the place of the last; an empty menu would give -1, so 0 is the
    // least.
    const int last = std::max(menu.ItemCount() - 1, 0);
    if (item.text == u"-")
        menu.InsertSeparator(last);
    else
        menu.InsertItem(last, item.commandId, item.text);
}

PluginMenu::PluginMenu(const LibraryEntries& entries, MenuOwner& owner)
    : GuiMenu(ResId(220_menu), &owner), entries_(entries) {}

PluginMenu::PluginMenu(HMENU menu, const LibraryEntries& entries, MenuOwner& owner)
    : GuiMenu(menu, &owner), entries_(entries) {}

LRESULT PluginMenu::OnMeasureItem(MEASUREITEMSTRUCT& item) {
    // The address travels as a number, so the library works on the caller's structure itself.
    if (entries_.measureItem) entries_.measureItem(0, reinterpret_cast<LibraryInt>(&item));
    return 0;
}

LRESULT PluginMenu::OnDrawItem(const DRAWITEMSTRUCT& item) {
    if (entries_.drawItem) entries_.drawItem(0, reinterpret_cast<LibraryInt>(&item));
    return 0;
}
