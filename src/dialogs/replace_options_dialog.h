#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks what becomes of a file that is already there, when several are written.
class ReplaceOptionsDialog : public GuiDialog {
public:
    enum Choice { kReplace, kSkip, kReplaceAll, kStop, kCancel };

    ReplaceOptionsDialog(GuiWindow* parent, const String& fileName);

    Choice GetChoice() const { return choice_; }
    bool Stops() const { return choice_ == kStop || choice_ == kCancel; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    const String fileName_;
    Choice choice_ = kSkip;
};
