#pragma once

#include "dialogs/video/time_field.h"
#include "gui/dialogs/gui_dialog.h"

class ScoreContext;

// Asks by which time all hit points shall move. It suggests the time at which the score stands.
class HitPointShiftDialog : public GuiDialog {
public:
    HitPointShiftDialog(GuiWindow* parent, const ScoreContext& score);

    int64_t GetTime() const { return time_; } // 1/100000 seconds

    void BuildControls() override;
    void Accept() override;

private:
    const ScoreContext& score_;
    TimeField field_;
    int64_t time_ = 0;
};
