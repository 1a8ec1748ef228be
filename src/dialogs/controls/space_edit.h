#pragma once

#include "gui/controls/masked_edit_control.h"

// A field for a distance, which the user reads and types in spaces of the stave: "1.25".
class SpaceEdit : public MaskedEditControl {
public:
    SpaceEdit(EventWindow* dialog, EditControlCallback* callback, int id, int16_t value);

    // In 1/32 spaces. What is no number counts as 0.
    void SetValue(int16_t value);
    int16_t GetValue() const;
};
