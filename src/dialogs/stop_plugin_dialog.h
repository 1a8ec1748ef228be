#pragma once

#include "gui/dialogs/gui_dialog.h"

// Stands there while a plug-in runs; its button asks the plug-in to stop.
class StopPluginDialog : public GuiDialog {
public:
    explicit StopPluginDialog(GuiWindow* parent);

    bool IsStopRequested() const { return isStopRequested_; }

    bool OnCommand(int id, int code, HWND control) override;

private:
    bool isStopRequested_ = false;
};
