#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <functional>

// Stands there while a plug-in runs; its button asks the plug-in to stop.
class StopPluginDialog : public GuiDialog {
public:
    // `whenStopped` is called at once when the button is pressed.
    StopPluginDialog(GuiWindow* parent, std::function<void()> whenStopped);

    // Also beside a modal window that shows next, and disables all others.
    void StayUsable();

    bool IsStopRequested() const { return isStopRequested_; }

    bool OnCommand(int id, int code, HWND control) override;

private:
    const std::function<void()> whenStopped_;
    bool isStopRequested_ = false;
};
