#pragma once

#include "dialogs/video/time_field.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <memory>

class EditContext;
class GuiComboBox;
class ScoreContext;

// How a score or a part writes the time over its music, how it counts frames, and when the score
// and its film start. OK is one step to undo.
class TimecodeSettingsDialog : public GuiDialog {
public:
    TimecodeSettingsDialog(GuiWindow* parent, ScoreContext& score, const PartSelection& part);
    ~TimecodeSettingsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void ShowTimes();
    void FillStaves();
    void UpdateFields(); // what can be changed
    void Store();
    void StoreTimes(const EditContext& edit);

    ScoreContext& score_;
    const PartSelection part_;
    TimeField scoreStart_;
    TimeField videoStart_; // after the start of the score
    TimeField videoOffset_;
    std::unique_ptr<GuiComboBox> stave_;
    std::vector<int32_t> staves_; // in the order of the list
};
