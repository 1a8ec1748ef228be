#pragma once

#include "gui/dialogs/gui_dialog.h"

// A question that the user can ask not to be asked again. The caller remembers the answer, which is
// that of DoModal.
class YesNoNotAgainDialog : public GuiDialog {
public:
    YesNoNotAgainDialog(GuiWindow* parent, const String& title, const String& question);

    bool GetAskAgain() const { return asksAgain_; }

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    String title_;
    String question_;
    bool asksAgain_ = true;
};
