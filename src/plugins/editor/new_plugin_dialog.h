#pragma once

#include "gui/dialogs/gui_dialog.h"

class PluginListOwner;
struct ComponentName;

// Makes a new plug-in, with a method that only says its name.
class NewPluginDialog : public GuiDialog {
public:
    NewPluginDialog(GuiWindow* parent, PluginListOwner& owner);

    const String& GetPath() const { return path_; } // of what was made

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    int FindFault(const ComponentName& plugin) const; // the text that tells it; 0: none
    void Make();

    PluginListOwner& owner_;
    String path_;
};
