#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class DrumKitSoundControl;
struct PlaybackPreferences;

// How the click sounds, in all scores. OK stores it.
class ClickDialog : public GuiDialog {
public:
    ClickDialog(GuiWindow* parent, PlaybackPreferences& preferences);
    ~ClickDialog() override;

    void BuildControls() override;
    void Accept() override;

private:
    void Store();

    PlaybackPreferences& preferences_;
    std::unique_ptr<DrumKitSoundControl> high_; // of the first beat
    std::unique_ptr<DrumKitSoundControl> low_;
};
