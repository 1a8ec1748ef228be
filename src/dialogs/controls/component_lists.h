/*
 * Fills a list box or a combo box with component names while it is being constructed, then selects
 * the wanted name. The manager is read only at that time and not kept, so a later rescan does not
 * reach the list.
 */
#pragma once

#include "components/vellomar_component_manager.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"

// Lists of the components of one kind, by their names. Without the wanted one the first is
// selected.
class TemplatesListBox : public GuiListBox {
public:
    TemplatesListBox(EventWindow* dialog, ListBoxCallback* callback, int id, const String& selected,
                     const VellomarComponentManager& components)
        : GuiListBox(dialog, callback, id) {
        // Redrawing is off while the names are added, so that the box is not painted anew for each
        // one.
        SetRedraw(false);
        for (const ComponentName& component : components.ListComponents())
            AddString(component.name);
        SetRedraw(true);
        // A negative answer means that no entry matched, and the first row is taken instead.
        if (SelectString(selected) < 0) SetSelection(0);
    }
};

class TemplatesComboBox : public GuiComboBox {
public:
    TemplatesComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                      const String& selected, const VellomarComponentManager& components)
        : GuiComboBox(dialog, callback, id) {
        for (const ComponentName& component : components.ListComponents())
            AddString(component.name);
        if (SelectString(selected) < 0) SetSelection(0);
    }
};
