#pragma once

#include "gui/dialogs/gui_dialog.h"

// A question that the user can ask not to be asked again. The caller remembers the answer, which is
// that of DoModal. A notice has OK alone.
class YesNoNotAgainDialog : public GuiDialog {
public:
    enum Kind { kQuestion, kNotice };

    YesNoNotAgainDialog(GuiWindow* parent, const String& title, const String& question,
                        Kind kind = kQuestion);

    bool GetAskAgain() const { return asksAgain_; }
    bool WasClosed() const { return wasClosed_; } // without an answer

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    String title_;
    String question_;
    const Kind kind_;
    bool asksAgain_ = true;
    bool wasClosed_ = false;
};

// Asks while `asks` is set, and answers as last time afterwards. Both values are the caller's to
// keep.
bool AskOrRemember(GuiWindow* parent, const String& title, const String& question, bool& asks,
                   bool& answer);
