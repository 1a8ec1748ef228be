#pragma once

#include "core/files/disk_file.h"
#include "gui/dialogs/gui_dialog.h"

// Asks where a score's sound goes.
class SaveAudioDialog : public GuiDialog {
public:
    struct Settings {
        DiskFile file;
        bool letsNotesFade = true;
    };
    // The size that the file will have, and how long it plays.
    SaveAudioDialog(GuiWindow* parent, const Settings& settings, int64_t bytes, int seconds);

    const Settings& GetSettings() const { return settings_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void UpdateOK();
    void ChooseFolder();
    void Accept() override;

    Settings settings_;
    const int64_t bytes_;
    const int seconds_;
};
