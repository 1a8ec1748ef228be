/*
 * Runs the page with a set's sounds and groups, writing each change straight into the set that the
 * dialog holds. BuildControls makes the two lists and Fill loads them; before that both pointers
 * are null, which is why Fill and EndCellEdit ask IsCreated first. Button clicks arrive in
 * OnCommand, which ends a cell edit before it runs the button's method. List rows serve as indexes
 * into the set, so list and set have to change together.
 */
#include "dialogs/sounds/sounds_tab.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/add_group_dialog.h"
#include "dialogs/sounds/sound_set_dialog.h"
#include "dialogs/sounds/sounds_list_control.h"
#include "gui/controls/gui_list_box.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "sounds/sound_set_edits.h"
#include "texts/sound_sets.h"

namespace {

enum Control {
    kSounds = 1018,
    kGroups = 1019,
    kAddSound = 1020,
    kDeleteSounds = 1021,
    kAddGroup = 1022,
    kDeleteGroups = 1024,
    kMoveToGroup = 1031,
    kTest = 1032,
    kFrom0 = 1049,
    kFrom1 = 1050,
};

// Shared by all pages of this kind and kept only while the program runs.
bool asksBeforeDeleting = true; // until the user has had enough of it

} // namespace

SoundsTab::SoundsTab(SoundSetDialog& dialog)
    : PropertySheetPage(ResId(108_dialog), &dialog, ResId(Texts::SoundsPage)), dialog_(dialog) {}

// Defined here, where the list classes are complete; the header only declares them, and unique_ptr
// needs the full types to delete them.
SoundsTab::~SoundsTab() = default;

void SoundsTab::BuildControls() {
    sounds_ = std::make_unique<SoundsListControl>(this, kSounds, this, dialog_.GetSet());
    groups_ = std::make_unique<GuiListBox>(this, this, kGroups);
    Fill();
}

void SoundsTab::Fill() {
    if (!IsCreated()) return;
    sounds_->ShowSounds();
    groups_->Clear();
    for (const PatchGroup& group : dialog_.GetSet().GetGroups())
        groups_->AddString(group.name);
    const bool isFrom0 = dialog_.GetSet().countsProgramsFrom0;
    CheckButton(kFrom0, isFrom0);
    CheckButton(kFrom1, !isFrom0);
    UpdateButtons();
}

bool SoundsTab::EndCellEdit() {
    return !IsCreated() || sounds_->EndCellEdit();
}

// Testing takes exactly one sound; moving takes one or more sounds but exactly one group.
void SoundsTab::UpdateButtons() {
    const size_t sounds = sounds_->GetSelectedRows().size();
    const int groups = groups_->GetSelectedCount();
    EnableControl(kDeleteSounds, sounds > 0);
    EnableControl(kTest, sounds == 1);
    EnableControl(kMoveToGroup, sounds > 0 && groups == 1);
    EnableControl(kDeleteGroups, groups > 0);
}

// A copy of the last one, with the next number that is free.
void SoundsTab::AddSound() {
    MIDIDeviceType& set = dialog_.GetSet();
    const MIDIDeviceType::Patches& sounds = set.GetPatches();
    MIDINamedPatch sound =
        sounds.size() > 1 ? *sounds.back() : MIDINamedPatch(MIDIPatch(), ResId(Texts::NewSound));
    // Changes the local copy only, so the set stays as it was when no number is free.
    if (!MoveToFreeProgram(set, sound)) return ShowMessage(ResId(Texts::NoFreeProgram));
    // Read before the sound is appended: with 3 sounds the new one gets index 3, and so row 3.
    const int row = static_cast<int>(sounds.size());
    set.EditPatches().push_back(std::make_unique<MIDINamedPatch>(sound));
    sounds_->InsertItem(row, row);
    sounds_->ShowSound(row);
    sounds_->SelectSound(row);
}

void SoundsTab::DeleteSounds() {
    if (asksBeforeDeleting) {
        YesNoNotAgainDialog question(this, ResId(Texts::DeleteSounds),
                                     ResId(Texts::DeleteSelectedSounds));
        const bool isYes = question.DoModal();
        // Kept whether the answer was yes or no.
        asksBeforeDeleting = question.GetAskAgain();
        if (!isYes) return;
    }
    const std::vector<int> rows = sounds_->GetSelectedRows();
    // Goes backwards so that a deletion doesn't shift the rows still to come: with rows 2 and 5,
    // deleting 2 first would make the other one 4. This relies on the rows being in ascending
    // order.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        DeleteSound(dialog_.GetSet(), static_cast<size_t>(*row));
    sounds_->ShowSounds();
    UpdateButtons();
}

void SoundsTab::TestSound() {
    const std::vector<int> rows = sounds_->GetSelectedRows();
    if (rows.size() == 1)
        dialog_.TestSound(*dialog_.GetSet().GetPatches()[static_cast<size_t>(rows[0])]);
}

void SoundsTab::AddGroup() {
    std::vector<PatchGroup>& groups = dialog_.GetSet().EditGroups();
    AddGroupDialog dialog(this, groups);
    if (!dialog.DoModal()) return;
    // Appended to the set and to the list box alike, since the item number is used as the group's
    // index.
    groups.push_back({dialog.GetName(), {}});
    groups_->AddString(dialog.GetName());
}

void SoundsTab::DeleteGroups() {
    std::vector<PatchGroup>& groups = dialog_.GetSet().EditGroups();
    const TVArray<int> selected = groups_->GetSelectedItems();
    // Backwards for the same reason as with the sounds. An empty group goes without a question,
    // and a no keeps just that group.
    for (int i = selected.Count() - 1; i >= 0; --i) {
        const auto group = groups.begin() + selected[i];
        if (!group->patches.empty() &&
            !AskYesNo(String(ResId(Texts::DeleteGroupWithSounds), group->name)))
            continue;
        groups.erase(group);
        groups_->DeleteString(selected[i]);
    }
    // Sounds of a deleted group still show its name until they are drawn again.
    for (int row = 0; row < sounds_->GetItemCount(); ++row)
        sounds_->ShowSound(row);
    UpdateButtons();
}

void SoundsTab::MoveSoundsToGroup() {
    const TVArray<int> selected = groups_->GetSelectedItems();
    if (selected.Count() != 1) return;
    MIDIDeviceType& set = dialog_.GetSet();
    for (const int row : sounds_->GetSelectedRows()) {
        MoveToGroup(set, *set.GetPatches()[static_cast<size_t>(row)], selected[0]);
        sounds_->ShowSound(row);
    }
}

void SoundsTab::StoreFirstProgram() {
    // Both radio buttons lead here. The stored programs stay the same; only the numbers shown move
    // by one.
    dialog_.GetSet().countsProgramsFrom0 = IsButtonChecked(kFrom0);
    for (int row = 0; row < sounds_->GetItemCount(); ++row)
        sounds_->ShowSound(row);
}

bool SoundsTab::OnCommand(int id, int, HWND) {
    static constexpr struct {
        int id;
        void (SoundsTab::*run)();
    } kButtons[] = {
        {kAddSound, &SoundsTab::AddSound},       {kDeleteSounds, &SoundsTab::DeleteSounds},
        {kAddGroup, &SoundsTab::AddGroup},       {kDeleteGroups, &SoundsTab::DeleteGroups},
        {kTest, &SoundsTab::TestSound},          {kMoveToGroup, &SoundsTab::MoveSoundsToGroup},
        {kFrom0, &SoundsTab::StoreFirstProgram}, {kFrom1, &SoundsTab::StoreFirstProgram}};
    // A refused edit keeps the button from running. The order matters for the counting too: a 5
    // typed while counting from 1 must be stored as 4 before the base changes.
    for (const auto& button : kButtons)
        if (id == button.id && EndCellEdit()) (this->*button.run)();
    return false;
}
