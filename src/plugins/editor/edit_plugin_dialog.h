#pragma once

#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>
#include <vector>

class PluginList;
class PluginMemberDialog;
class ScriptPlugin;
class TreeNode;

// Edits a script plug-in: its methods, data and dialogs. The plug-in and its file change with OK,
// and before a method runs.
class EditPluginDialog : public GuiDialog, public ListBoxCallback {
public:
    // With a method it opens that one at once, at a line of its stored text, from 0.
    EditPluginDialog(GuiWindow* parent, const String& path, PluginList& plugins,
                     const String& method = String(), int line = 0);
    ~EditPluginDialog() override;

    void RefreshLists();

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListGotFocus(GuiListBox* list) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    enum Kind { kMethods, kData, kDialogs, kKinds };

    void ReadMembers();
    ScriptPlugin* FindPlugin() const; // null for a library, too
    int FindKind() const;             // that the buttons act on; -1: none
    void ChooseKind(int kind);
    String FindFreeName(const String& name) const;

    void Add();
    void Edit();
    void Delete();
    void OpenBeside(std::unique_ptr<PluginMemberDialog> editor);
    void OpenMethodAt(const String& location, int line);
    void Run();
    bool IsChanged() const;
    bool StoreEditors();
    bool Save();
    void Accept() override {
        if (Save()) EndModal(true);
    }
    void Cancel() override;

    const String path_;
    PluginList& plugins_;
    const String firstMethod_;
    const int firstLine_;
    const std::unique_ptr<TreeNode> members_; // a copy
    String storedText_;                       // of all members, as the file has them
    std::unique_ptr<GuiListBox> lists_[kKinds];
    std::vector<std::unique_ptr<PluginMemberDialog>> editors_; // also those that were closed
};
