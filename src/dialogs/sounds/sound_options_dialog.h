#pragma once

#include "dialogs/sounds/sound_menu.h"
#include "gui/dialogs/gui_dialog.h"

// How sounds are listed and numbered. The caller stores what was chosen.
class SoundOptionsDialog : public GuiDialog {
public:
    struct Options {
        SoundListMode mode = SoundListMode::ByGroup;
        bool programNumbersFrom0 = false;
        bool usesShortNames = false; // of instruments, in the mixer
    };
    SoundOptionsDialog(GuiWindow* parent, const Options& options);

    const Options& GetOptions() const { return options_; }

    void BuildControls() override;
    void Accept() override;

private:
    Options options_;
};
