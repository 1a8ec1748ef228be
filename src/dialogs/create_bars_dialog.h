#pragma once

#include "gui/controls/masked_edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class SrControl;

// Asks how many bars are to be added, and how long they are.
class CreateBarsDialog : public GuiDialog {
public:
    CreateBarsDialog(GuiWindow* parent, const String& musicFont, int highestCount);
    ~CreateBarsDialog() override;

    int GetCount() const { return count_; }
    int GetLength() const { return length_; } // 0: as the time signature says

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void Accept() override;

    const String musicFont_;
    std::unique_ptr<SrControl> lengthBox_;
    std::unique_ptr<MaskedEditControl> countField_;
    const int highestCount_;
    int count_;
    int length_ = 0;
};
