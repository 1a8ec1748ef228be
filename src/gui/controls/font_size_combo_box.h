#pragma once

#include "gui/controls/masked_combo_box.h"

// Lists the usual sizes of fonts, in points.
class FontSizeComboBox : public MaskedComboBox {
public:
    FontSizeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                     const String& allowedCharacters);
};
