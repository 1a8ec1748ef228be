#pragma once

#include "gui/controls/gui_combo_box.h"

// A list of all pitches, the highest first. Pitches are quarter tones, as notes have them.
class PitchCombo : public GuiComboBox {
public:
    PitchCombo(EventWindow* dialog, int id, ComboBoxCallback* callback, bool usesFlats);

    void SetUseFlats(bool usesFlats); // the same pitch stays selected
    int GetPitch() const;
    void SetPitch(int pitch);
    int GetDiatonicStep() const; // from C, seven to the octave, as the pitch is spelt

private:
    void Fill();
    int GetKey() const;

    bool usesFlats_;
};
