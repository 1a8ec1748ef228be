#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks for the number of a page.
class GotoPageDialog : public GuiDialog {
public:
    GotoPageDialog(GuiWindow* parent, int highestPage);

    int GetPageNumber() const { return pageNumber_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void Accept();

    int highestPage_;
    int pageNumber_ = 0;
};
