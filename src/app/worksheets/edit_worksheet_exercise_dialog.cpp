/*
 * Runs a dialog in which the user sorts, renames, edits, exchanges and picks worksheets or
 * templates, one kind at a time. OnCommand sends each button to its action. Worksheet actions
 * change the loaded index tree, write it with StoreList and fill the file list again. The rows
 * point into that tree, so they must be rebuilt after nodes are removed. Score files are deleted
 * only once the list without them is stored. The category box reports back through the Enable
 * methods and PathChanged.
 */
#include "app/worksheets/edit_worksheet_exercise_dialog.h"

#include "app/worksheets/save_worksheet_dialog.h"
#include "app/worksheets/worksheet_export_dialog.h"
#include "app/worksheets/worksheet_index.h"
#include "app/worksheets/worksheet_name_dialog.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "gui/controls/gui_list_box.h"
#include "gui/cursor.h"
#include "gui/dialogs/file_dialog.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "texts/worksheets.h"

#include <algorithm>

namespace {

// These must agree with the controls in the dialog resource. They count up from the last number
// given, so a name inserted in the middle shifts those behind it.
enum Control {
    kCategories = 1000,
    kFiles,
    kUp,
    kOpen,
    kMoveCategoryUp,
    kMoveCategoryDown,
    kDeleteCategory,
    kExport,
    kImport,
    kAddCategory,
    kWorksheets,
    kPath,
    // Counting alone would give 1012 here. The names after it run on from 1013, up to 1020 for
    // kUseFile.
    kTemplates = 1013,
    kRenameCategory,
    kMoveFileUp,
    kMoveFileDown,
    kDeleteFile,
    kRenameFile,
    kEditFile,
    kUseFile,
};

using Purpose = WorksheetNameDialog::Purpose;

} // namespace

// Members are made in the order the class declares them, whatever the order here. The library has
// to be declared before the index, which is loaded through it. The index may be null, and
// StoreList allows for that.
EditWorksheetExerciseDialog::EditWorksheetExerciseDialog(GuiWindow* parent,
                                                         NotAgainMessages& messages,
                                                         const DiskFolder& scores,
                                                         WorksheetKind kind)
    : GuiDialog(ResId(1019_dialog), parent), messages_(messages), scoresFolder_(scores),
      library_(messages), worksheets_(library_.LoadIndex()), kind_(kind) {}

// Defaulted here, where the owned types are known in full, as unique_ptr needs that to delete
// them.
EditWorksheetExerciseDialog::~EditWorksheetExerciseDialog() = default;

void EditWorksheetExerciseDialog::BuildControls() {
    categories_ = std::make_unique<WorksheetCategoryListBox>(this, this, this, kCategories, false);
    files_ = std::make_unique<GuiListBox>(this, this, kFiles);
    // Both lists exist by now. ShowKind below uses the two of them, so neither may be made later.
    CheckButton(ShowsTemplates() ? kTemplates : kWorksheets, true);
    ShowKind();
    // A place can be found only once ShowKind has given the box its tree. It changes the selected
    // category, so the files are filled in again afterwards.
    if (!place_.empty()) categories_->SetPlace(place_);
    FillFiles();
    CentreOnParent();
}

bool EditWorksheetExerciseDialog::ShowsTemplates() const {
    return kind_ == WorksheetKind::Template;
}

void EditWorksheetExerciseDialog::ShowKind() {
    // Templates have no categories, so the box gets no tree at all while they are shown.
    categories_->SetRoot(ShowsTemplates() ? nullptr : worksheets_.get());
    FillFiles();
}

// Refills the list and selects the given row, or the nearest one that is left. For worksheets,
// line n of the box belongs to rows_[n], so the box must keep the order in which names are added.
// For templates rows_ stays empty.
void EditWorksheetExerciseDialog::FillFiles(int selected) {
    files_->Clear();
    rows_.clear();
    if (ShowsTemplates()) {
        for (const String& name : library_.ListTemplates())
            files_->AddString(name);
    } else if (const TreeNode* const category = categories_->GetSelectedNode()) {
        TreeNodeIterator walk(*category);
        while (TreeNode* const child = walk.Next()) {
            // A category also holds further categories among its children. They belong in the
            // other list.
            if (!WorksheetIndex::IsFile(*child)) continue;
            // The name shown is the Name entry if there is one, otherwise the node's value, which
            // is the name of the file.
            files_->AddString(child->GetString(u"Name", child->Value()));
            rows_.push_back(child);
        }
    }
    // After the last of three rows is deleted, 2 is asked for, two rows are left and row 1 is
    // selected. An empty list gives -1, which means no selection.
    files_->SetSelection(std::min(selected, files_->GetCount() - 1));
    UpdateFileButtons();
}

// Null when nothing is selected, and for every template, because rows_ is empty then. Callers use
// this to keep worksheet actions away from templates. The pointer belongs to the index and is good
// only until the node is removed.
TreeNode* EditWorksheetExerciseDialog::GetSelectedFile() const {
    const int row = files_->GetSelection();
    return row < 0 || row >= static_cast<int>(rows_.size()) ? nullptr
                                                            : rows_[static_cast<size_t>(row)];
}

void EditWorksheetExerciseDialog::UpdateFileButtons() {
    const TreeNode* const file = GetSelectedFile();
    // Only the user's own files may be changed. Templates are looked up by the text in the list,
    // worksheets by the file name in their node.
    const bool isOwn = ShowsTemplates()
                           ? library_.IsOfUser(WorksheetKind::Template, files_->GetSelectedText())
                           : file && library_.IsOfUser(WorksheetKind::Worksheet, file->Value());
    // Moving and using need a node in the index, so these stay off for templates.
    for (const int id : {kMoveFileUp, kMoveFileDown, kUseFile})
        EnableControl(id, file);
    EnableControl(kDeleteFile, isOwn);
    EnableControl(kRenameFile, isOwn);
    // Editing needs both: an own file and a node. Own templates can thus be deleted and renamed,
    // but not edited here.
    EnableControl(kEditFile, isOwn && file);
}

// At once: scores change at once, too.
bool EditWorksheetExerciseDialog::StoreList() {
    // Tells the user itself when storing fails. Callers need the answer only where score files are
    // to be deleted afterwards.
    if (worksheets_ && library_.SaveIndex(*worksheets_)) return true;
    ShowMessage(ResId(Texts::CannotSaveWorksheetList));
    return false;
}

void EditWorksheetExerciseDialog::OnListSelectionChanged(GuiListBox* list) {
    // Another file changes only the buttons. Filling the list again here would lose the row just
    // selected.
    if (list == files_.get()) return UpdateFileButtons();
    // The box has to take note of its new selection first, since FillFiles asks it for the
    // selected node.
    categories_->OnSelectionChanged();
    FillFiles();
}

void EditWorksheetExerciseDialog::OnListDoubleClicked(GuiListBox* list) {
    if (list == files_.get()) return;
    categories_->Open();
    FillFiles();
}

// --- Categories ---

void EditWorksheetExerciseDialog::DeleteCategory() {
    TreeNode* const category = categories_->GetSelectedNode();
    if (!category || !AskYesNo(ResId(Texts::DeleteWorksheetCategory).GetString())) return;
    // Copied because DeleteSelected removes the node, while its file names are still needed for
    // deleting the files.
    TreeNode deleted(*category);
    categories_->DeleteSelected();
    // If the list cannot be stored, the one on disk still names these files, so they are left in
    // place.
    if (StoreList()) library_.DeleteUserFiles(deleted);
    FillFiles();
}

void EditWorksheetExerciseDialog::ExportCategory() {
    const TreeNode* const category = categories_->GetSelectedNode();
    if (!category) return;
    WorksheetExportDialog dialog(this, category->Value(), scoresFolder_);
    // A cancelled dialog ends the condition early, so the message appears only when an export was
    // really tried.
    if (dialog.DoModal() && !library_.Export(*category, dialog.GetFolder()))
        ShowMessage(ResId(Texts::CannotExportCategory));
}

void EditWorksheetExerciseDialog::ImportCategory() {
    // Imports go into the box's current node, not into the selected one that the other category
    // actions use.
    TreeNode* const parent = categories_->GetCurrentNode();
    if (!parent) return;
    FileDialogType type;
    type.name = ResId(Texts::WorksheetCategoryFiles).GetString();
    type.extensions = {GetInfo(ComponentKind::WorksheetLists).extension};
    FileDialog dialog(this, FileDialog::Purpose::Open, ResId(Texts::ImportWorksheets), {type});
    if (!dialog.Run() || dialog.GetFiles().empty()) return;
    // Only the first chosen file is read. The list is stored when the import has succeeded, and
    // not otherwise.
    if (library_.Import(dialog.GetFiles().front(), *parent))
        StoreList();
    else
        ShowMessage(ResId(Texts::CannotImportWorksheets));
    // Import changes the tree directly, without the box knowing, so the box has to read it again.
    categories_->Refresh();
    FillFiles();
}

void EditWorksheetExerciseDialog::AddCategory() {
    WorksheetNameDialog dialog(this, Purpose::AddCategory);
    if (!dialog.DoModal()) return;
    // Added through the box, so that its lines and the tree change together.
    categories_->AddUserCategory(dialog.GetName());
    StoreList();
    FillFiles();
}

void EditWorksheetExerciseDialog::RenameCategory() {
    const TreeNode* const category = categories_->GetSelectedNode();
    if (!category) return;
    WorksheetNameDialog dialog(this, Purpose::Rename, category->Value());
    if (!dialog.DoModal()) return;
    categories_->RenameSelected(dialog.GetName());
    // The files of the category stay the same, so their list is not filled again.
    StoreList();
}

// --- Worksheets and blank sheets ---

void EditWorksheetExerciseDialog::MoveFile(bool down) {
    // Rows and children are counted differently, because the list leaves out the categories
    // inside. With the children sub-category, A, B, the file A is row 0 but child 1.
    const int row = files_->GetSelection();
    const int target = down ? row + 1 : row - 1;
    const TreeNode* const file = GetSelectedFile();
    if (!file || target < 0 || target >= static_cast<int>(rows_.size())) return;
    int index = 0;
    // This ends because the rows were filled from the children of this same category, so the file
    // is found among them.
    while (categories_->GetSelectedNode()->GetChild(index) != file)
        ++index;
    if (!categories_->MoveChild(index, down)) return;
    StoreList();
    // The target row is selected, so the selection follows the file and the user can move it on
    // with further clicks.
    FillFiles(target);
}

void EditWorksheetExerciseDialog::DeleteFile() {
    if (!AskYesNo(ResId(Texts::DeleteFromLibrary).GetString())) return;
    const int row = files_->GetSelection();
    if (ShowsTemplates()) {
        // Templates have no entry in the index, so there is nothing to store before the file goes.
        library_.DeleteScore(WorksheetKind::Template, files_->GetSelectedText());
    } else if (TreeNode* const file = GetSelectedFile()) {
        // The name is copied before DeleteChild destroys the node that holds it. As with
        // categories, the score file is deleted only when the list has been stored.
        const String name = file->Value();
        file->Parent()->DeleteChild(file);
        if (StoreList()) library_.DeleteScore(WorksheetKind::Worksheet, name);
    }
    // The same row now holds the file that followed, or the new last one if there was none.
    FillFiles(row);
}

// Worksheets keep their files; the creator reads the name in the score.
void EditWorksheetExerciseDialog::RenameFile() {
    const int row = files_->GetSelection();
    const String old = files_->GetSelectedText();
    WorksheetNameDialog dialog(this, ShowsTemplates() ? Purpose::RenameFile : Purpose::Rename, old);
    if (!dialog.DoModal()) return;
    const String& name = dialog.GetName();
    bool isRenamed = false;
    if (ShowsTemplates()) {
        isRenamed = library_.RenameTemplate(old, name);
    } else if (TreeNode* const file = GetSelectedFile()) {
        const std::unique_ptr<Score> score =
            library_.OpenScore(WorksheetKind::Worksheet, file->Value());
        // The new name goes into the score first and into the index only after the score is saved,
        // so the two do not differ if saving fails. The node's value, the file name, stays as it
        // was.
        if (score) score->GetMusic().GetMusicSummary().worksheet.name = name;
        isRenamed = score && library_.SaveScore(WorksheetKind::Worksheet, file->Value(), *score);
        if (isRenamed) file->SetChild(std::make_unique<TreeNode>(u"Name", name));
        StoreList();
    }
    if (!isRenamed) ShowMessage(ResId(Texts::CannotRenameWorksheet));
    FillFiles(row);
}

void EditWorksheetExerciseDialog::EditFile() {
    TreeNode* const file = GetSelectedFile();
    if (!file) return;
    const int row = files_->GetSelection();
    const std::unique_ptr<Score> score =
        library_.OpenScore(WorksheetKind::Worksheet, file->Value());
    // If one score cannot be opened, the index is cleared of all entries whose files are missing.
    // The selected node may be gone after that, so it is not used again and the rows are rebuilt
    // below.
    if (!score) {
        ShowMessage(ResId(Texts::WorksheetsAreGone));
        library_.PruneMissingFiles(*worksheets_);
    } else if (SaveWorksheetDialog(this, *score, PartSelection()).DoModal() &&
               AskYesNo(ResId(Texts::ChangeInLibrary).GetString())) {
        // Returns before the index is touched, so a failed save leaves the old name in the list.
        if (!library_.SaveScore(WorksheetKind::Worksheet, file->Value(), *score))
            return ShowMessage(ResId(Texts::CannotSaveWorksheetList));
        const String& name = score->GetMusic().GetMusicSummary().worksheet.name;
        // The list shows the name from the index, so a name changed inside the score has to be
        // copied there.
        file->SetChild(std::make_unique<TreeNode>(u"Name", name));
        StoreList();
    }
    FillFiles(row);
}

bool EditWorksheetExerciseDialog::OnCommand(int id, int code, HWND control) {
    // Kept for the next time BuildControls runs on this object. It is not taken while templates
    // are shown, because the box has no tree then.
    if (id == IDCANCEL && !ShowsTemplates()) place_ = categories_->GetPlace();
    switch (id) {
    case kUp:
        categories_->Up();
        FillFiles();
        break;
    case kOpen:
        categories_->Open();
        FillFiles();
        break;
    case kMoveCategoryUp:
    case kMoveCategoryDown:
        categories_->MoveSelected(id == kMoveCategoryDown);
        StoreList();
        FillFiles();
        break;
    case kDeleteCategory:
        DeleteCategory();
        break;
    case kExport:
        ExportCategory();
        break;
    case kImport:
        ImportCategory();
        break;
    case kAddCategory:
        AddCategory();
        break;
    case kRenameCategory:
        RenameCategory();
        break;
    case kWorksheets:
    case kTemplates:
        // The two buttons choose the kind, and ShowKind then changes the contents of both lists.
        kind_ = id == kTemplates ? WorksheetKind::Template : WorksheetKind::Worksheet;
        ShowKind();
        break;
    case kMoveFileUp:
    case kMoveFileDown:
        MoveFile(id == kMoveFileDown);
        break;
    case kDeleteFile:
        DeleteFile();
        break;
    case kRenameFile:
        RenameFile();
        break;
    case kEditFile:
        EditFile();
        break;
    case kUseFile:
        // The file name is set before the dialog ends, so the caller can read the choice as soon
        // as the dialog returns true.
        if (const TreeNode* const file = GetSelectedFile()) chosen_ = file->Value();
        EndModal(true);
        break;
    }
    // The base class gets every command as well, also those handled above. IDCANCEL has no case
    // here and depends on it.
    return GuiDialog::OnCommand(id, code, control);
}

// --- What the categories allow ---

void EditWorksheetExerciseDialog::EnableUp(bool on) {
    EnableControl(kUp, on);
}
void EditWorksheetExerciseDialog::EnableOpen(bool on) {
    EnableControl(kOpen, on);
}
void EditWorksheetExerciseDialog::EnableAdd(bool on) {
    // What the box allows is not enough: adding needs a tree, and templates have none.
    EnableControl(kAddCategory, on && !ShowsTemplates());
}
void EditWorksheetExerciseDialog::EnableDelete(bool on) {
    EnableControl(kDeleteCategory, on);
}
void EditWorksheetExerciseDialog::EnableRename(bool on) {
    EnableControl(kRenameCategory, on);
}
void EditWorksheetExerciseDialog::EnableMoveUp(bool on) {
    EnableControl(kMoveCategoryUp, on);
}
void EditWorksheetExerciseDialog::EnableMoveDown(bool on) {
    EnableControl(kMoveCategoryDown, on);
}
void EditWorksheetExerciseDialog::EnableImport(bool on) {
    // Held back for templates for the same reason: an import needs a category to go into.
    EnableControl(kImport, on && !ShowsTemplates());
}
void EditWorksheetExerciseDialog::EnableExport(bool on) {
    EnableControl(kExport, on);
}
void EditWorksheetExerciseDialog::PathChanged(const String& path) {
    SetControlText(kPath, path);
}
