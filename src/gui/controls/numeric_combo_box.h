#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/masked_combo_box.h"

class NumericComboBoxCallback : public ComboBoxCallback {
public:
    // The text and its number as the key would leave them. False refuses the key; a changed value
    // is held against the limits in place of the typed one.
    virtual bool ValidateNumericText(GuiComboBox* combo, const String& text, int& value) = 0;

protected:
    ~NumericComboBoxCallback() = default;
};

// For a number that stays within limits while it is typed.
class NumericComboBox : public MaskedComboBox {
public:
    // An empty mask stands for the digits.
    NumericComboBox(EventWindow* dialog, NumericComboBoxCallback* callback, int id, int minimum,
                    int maximum, const EditMask& mask = EditMask());

    bool OnChar(WChar character) override;

private:
    NumericComboBoxCallback* callback_;
};
