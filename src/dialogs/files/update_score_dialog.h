#pragma once

#include "core/text/text.h"
#include "dialogs/files/update_options_dialog.h"

// Asks what is done to a score that an older version wrote, before it shows.
class UpdateScoreDialog : public UpdateOptionsDialog {
public:
    UpdateScoreDialog(GuiWindow* parent, ScoreUpdateOptions& options, uint32_t fileVersion,
                      const Music& music, const String& scoreName);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    const String scoreName_;
};
