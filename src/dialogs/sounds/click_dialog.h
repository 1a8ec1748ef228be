#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class DrumKitSoundControl;

// How the click sounds, in all scores. OK stores it.
class ClickDialog : public GuiDialog {
public:
    explicit ClickDialog(GuiWindow* parent);
    ~ClickDialog() override;

    void BuildControls() override;
    void Accept() override;

private:
    void Store();

    std::unique_ptr<DrumKitSoundControl> high_; // of the first beat
    std::unique_ptr<DrumKitSoundControl> low_;
};
