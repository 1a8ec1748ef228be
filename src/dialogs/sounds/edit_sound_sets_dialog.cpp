/*
 * Lists the sound sets and copies, edits or deletes the selected one. Each action changes both the
 * component files and the sets in memory, then lists them anew, so that rows and sets keep
 * matching. A copy is opened for editing at once. The actions take effect immediately, and closing
 * the dialog only ends it.
 */
#include "dialogs/sounds/edit_sound_sets_dialog.h"

#include "components/sound_sets.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "dialogs/sounds/sound_set_dialog.h"
#include "gui/controls/gui_list_box.h"
#include "gui/dialogs/not_again_messages.h"
#include "platform/dialogs.h"
#include "sounds/midi_equipment.h"
#include "sounds/sound_set_edits.h"
#include "texts/core.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

enum Control { kCopy = 1007, kEdit = 1008, kDelete = 1009, kList = 1012 };

// Neither a set nor a file has it.
String FindFreeName(const String& name, const VellomarComponentManager& files) {
    // A copy of "Strings" becomes "Strings 2", or "Strings 3" if a file or a loaded set already
    // has that name.
    for (int number = 2;; ++number) {
        const String numbered = name + u" " + String(number);
        if (!files.Exists(numbered) && !GetMIDIDeviceTypes().Find(numbered)) return numbered;
    }
}

} // namespace

EditSoundSetsDialog::EditSoundSetsDialog(GuiWindow* parent, NotAgainMessages& messages,
                                         MIDISetupHost& host)
    : GuiDialog(ResId(1225_dialog), parent), messages_(messages), host_(host),
      files_(ComponentKind::Sounds, &messages) {
    files_.Rescan();
}

EditSoundSetsDialog::~EditSoundSetsDialog() = default;

void EditSoundSetsDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    ListSets(0);
    CentreOnParent();
}

// Rows must stay in the order of GetAll, because GetSelectedSet uses the row as an index into it.
void EditSoundSetsDialog::ListSets(int selected) {
    list_->Clear();
    for (const auto& set : GetMIDIDeviceTypes().GetAll()) {
        const bool isOfUser = files_.IsUserComponent(set->component);
        list_->AddString(isOfUser ? set->name + ResId(Texts::OfUser).GetString() : set->name);
    }
    // After the last row was deleted, the one before it is selected. An empty list gives -1, which
    // means no selection.
    list_->SetSelection(std::min(selected, list_->GetCount() - 1));
    UpdateButtons();
}

void EditSoundSetsDialog::UpdateButtons() {
    const MIDIDeviceType* const set = GetSelectedSet();
    EnableControl(kCopy, set);
    EnableControl(kEdit, set);
    // The default set has to remain, since DeleteSet gives it to the devices that lose theirs.
    EnableControl(kDelete, set && set != GetMIDIDeviceTypes().GetDefault());
}

MIDIDeviceType* EditSoundSetsDialog::GetSelectedSet() const {
    const int row = list_->GetSelection();
    return row < 0 ? nullptr : GetMIDIDeviceTypes().GetAll()[static_cast<size_t>(row)].get();
}

// Null when it could not be written.
MIDIDeviceType* EditSoundSetsDialog::MakeCopyOf(const MIDIDeviceType& set) {
    auto copy = std::make_unique<MIDIDeviceType>(CopySoundSet(set));
    copy->name = FindFreeName(set.name, files_);
    copy->isDefault = false; // other devices keep the set that they have
    ComponentName file(copy->name);
    TreeNode tree(u"SoundSet");
    copy->Write(tree);
    const bool isWritten =
        files_.CreateComponent(file, tree, VellomarComponentManager::IfExists::TakeOtherName,
                               set.isStoredAsText ? TreeNodeForm::Text8 : TreeNodeForm::Typed2);
    // CreateComponent may have settled on another file name, so the name is taken from `file` only
    // after the call.
    copy->component = file.name;
    // A set that was not written is dropped here and never gets into the list of sets.
    return isWritten ? &GetMIDIDeviceTypes().Add(std::move(copy)) : nullptr;
}

void EditSoundSetsDialog::CopySet() {
    const MIDIDeviceType* const set = GetSelectedSet();
    if (!set || !MakeCopyOf(*set))
        return ShowMessage(u"There was an error when copying this sound set");
    // EditSet works on the selected row, so the last one, where the added copy is expected, is
    // selected first.
    ListSets(static_cast<int>(GetMIDIDeviceTypes().GetAll().size()) - 1);
    EditSet();
}

void EditSoundSetsDialog::EditSet() {
    MIDIDeviceType* const set = GetSelectedSet();
    // The set needs a file of the user before it is edited; if none can be made, the dialog does
    // not open.
    if (!set || !files_.MakeUserComponent(set->component)) return;
    if (set->isForSampler) messages_.ShowNotAgainMessage(ResId(Texts::SamplerKeepsItsSounds));
    SoundSetDialog(this, *set, files_, host_).DoModal();
    ListSets(list_->GetSelection());
    list_->SetFocus(); // Enter would press the same button again
}

void EditSoundSetsDialog::DeleteSet() {
    MIDIDeviceType* const set = GetSelectedSet();
    if (!set || !files_.DeleteComponent(set->component)) return;
    const int row = list_->GetSelection();
    // The user's own may have hidden one that comes with the editor.
    const bool wasHiding = files_.Exists(set->component);
    // If a file of that name is still there, its set takes the place of the deleted one in the
    // same object, so outputs that point to it stay valid.
    const auto hidden = wasHiding ? ReadSoundSet(files_, set->component) : nullptr;
    if (hidden) {
        *set = std::move(*hidden);
    } else {
        // Outputs hold plain pointers to their set, so they must be moved to the default before
        // the set is removed.
        for (const auto& output : GetEquipment().GetOutputs())
            if (output->type == set) output->type = GetMIDIDeviceTypes().GetDefault();
        GetMIDIDeviceTypes().Remove(*set);
    }
    ListSets(row);
}

bool EditSoundSetsDialog::OnCommand(int id, int, HWND) {
    if (id == kCopy) CopySet();
    if (id == kEdit) EditSet();
    if (id == kDelete) DeleteSet();
    if (id == IDOK || id == IDCANCEL) EndModal(true);
    return false;
}
