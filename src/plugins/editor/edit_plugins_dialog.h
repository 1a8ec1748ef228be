#pragma once

#include "components/component_name.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>
#include <vector>

class GuiListBox;
class PluginListOwner;

// All script plug-ins, to be edited, made, deleted, and unloaded until the program ends.
class EditPluginsDialog : public GuiDialog, public ListBoxCallback {
public:
    // The list of those that the user has unloaded outlives the dialog, which changes it.
    EditPluginsDialog(GuiWindow* parent, PluginListOwner& owner, StringList& unloadedPaths);
    ~EditPluginsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    bool IsUnloaded(const String& path) const;
    void FillList(const String& selectedPath);
    void Edit(const ComponentName& plugin);
    void Delete(const ComponentName& plugin);
    void Unload(const String& path);
    void Load(const String& path);
    void TellUnreadable(const String& path);
    void RunButton(int button);

    PluginListOwner& owner_;
    StringList& unloadedPaths_;
    std::unique_ptr<GuiListBox> list_;
    std::vector<ComponentName> shown_; // as the list shows them
};
