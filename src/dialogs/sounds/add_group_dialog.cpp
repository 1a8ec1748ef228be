/*
 * Asks for a group name that is neither blank nor taken. Edits switch OK on and off, and Accept
 * tests the trimmed name again before it keeps it.
 */
#include "dialogs/sounds/add_group_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "sounds/midi_device_type.h"
#include "texts/sound_sets.h"

namespace {

constexpr int kField = 1001;

} // namespace

// The groups are held by reference and must outlive the dialog.
AddGroupDialog::AddGroupDialog(GuiWindow* parent, const std::vector<PatchGroup>& groups)
    : GuiDialog(ResId(1600_dialog), parent), groups_(groups) {}

void AddGroupDialog::BuildControls() {
    field_ = std::make_unique<EditControl>(this, this, kField, GuiControlWindow::TextInput::Yes);
    EnableControl(IDOK, false);
    CentreOnParent();
}

void AddGroupDialog::EditChanged(EditControl* edit) {
    EnableControl(IDOK, edit->GetText().Trimmed().IsNotEmpty());
}

void AddGroupDialog::Accept() {
    const String name = field_->GetText().Trimmed();
    if (name.IsEmpty()) return;
    if (FindGroup(groups_, name)) {
        ShowMessage(ResId(Texts::GroupExists));
        // The dialog stays open, with the name selected to be typed over.
        field_->SelectAll();
        return;
    }
    name_ = name;
    EndModal(true);
}
