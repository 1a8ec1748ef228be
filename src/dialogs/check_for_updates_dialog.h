#pragma once

#include "gui/dialogs/gui_dialog.h"

// Reminds the user to look for a newer version.
class CheckForUpdatesDialog : public GuiDialog {
public:
    enum class Choice { Now, Later, Never };

    explicit CheckForUpdatesDialog(GuiWindow* parent);

    Choice GetChoice() const { return choice_; }

    void BuildControls() override;
    void Accept() override;

private:
    Choice choice_ = Choice::Now;
};
