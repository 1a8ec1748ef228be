#pragma once

#include "gui/controls/gui_combo_box.h"

// Lists the installed fonts, without those that are pictures of characters.
class FontNameComboBox : public GuiComboBox {
public:
    FontNameComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id);
    FontNameComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int x, int y,
                     int width, int height, bool isSorted, Kind kind);

private:
    void Fill();
};
