#include "gui/controls/font_size_combo_box.h"

#include "graphics/font_lookup.h"

FontSizeComboBox::FontSizeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                                   const String& allowedCharacters)
    : MaskedComboBox(dialog, callback, id, EditMask(allowedCharacters)) {
    Clear();
    StringList sizes;
    GetStandardFontSizes(sizes);
    for (const String& size : sizes)
        AddString(size);
}
