#pragma once

#include "app/preferences/edited_command_sets.h"
#include "app/preferences/preferences_page.h"
#include "components/shortcut_sets.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_box_callback.h"
#include "gui/key_code.h"

#include <memory>

class CommandState;
class GuiComboBox;
class GuiListBox;
class VellomarCommandSet;
class VellomarMainWindow;

// Which keys run which commands, and which commands the menus offer. The page works on a set of its
// own; the one in use changes with OK.
class PreferencesDialogMenusAndShortcuts : public PreferencesPage,
                                           public ComboBoxCallback,
                                           public ListBoxCallback {
public:
    PreferencesDialogMenusAndShortcuts(GuiPropertySheet* sheet, VellomarMainWindow& window);
    ~PreferencesDialogMenusAndShortcuts() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    bool Apply() override;

private:
    void LoadSet(const String& name); // and shows it
    bool IsUserSet() const;
    void MakeNewSet();
    void EditSets();

    void Rebuild();
    void ListSets();
    void ListCommands();
    void ShowCommand();
    CommandState* GetSelectedCommand() const; // null: none
    void AddKey();
    void RemoveKey();

    VellomarMainWindow& window_;
    EditedCommandSets edited_;
    std::shared_ptr<VellomarCommandSet> set_; // that is shown
    std::unique_ptr<ShortcutSets> sets_;
    std::unique_ptr<GuiComboBox> setBox_;
    std::unique_ptr<GuiListBox> categories_;
    std::unique_ptr<GuiListBox> commands_;
    std::unique_ptr<GuiListBox> keys_;
};
