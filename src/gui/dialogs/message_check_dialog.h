#pragma once

#include "gui/dialogs/gui_dialog.h"

// A message that the user can ask not to see again. The caller remembers the answer.
class MessageCheckDialog : public GuiDialog {
public:
    MessageCheckDialog(GuiWindow* parent, const String& caption, const String& message);

    bool KeepShowing() const { return keepsShowing_; }

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    String caption_;
    String message_;
    bool keepsShowing_ = true;
};
