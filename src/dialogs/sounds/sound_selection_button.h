/*
 * Opens the sound menu in place of an ordinary press, and leaves the result to the callback.
 */
#pragma once

#include "dialogs/sounds/sound_selection_behaviour.h"
#include "gui/controls/gui_push_button.h"

// A button that opens a menu of sounds.
class SoundSelectionButton : public GuiPushButton, public SoundSelectionBehaviour {
public:
    // The button is the first base, so it is constructed before the behaviour takes it as its
    // owner.
    SoundSelectionButton(EventWindow* dialog, SoundSelectionCallback* callback, int id)
        : GuiPushButton(dialog, id), SoundSelectionBehaviour(*this, callback) {}

    bool CanPress() override {
        ShowMenu();
        return false;
    }

private:
    // The name of the chosen sound isn't shown on the button.
    void ShowSoundName(const String&) override {}
};
