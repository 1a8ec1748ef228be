#pragma once

#include "gui/controls/spin_helper.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

// Asks for the number that a bar shall have.
class BarNumberDialog : public GuiDialog {
public:
    explicit BarNumberDialog(GuiWindow* parent);

    int GetNumber() const { return number_; }

    void BuildControls() override;
    void Accept() override;

private:
    std::unique_ptr<SpinHelper> arrows_;
    int number_ = 1;
};
