#pragma once

#include "gui/controls/gui_combo_box.h"
#include "sounds/drum_notes.h"

// A list of the drum sounds that any device has.
class DrumKitSoundControl : public GuiComboBox {
public:
    DrumKitSoundControl(EventWindow* dialog, int id, const String& shown)
        : GuiComboBox(dialog, nullptr, id) {
        for (const DrumNote& note : GetDefaultDrumNotes())
            AddString(note.name);
        SelectString(shown);
    }
};
