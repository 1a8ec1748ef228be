#pragma once

#include "gui/controls/hot_key_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class VellomarCommandSet;

// Gives a command another key. Any key can be pressed, also those that close other dialogs.
class KeyBindingDialog : public GuiDialog, public HotKeyControlCallback {
public:
    KeyBindingDialog(GuiWindow* parent, VellomarCommandSet& set, int command);

    void BuildControls() override;
    LRESULT OnHotKey(HotKeyControl* control, KeyCode key, int repeat) override;

private:
    void Accept() override;

    VellomarCommandSet& set_;
    const int command_;
    std::unique_ptr<HotKeyControl> field_;
    KeyCode key_;
};
