#pragma once

#include "gui/custom_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

// The start picture with a line about the version. A click closes it.
class AboutDialog : public GuiDialog {
public:
    AboutDialog(GuiWindow* parent, const String& versionLine);
    ~AboutDialog() override;

    bool OnInitDialog() override;
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;

private:
    const String versionLine_;
    std::unique_ptr<CustomControl> picture_;
};
