#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks for the number of a bar.
class GotoBarDialog : public GuiDialog {
public:
    explicit GotoBarDialog(GuiWindow* parent);

    int GetBarNumber() const { return barNumber_; }

    void BuildControls() override;
    void Accept() override;

private:
    int barNumber_ = 0;
};
