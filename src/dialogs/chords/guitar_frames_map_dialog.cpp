/*
 * Loads a configuration file into two controls, one for the characters and one for the diagrams,
 * and writes both back into the same file. The characters refer to diagrams by number, so deleting
 * a diagram has to go through DeleteFrame, which keeps the two in step. Edits stay in the controls
 * until Save succeeds.
 */
#include "dialogs/chords/guitar_frames_map_dialog.h"

#include "core/resources/resource_number.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "dialogs/chords/guitar_frames_list_control.h"
#include "dialogs/chords/guitar_frames_map_control.h"
#include "platform/dialogs.h"
#include "texts/chord_diagrams.h"

namespace {

enum Control {
    kCharacters = 1000,
    kFrames = 1001,
    kAddRow = 1003,
    kRemoveRow = 1004,
    kDeleteFrame = 1005,
    kSave = 1006,
};

} // namespace

GuitarFramesMapDialog::GuitarFramesMapDialog(GuiWindow* parent, const DiskFile& file, Music& music)
    : GuiDialog(ResId(1390_dialog), parent), file_(file), music_(music) {}

GuitarFramesMapDialog::~GuitarFramesMapDialog() = default;

void GuitarFramesMapDialog::BuildControls() {
    // The tree lasts only for this method. Both controls copy what they need from it in their
    // constructors.
    const std::unique_ptr<TreeNode> tree = ReadConfigurationFile(file_.GetPathString());
    characters_ = std::make_unique<GuitarFramesMapControl>(
        this, this, kCharacters, TreeNode::FindChild(tree.get(), u"Characters"));
    frames_ = std::make_unique<GuitarFramesListControl>(
        this, this, kFrames, music_, TreeNode::FindChild(tree.get(), u"GuitarFrames"));
    UpdateButtons();
    CentreOnParent();
}

void GuitarFramesMapDialog::OnListViewSelectionChanged(ListViewControl*) {
    // Notices can come while the controls are still being built, when one or both pointers are
    // null.
    if (characters_ && frames_) UpdateButtons();
}

void GuitarFramesMapDialog::UpdateButtons() {
    EnableControl(kRemoveRow, !characters_->GetSelectedRows().empty());
    EnableControl(kDeleteFrame, frames_->GetSelectedIndex() >= 0);
}

void GuitarFramesMapDialog::DeleteFrame() {
    // The number is fetched first because RemoveSelected rebuilds the list, and the references are
    // to be adjusted for the diagram that was removed.
    const int frame = frames_->GetSelectedIndex();
    if (frame < 0) return;
    if (characters_->RefersToFrame(frame) && !AskYesNo(ResId(Texts::DiagramIsInUse).GetString()))
        return;
    frames_->RemoveSelected();
    characters_->RemoveFrameReferences(frame);
}

bool GuitarFramesMapDialog::Save() {
    const String complaint = characters_->Validate(frames_->GetFrameCount());
    if (complaint.IsNotEmpty()) {
        ShowMessage(complaint);
        return false;
    }
    TreeNode root;
    root.AddChild(characters_->Write());
    root.AddChild(frames_->Write());
    if (WriteConfigurationFile(root, file_.GetPathString(), TreeNodeForm::Text8)) return true;
    ShowMessage(String(ResId(Texts::CannotWriteConfiguration), file_.GetName()));
    return false;
}

bool GuitarFramesMapDialog::OnCommand(int id, int, HWND) {
    // Cancelling comes before the commit below, so a half-typed cell is dropped. What the save
    // button has already written stays in the file.
    if (id == IDCANCEL) {
        characters_->CancelEdit();
        EndModal(false);
        return false;
    }
    // Puts the text of an open cell into its row before a command adds, removes or saves rows.
    characters_->CommitEdit();
    if (id == kAddRow) characters_->AddRow();
    if (id == kRemoveRow) characters_->RemoveSelectedRow();
    if (id == kDeleteFrame) DeleteFrame();
    if (id == kSave) Save();
    // A failed save has shown its message and leaves the dialog open, so no edits are lost.
    if (id == IDOK && Save()) {
        EndModal(true);
        return false;
    }
    UpdateButtons();
    return false;
}
