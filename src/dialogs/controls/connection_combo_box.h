#pragma once

#include "gui/controls/gui_combo_box.h"

// The MIDI connections that a new score has, one of which sounds an imported one.
class ConnectionComboBox : public GuiComboBox {
public:
    ConnectionComboBox(EventWindow* dialog, int id);

    int GetConnection() const;
};
