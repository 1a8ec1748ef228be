#pragma once

#include "document/page_aligner.h"
#include "gui/dialogs/gui_dialog.h"

// How the staves of some pages are aligned. The choices are offered again next time.
class AlignStavesDialog : public GuiDialog {
public:
    // By the numbers that the pages have.
    AlignStavesDialog(GuiWindow* parent, int firstPage, int lastPage);

    bool KeepsBars() const; // systems go on holding the same bars
    PageAligner::Wishes GetWishes() const;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void UpdateControls();
    void Accept() override;

    bool hasSeveralPages_;
    bool hasFacingPages_;
};
