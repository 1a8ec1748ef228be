#pragma once

#include "gui/dialogs/gui_dialog.h"
#include "playback/libraries/gpo_playback_settings.h"

// How scores are played with the GPO library. The caller stores what was chosen.
class GPOPlaybackSettingsDialog : public GuiDialog {
public:
    GPOPlaybackSettingsDialog(GuiWindow* parent, const GPOPlaybackSettings& settings);

    const GPOPlaybackSettings& GetSettings() const { return settings_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void ShowSettings();
    void UpdateFields();
    void ReadSettings();

    GPOPlaybackSettings settings_;
};
