/*
 * Puts an EditMask in front of a combo box's keys: a handler that returns false refuses the key or
 * character.
 */
#pragma once

#include "gui/controls/edit_mask.h"
#include "gui/controls/gui_combo_box.h"

// A combo box whose field takes only what its mask allows.
class MaskedComboBox : public GuiComboBox {
public:
    MaskedComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, const EditMask& mask)
        : GuiComboBox(dialog, callback, id), mask_(mask) {}

    bool OnKeyDown(KeyCode key, int) override { return mask_.AllowsKey(key.GetKey()); }
    bool OnKeyUp(KeyCode key) override { return mask_.AllowsKey(key.GetKey()); }
    bool OnChar(WChar character) override { return mask_.AllowsChar(character); }

protected:
    // Derived classes may narrow it, as NumericComboBox does with a range.
    EditMask mask_;
};
