#pragma once

#include "dialogs/sounds/sound_selection_behaviour.h"
#include "gui/controls/gui_combo_box.h"

// Shows a sound; a menu of the others opens in place of its list.
class SoundSelectionControl : public GuiComboBox, public SoundSelectionBehaviour {
public:
    SoundSelectionControl(EventWindow* dialog, SoundSelectionCallback* callback, int id)
        : GuiComboBox(dialog, nullptr, id), SoundSelectionBehaviour(*this, callback) {}

    bool AllowMouseDown() override {
        ShowMenu();
        return false;
    }

private:
    void ShowSoundName(const String& name) override {
        if (GetCount() > 0 && GetItemText(0) == name) return;
        Clear();
        SetSelection(AddString(name));
    }
};
