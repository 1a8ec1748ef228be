#pragma once

#include "app/preferences/preferences_page.h"

#include <memory>

class GuiTrackBar;

// Notes from a MIDI keyboard or guitar, and the frets that are chosen for notes on tablature.
class PreferencesDialogMIDI : public PreferencesPage {
public:
    PreferencesDialogMIDI(GuiPropertySheet* sheet, Preferences& preferences);
    ~PreferencesDialogMIDI() override;

    void BuildControls() override;
    bool Apply() override;

private:
    std::unique_ptr<GuiTrackBar> chordTime_;
};
