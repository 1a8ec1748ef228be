#pragma once

#include "gui/dialogs/gui_dialog.h"

// Tells how to arrange, when there is nothing to arrange or nobody to play it.
class ArrangeWarningDialog : public GuiDialog {
public:
    explicit ArrangeWarningDialog(GuiWindow* parent);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
};
