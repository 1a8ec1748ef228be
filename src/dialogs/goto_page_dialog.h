#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks for the number of a page, which the score need not have.
class GotoPageDialog : public GuiDialog {
public:
    explicit GotoPageDialog(GuiWindow* parent);

    int GetPageNumber() const { return pageNumber_; }

    void BuildControls() override;

private:
    void Accept() override;

    int pageNumber_ = 0;
};
