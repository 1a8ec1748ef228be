#pragma once

#include "components/shortcut_sets.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class EditedCommandSets;
class VellomarMainWindow;

// Copies, renames and deletes sets of shortcuts. Every change is on disk at once, but not the keys
// that were edited before.
class EditCommandSetsDialog : public GuiDialog, public ListBoxCallback {
public:
    // `name` is selected at first.
    EditCommandSetsDialog(GuiWindow* parent, VellomarMainWindow& window, EditedCommandSets& edited,
                          const String& name);

    const String& GetName() const { return name_; } // of the set that was selected last

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    void Fill();
    void Select(const String& name);
    void EnableButtons();
    String GetSelectedName() const;
    void Duplicate();
    void GiveNewName();
    void Delete();

    VellomarMainWindow& window_;
    EditedCommandSets& edited_;
    String name_;
    std::unique_ptr<ShortcutSets> sets_;
    std::unique_ptr<GuiListBox> list_;
};
