#pragma once

#include "gui/controls/gui_combo_box.h"

// Lists the user's libraries of chord diagrams. Its last entry makes a new one.
class ChordLibrariesCombo : public GuiComboBox {
public:
    ChordLibrariesCombo(EventWindow* dialog, ComboBoxCallback* callback, int id);

    void Fill(const String& selected); // with or without the mark of the user's components
    bool IsNewEntrySelected() const;
    // When the last entry is selected: asks for a name, and selects the new library.
    bool CreateNewLibrary();
};
