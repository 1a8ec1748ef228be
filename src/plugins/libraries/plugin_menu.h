#pragma once

#include "gui/menus/gui_menu.h"

struct LibraryEntries;
struct PluginMenuItem;

// Before the last item of the File menu, which ends the program.
void InsertBeforeLast(GuiMenu& menu, const PluginMenuItem& item);

// A menu bar that belongs to a library, which may draw its items itself.
class PluginMenu : public GuiMenu {
public:
    PluginMenu(const LibraryEntries& entries, MenuOwner& owner);
    // A menu that the library has made, and keeps.
    PluginMenu(HMENU menu, const LibraryEntries& entries, MenuOwner& owner);

    int GetWindowMenu() const { return windowMenu_; } // lists the open windows
    void SetWindowMenu(int place) { windowMenu_ = place; }

    LRESULT OnMeasureItem(MEASUREITEMSTRUCT& item) override;
    LRESULT OnDrawItem(const DRAWITEMSTRUCT& item) override;

private:
    const LibraryEntries& entries_;
    int windowMenu_ = 2;
};
