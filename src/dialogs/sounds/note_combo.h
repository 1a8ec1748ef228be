#pragma once

#include "gui/controls/gui_combo_box.h"

// A list of the twelve keys of an octave, perhaps with an entry for none of them in front.
class NoteCombo : public GuiComboBox {
public:
    NoteCombo(EventWindow* dialog, ComboBoxCallback* callback, int id, bool hasBlank);

    // In quarter tones, as notes have them; octave 4 is that of middle C.
    int GetPitch(int octave) const;

private:
    const bool hasBlank_;
};
