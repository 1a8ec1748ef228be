#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class HitPointListControl;
class ScoreContext;

// The moments of a film that the music has to meet, and what the score shows of them. OK is one
// step to undo.
class HitPointDialog : public GuiDialog {
public:
    HitPointDialog(GuiWindow* parent, ScoreContext& score);
    ~HitPointDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void Shift();
    void Store();

    ScoreContext& score_;
    std::unique_ptr<HitPointListControl> list_;
};
