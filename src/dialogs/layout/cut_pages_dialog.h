#pragma once

#include "gui/dialogs/gui_dialog.h"

// Where many scores are cut off.
class CutPagesDialog : public GuiDialog {
public:
    explicit CutPagesDialog(GuiWindow* parent);

    // Of a score of so many pages, the index of the first one that goes; -1 when it stays whole.
    int FindFirstPage(int pageCount) const;

    void BuildControls() override;
    void Accept() override;

private:
    bool countsFromStart_ = false;
    bool cutsLastPage_ = false; // at least, when there are too few pages
    int kept_ = 0;              // pages at the start
    int removed_ = 0;           // pages at the end
};
