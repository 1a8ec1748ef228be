/*
 * Shows a shortcut set from the top down, as categories, the commands of one category and the keys
 * of one command, and lets the user change it. LoadSet fetches a set from edited_ and Rebuild
 * refills the lists below it; ShowCommand does the last step alone. Changes stay in the shared
 * objects of edited_ until Apply saves them and hands the name to the window. Keys are changed in
 * user sets alone; for the others AddKey offers a copy.
 */
#include "app/preferences/preferences_dialog_menus_and_shortcuts.h"

#include "app/mainwindow/makers_pages.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/preferences/edit_command_sets_dialog.h"
#include "app/preferences/key_binding_dialog.h"
#include "app/preferences/new_command_set_dialog.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "texts/audio_export.h"
#include "texts/preferences.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kSets = 2018,
    kCategories = 2004,
    kCommands = 2006,
    kCommandsTitle = 2032,
    kKeys = 2034,
    kInMenus = 2009,
    kAddKey = 2021,
    kRemoveKey = 2023,
    kShowAll = 2028,
    kHideAll = 2030,
};

struct Category {
    int category; // of the command table
    int title;
};
// In the order of the list box: the row is the index here, not the category number. Row 3, for
// example, is Notes.
constexpr Category kShownCategories[] = {
    {CommandCategory::File, 12160_text},
    {CommandCategory::Edit, 12161_text},
    {CommandCategory::View, 12162_text},
    {CommandCategory::Notes, 12165_text},
    {CommandCategory::Create, 12163_text},
    {CommandCategory::Play, 12164_text},
    {CommandCategory::Layout, 12166_text},
    {CommandCategory::HouseStyle, 12167_text},
    {CommandCategory::Plugins, 12177_text},
    {CommandCategory::Window, 12168_text},
    {CommandCategory::Help, 12169_text},
    {CommandCategory::TextStyles, 12173_text},
    {CommandCategory::LineStyles, 12174_text},
    {CommandCategory::ClefStyles, 12175_text},
    {CommandCategory::StaveTypes, 12178_text},
    {CommandCategory::Selecting, 12341_text},
    {CommandCategory::MovingAround, 12342_text},
    {CommandCategory::Zoom, 4300_text},
    {CommandCategory::Intervals, 12343_text},
    {CommandCategory::MovingObjects, 12344_text},
    {CommandCategory::Tuplets, 12346_text},
    {CommandCategory::Keypad, 12335_text},
    {CommandCategory::KeypadCommonNotes, 12339_text},
    {CommandCategory::KeypadMoreNotes, 12340_text},
    {CommandCategory::KeypadBeams, 12336_text},
    {CommandCategory::KeypadArticulations, 12337_text},
    {CommandCategory::KeypadAccidentals, 12338_text},
    {CommandCategory::Other, 12170_text},
};

// Also the index into kShownCategories, where it is used without a test, so it must stay within
// that table.
int lastCategory = 0; // row, until the editor ends

} // namespace

// The loader keeps a reference to the window, which has to outlive the page.
PreferencesDialogMenusAndShortcuts::PreferencesDialogMenusAndShortcuts(GuiPropertySheet* sheet,
                                                                       VellomarMainWindow& window)
    : PreferencesPage(ResId(24000_dialog), sheet, Texts::MenusAndShortcutsPage,
                      window.GetPreferences()),
      window_(window),
      edited_([&window](const String& name) { return window.LoadCommandSet(name); }) {}

PreferencesDialogMenusAndShortcuts::~PreferencesDialogMenusAndShortcuts() = default;

void PreferencesDialogMenusAndShortcuts::BuildControls() {
    setBox_ = std::make_unique<GuiComboBox>(this, this, kSets);
    categories_ = std::make_unique<GuiListBox>(this, this, kCategories);
    commands_ = std::make_unique<GuiListBox>(this, this, kCommands);
    keys_ = std::make_unique<GuiListBox>(this, this, kKeys);
    for (const Category& each : kShownCategories)
        categories_->AddString(ResId(each.title).GetString());
    categories_->SetSelection(lastCategory);
    LoadSet(window_.GetCommandSet()->GetName());
}

// --- Sets ---

void PreferencesDialogMenusAndShortcuts::LoadSet(const String& name) {
    // Made anew, because the dialogs for sets may have added or removed some since the last time.
    sets_ = std::make_unique<ShortcutSets>();
    // Can be a set of another name than the one asked for, so the code below goes by
    // set_->GetName().
    set_ = edited_.Get(name);
    Rebuild();
}

bool PreferencesDialogMenusAndShortcuts::IsUserSet() const {
    return !set_->IsDefaultSet() && sets_->IsUserSet(set_->GetName());
}

void PreferencesDialogMenusAndShortcuts::MakeNewSet() {
    NewCommandSetDialog dialog(this, *set_);
    const bool isNew = dialog.DoModal();
    // Forgotten before LoadSet, which would otherwise get the old edited set instead of the one
    // just written.
    if (isNew) edited_.Forget(dialog.GetName()); // it was replaced
    // Loads the present set again after a cancel too, which takes the combo box off the row for a
    // new set.
    LoadSet(isNew ? dialog.GetName() : set_->GetName());
}

void PreferencesDialogMenusAndShortcuts::EditSets() {
    EditCommandSetsDialog dialog(this, window_, edited_, set_->GetName());
    const bool isAccepted = dialog.DoModal();
    // The dialog changes sets before it is closed, so a reload is needed either way. When the
    // present set was renamed, set_ already has the new name, as edited_ shares the same object.
    LoadSet(isAccepted ? dialog.GetName() : set_->GetName()); // which may be gone
}

void PreferencesDialogMenusAndShortcuts::OnComboSelectionChanged(GuiComboBox*) {
    const int row = setBox_->GetSelection();
    // The last two rows are commands, not sets. With five sets there are seven rows: row 5 is two
    // from the end and makes a new set, row 6 is one from the end and edits them.
    const int fromEnd = setBox_->GetCount() - row;
    if (row < 0) return;
    if (fromEnd == 1) return EditSets();
    if (fromEnd == 2) return MakeNewSet();
    String name = setBox_->GetItemText(row);
    StripAfterMarker(name);
    // Choosing the present set again keeps the selected command.
    if (name != set_->GetName()) LoadSet(name);
}

// --- What is shown ---

void PreferencesDialogMenusAndShortcuts::ListSets() {
    setBox_->Clear();
    int selected = -1;
    for (const String& listed : sets_->ListSets()) {
        const int row = setBox_->AddString(listed);
        String name = listed;
        StripAfterMarker(name);
        if (name.EqualsNoCase(set_->GetName())) selected = row;
    }
    // A set that is not listed gets a row of its own. It must be added before the two commands,
    // which are recognised by their distance from the end.
    if (selected < 0) selected = setBox_->AddString(set_->GetName());
    setBox_->AddString(ResId(Texts::NewCommandSet).GetString());
    setBox_->AddString(ResId(Texts::EditCommandSets).GetString());
    setBox_->SetSelection(selected);
}

void PreferencesDialogMenusAndShortcuts::ListCommands() {
    const int category = kShownCategories[lastCategory].category;
    // Drawing is off while the list is filled and has to be switched on again at the end, so
    // nothing may return in between.
    commands_->SetRedraw(false);
    commands_->Clear();
    for (const auto& command : set_->GetEntries()) {
        if (command->GetCategory() != category) continue;
        if (CommandTable::Get().IsHidden(command->GetCommand()) ||
            MakersPages::IsMissing(command->GetCommand()))
            continue;
        // Numbers for more plug-ins than there are.
        if (CommandTable::Get().GetId(command->GetCommand()) == CommandMap::kNone) continue;
        const bool isStyle = command->HasStyle();
        // A style without a name would be an empty row.
        if (isStyle && command->GetStyleName().IsEmpty()) continue;
        // Styles are sorted by name; other commands keep the order of the set.
        const int row = isStyle ? commands_->AddStringSorted(command->GetStyleName())
                                : commands_->AddString(command->GetName());
        // Rows do not match the entries of the set, as some are skipped and styles are sorted. The
        // command number therefore travels with the row, and GetSelectedCommand looks it up.
        commands_->SetItemData(row, command->GetCommand());
    }
    commands_->SetSelection(0);
    commands_->SetRedraw(true);
}

void PreferencesDialogMenusAndShortcuts::Rebuild() {
    ListSets();
    // Selects the first command, which ShowCommand at the end then shows.
    ListCommands();
    SetControlText(kCommandsTitle,
                   String(ResId(Texts::CommandsOfCategory), categories_->GetText(lastCategory)));
    for (const int id : {kShowAll, kHideAll})
        EnableControl(id, IsUserSet());
    ShowCommand();
}

CommandState* PreferencesDialogMenusAndShortcuts::GetSelectedCommand() const {
    const int row = commands_->GetSelection();
    return row < 0 ? nullptr : set_->GetCommandState(static_cast<int>(commands_->GetItemData(row)));
}

void PreferencesDialogMenusAndShortcuts::ShowCommand() {
    const CommandState* const command = GetSelectedCommand();
    // Read before the list is cleared. When the last of three keys is removed, row 2 becomes row
    // 1; when no key is left, the result is -1, no selection.
    const int selected = std::max(keys_->GetSelection(), 0);
    keys_->Clear();
    if (command)
        for (const KeyCode key : command->GetHotKeys())
            keys_->AddString(key.ToString());
    keys_->SetSelection(std::min(selected, keys_->GetCount() - 1));
    CheckButton(kInMenus, command && command->IsEnabled());
    EnableControl(kInMenus, command && IsUserSet() && command->CanBeDisabled());
    // Stays on for sets that cannot be changed, because AddKey offers a copy of those.
    EnableControl(kAddKey, command);
    EnableControl(kRemoveKey, IsUserSet() && keys_->GetCount() > 0);
}

void PreferencesDialogMenusAndShortcuts::OnListSelectionChanged(GuiListBox* list) {
    if (list == categories_.get()) {
        const int row = std::max(categories_->GetSelection(), 0);
        // A click on the same category would otherwise rebuild the list and lose the selected
        // command.
        if (row == lastCategory) return;
        lastCategory = row;
        Rebuild();
    } else if (list == commands_.get()) {
        ShowCommand();
    }
}

// --- Changes ---

void PreferencesDialogMenusAndShortcuts::AddKey() {
    const CommandState* const command = GetSelectedCommand();
    if (!command) return;
    if (IsUserSet()) {
        // The dialog has already bound the key in the set when it answers true, so the keys just
        // need to be shown again.
        if (KeyBindingDialog(this, *set_, command->GetCommand()).DoModal()) ShowCommand();
        return;
    }
    const int question = set_->IsDefaultSet() ? Texts::CopyStandardSet : Texts::CopyFixedSet;
    // Remembered because MakeNewSet fills the list anew and selects its first row.
    const int row = commands_->GetSelection();
    if (!window_.AskYesNo(ResId(question).GetString())) return;
    MakeNewSet();
    commands_->SetSelection(row);
    // The page stops here with the same row selected. The key itself is added by pressing the
    // button again, now in the new set.
    ShowCommand();
}

void PreferencesDialogMenusAndShortcuts::RemoveKey() {
    const CommandState* const command = GetSelectedCommand();
    const int key = keys_->GetSelection();
    if (!command || key < 0 || !IsUserSet()) return;
    // The keys are listed in the order of GetHotKeys, so the row is the index.
    set_->UnbindKey(command->GetHotKeys()[static_cast<size_t>(key)], command->GetCommand());
    ShowCommand();
}

bool PreferencesDialogMenusAndShortcuts::OnCommand(int id, int, HWND) {
    switch (id) {
    case kInMenus:
        // No test for a user set is made here: ShowCommand switches the box off for the others.
        if (CommandState* const command = GetSelectedCommand())
            command->SetEnabled(IsButtonChecked(kInMenus));
        break;
    case kAddKey:
        AddKey();
        break;
    case kRemoveKey:
        RemoveKey();
        break;
    case kShowAll:
    case kHideAll:
        // Acts on the category and not on the selected row, so the tick of the shown command has
        // to be read again.
        set_->SetCategoryEnabled(kShownCategories[lastCategory].category, id == kShowAll);
        ShowCommand();
        break;
    }
    return false;
}

bool PreferencesDialogMenusAndShortcuts::Apply() {
    // One message for each set that could not be written; the page is still accepted.
    for (const String& name : edited_.Save())
        ShowMessage(String(ResId(Texts::CannotCreate), name));
    // Comes after Save, because the window is given a name and not the edited object.
    window_.SetCommandSet(set_->GetName());
    return true;
}
