#pragma once

#include "gui/dialogs/modeless_dialog.h"

class PluginListOwner;

// Runs lines of the plug-in language, one after the other.
class ScriptDialog : public ModelessDialog {
public:
    ScriptDialog(PluginListOwner& owner, GuiWindow* parent);

    bool OnCommand(int id, int code, HWND control) override;

private:
    void RunLine(const String& line);

    PluginListOwner& owner_;
};
