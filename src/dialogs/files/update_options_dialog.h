#pragma once

#include "document/score_update_options.h"
#include "gui/dialogs/gui_dialog.h"

#include <span>

class Music;

struct UpdateBox {
    int id;
    ScoreUpdateOptions::Update update;
    int explanation = 0; // a text that is grey with it
};

// A dialog with a box for each of some updates of an old score. The choices hold for all scores;
// boxes that this one has no need of are grey.
class UpdateOptionsDialog : public GuiDialog {
public:
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

protected:
    UpdateOptionsDialog(const ResId& dialogTemplate, GuiWindow* parent,
                        std::span<const UpdateBox> boxes, ScoreUpdateOptions& options,
                        uint32_t fileVersion, const Music& music);

    std::span<const UpdateBox> GetBoxes() const { return boxes_; }
    ScoreUpdateOptions& GetOptions() const { return options_; }
    uint32_t GetFileVersion() const { return fileVersion_; }
    const Music& GetMusic() const { return music_; }

private:
    const std::span<const UpdateBox> boxes_;
    ScoreUpdateOptions& options_;
    const uint32_t fileVersion_;
    const Music& music_;
};
