#pragma once

#include "gui/controls/gui_combo_box.h"

// A combo box of a dialog, for classes that are to be told apart from the plain ones.
class CustomComboBox : public GuiComboBox {
public:
    CustomComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id)
        : GuiComboBox(dialog, callback, id) {}
};
