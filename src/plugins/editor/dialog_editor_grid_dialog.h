#pragma once

#include "gui/dialogs/gui_dialog.h"

class DialogEditorControl;

// The grid of the dialog editor: its steps, and whether it shows and controls snap to it.
class DialogEditorGridDialog : public GuiDialog {
public:
    DialogEditorGridDialog(GuiWindow* parent, DialogEditorControl& surface);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    DialogEditorControl& surface_;
};
