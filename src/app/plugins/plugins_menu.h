#pragma once

#include "core/text/string_list.h"

class GuiMenu;

// The plug-ins in the menu of that name, behind the commands that are always there: in the order of
// the alphabet, those of a category in a sub-menu.
class PluginsMenu {
public:
    explicit PluginsMenu(GuiMenu& menu);

    void Add(int commandId, const String& text, const StringList& categories);
    void Remove(int commandId, const StringList& categories);

private:
    static void Insert(GuiMenu& menu, int first, int commandId, const String& text,
                       const StringList& categories, int depth);
    static void Delete(GuiMenu& menu, int first, int commandId, const StringList& categories,
                       int depth);

    GuiMenu& menu_;
    const int fixedItems_;
};
