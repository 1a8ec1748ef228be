#pragma once

#include "gui/application/gui_application.h"
#include "gui/dialogs/gui_dialog.h"

// A dialog that stays open while the user works elsewhere. Closing only hides it.
class ModelessDialog : public GuiDialog, public MessageFilter {
public:
    ModelessDialog(const ResId& dialogTemplate, GuiWindow* parent);
    ~ModelessDialog() override;

    void ShowInFront(); // makes the window the first time

    bool OnCommand(int, int, HWND) override { return false; } // OK and Cancel end nothing
    // The keys that move through its controls: the program's loop doesn't know them.
    bool FilterMessage(MSG& message) override;
};
