#pragma once

#include "gui/dialogs/gui_dialog.h"

// Says that a MIDI device could not be opened, unless the user has had enough of it.
class MIDIFailureDialog : public GuiDialog {
public:
    MIDIFailureDialog(GuiWindow* parent, const String& message);

    bool IsLastWarning() const { return isLastWarning_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    const String message_;
    bool isLastWarning_ = false;
};
