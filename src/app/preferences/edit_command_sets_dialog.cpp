/*
 * Copies, renames and deletes shortcut sets, and keeps the edited sets in memory in step with the
 * files. Each button handler works on the selected name, changes the files first and then the
 * edited sets, and ends in Fill. Fill lists the sets anew and selects name_ again, so a handler
 * that makes a new name must store it there beforehand.
 */
#include "app/preferences/edit_command_sets_dialog.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/preferences/edited_command_sets.h"
#include "app/preferences/new_command_set_dialog.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "platform/dialogs.h"
#include "texts/audio_export.h"

namespace {

enum Control { kSets = 1000, kDuplicate = 3, kNewName = 4, kDelete = 5 };

} // namespace

EditCommandSetsDialog::EditCommandSetsDialog(GuiWindow* parent, VellomarMainWindow& window,
                                             EditedCommandSets& edited, const String& name)
    : GuiDialog(ResId(1004_dialog), parent), window_(window), edited_(edited), name_(name) {}

void EditCommandSetsDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kSets);
    Fill();
    CentreOnParent();
}

// The default set is not among them: nothing can be done with it.
void EditCommandSetsDialog::Fill() {
    sets_ = std::make_unique<ShortcutSets>(&window_.GetNotAgainMessages());
    list_->Clear();
    for (const String& set : sets_->ListSets())
        if (set != VellomarCommandSet::DefaultSetName()) list_->AddString(set);
    // Has to come before EnableButtons, which goes by the selected row.
    Select(name_);
    EnableButtons();
}

void EditCommandSetsDialog::Select(const String& name) {
    name_ = name;
    for (int i = 0; i < list_->GetCount(); ++i) {
        // The listed text can carry a marker behind the name, which has to go before the names are
        // compared.
        String listed = list_->GetText(i);
        StripAfterMarker(listed);
        if (listed.EqualsNoCase(name)) list_->SetSelection(i);
    }
}

void EditCommandSetsDialog::EnableButtons() {
    for (const int id : {kDuplicate, kNewName, kDelete})
        EnableControl(id, list_->GetSelection() >= 0);
}

String EditCommandSetsDialog::GetSelectedName() const {
    String name = list_->GetSelectedText();
    StripAfterMarker(name);
    return name;
}

void EditCommandSetsDialog::OnListSelectionChanged(GuiListBox*) {
    name_ = GetSelectedName();
    EnableButtons();
}

void EditCommandSetsDialog::Duplicate() {
    // The edited set itself is copied, so keys that are not yet saved go into the copy.
    VellomarCommandSet& set = *edited_.Get(GetSelectedName());
    const String original = set.GetName();
    if (!sets_->SaveCopy(set)) return ShowMessage(String(ResId(Texts::CannotCreate), original));
    // SaveCopy leaves the name of the copy in the set. It is read here and the original put back,
    // or the edited set would from now on be found under the wrong name.
    name_ = set.GetName();
    set.SetName(original);
    Fill();
}

// The set goes on under the new name, also when it is in use.
void EditCommandSetsDialog::GiveNewName() {
    const String old = GetSelectedName();
    // Loaded afresh, not taken from the edited sets: unsaved keys stay in memory and do not get
    // into the new file.
    const std::unique_ptr<VellomarCommandSet> set = window_.LoadCommandSet(old);
    NewCommandSetDialog dialog(this, *set);
    if (!dialog.DoModal()) return;
    // By now the new set is saved. Names that differ only in case count as the same set, and
    // deleting the old one would remove what was just written.
    if (!dialog.GetName().EqualsNoCase(old)) sets_->DeleteSet(old, true);
    name_ = dialog.GetName();
    // Comes before Forget, which finds the edited set under its new name.
    edited_.Rename(old, name_);
    if (!dialog.IsCopy()) edited_.Forget(name_); // the new one has none of its keys
    if (window_.GetCommandSet()->GetName().EqualsNoCase(old)) window_.SetCommandSet(name_);
    Fill();
}

void EditCommandSetsDialog::Delete() {
    const String name = GetSelectedName();
    if (!sets_->DeleteSet(name)) return;
    edited_.Forget(name);
    Fill();
}

bool EditCommandSetsDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kDuplicate:
        Duplicate();
        break;
    case kNewName:
        GiveNewName();
        break;
    case kDelete:
        Delete();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}
