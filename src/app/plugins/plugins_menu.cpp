/*
 * Sorts plug-in commands into a menu behind its fixed items and takes them out again. Insert and
 * Delete go down one menu level for each entry of the category list, and both use FindSubMenu to
 * find the way. The item count taken at construction divides the menu: a separator stands at that
 * position and the plug-ins start one further, so the fixed part must not grow or shrink
 * afterwards.
 */
#include "app/plugins/plugins_menu.h"

#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_text.h"

#include <memory>

namespace {

// Without the mark of its key and its shortcut.
String GetSortKey(const String& itemText) {
    // "&Export\tCtrl+E" is compared as "EXPORT".
    const int tab = itemText.FindFirst(u'\t');
    return (tab < 0 ? itemText : itemText.First(tab)).Replace(u"&", u"").ToUpper();
}

int FindPlace(const GuiMenu& menu, int first, const String& text) {
    const String key = GetSortKey(text);
    int place = first;
    // Equal keys are passed over, so a second item of the same name lands behind the first.
    while (place < menu.ItemCount() && !(key < GetSortKey(menu.ItemTextAt(place))))
        ++place;
    return place;
}

// -1 when there is none.
int FindSubMenu(GuiMenu& menu, int first, const String& name) {
    for (int i = first; i < menu.ItemCount(); ++i)
        if (menu.GetSubMenuAt(i) && GetSortKey(menu.ItemTextAt(i)) == GetSortKey(name)) return i;
    return -1;
}

} // namespace

PluginsMenu::PluginsMenu(GuiMenu& menu) : menu_(menu), fixedItems_(menu.ItemCount()) {}

void PluginsMenu::Add(int commandId, const String& text, const StringList& categories) {
    // With 10 fixed items the separator goes to position 10 and the first plug-in to 11.
    if (menu_.ItemCount() == fixedItems_) menu_.AppendSeparator();
    Insert(menu_, fixedItems_ + 1, commandId, text, categories, 0);
}

void PluginsMenu::Insert(GuiMenu& menu, int first, int commandId, const String& text,
                         const StringList& categories, int depth) {
    if (depth == categories.Count())
        return menu.InsertItem(FindPlace(menu, first, text), commandId, text);
    const String& category = categories[depth];
    int place = FindSubMenu(menu, first, category);
    if (place < 0) {
        place = FindPlace(menu, first, category);
        menu.InsertPopup(place, std::make_unique<GuiMenu>(true), ToMenuText(category));
    }
    Insert(*menu.GetSubMenuAt(place), 0, commandId, text, categories, depth + 1);
}

void PluginsMenu::Remove(int commandId, const StringList& categories) {
    Delete(menu_, fixedItems_ + 1, commandId, categories, 0);
    if (menu_.ItemCount() == fixedItems_ + 1) menu_.RemoveItemAt(fixedItems_);
}

void PluginsMenu::Delete(GuiMenu& menu, int first, int commandId, const StringList& categories,
                         int depth) {
    if (depth == categories.Count()) {
        menu.DeleteItemAt(menu.PositionOfId(commandId));
        return;
    }
    const int place = FindSubMenu(menu, first, categories[depth]);
    if (place < 0) return;
    GuiMenu& category = *menu.GetSubMenuAt(place);
    Delete(category, 0, commandId, categories, depth + 1);
    // Tested after the deeper call has returned, so a chain of sub-menus that held one command
    // goes from the inside out.
    if (category.ItemCount() == 0) menu.RemoveItemAt(place);
}
