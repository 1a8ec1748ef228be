#pragma once

#include "dialogs/files/update_options_dialog.h"

// Which of the present looks a score takes that an older version wrote.
class UpdateScoreAppearanceOptionsDialog : public UpdateOptionsDialog {
public:
    UpdateScoreAppearanceOptionsDialog(GuiWindow* parent, ScoreUpdateOptions& options,
                                       uint32_t fileVersion, const Music& music);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
};
