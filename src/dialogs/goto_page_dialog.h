#pragma once

#include "gui/dialogs/gui_dialog.h"

// Asks for the number of a page, as pages count from the first one's number on.
class GotoPageDialog : public GuiDialog {
public:
    GotoPageDialog(GuiWindow* parent, int firstPage, int pageCount);

    int GetPageNumber() const { return pageNumber_; }

    void BuildControls() override;

private:
    void Accept() override;

    int firstPage_;
    int pageCount_;
    int pageNumber_ = 0;
};
