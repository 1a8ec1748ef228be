#pragma once

#include "app/worksheets/worksheet_category_list_box.h"
#include "app/worksheets/worksheet_library.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

// The library of worksheets: its categories and what stands in them, and the blank sheets. Every
// change is stored at once.
class EditWorksheetExerciseDialog : public GuiDialog,
                                    public ListBoxCallback,
                                    public WorksheetCategoryListBoxCallback {
public:
    EditWorksheetExerciseDialog(GuiWindow* parent, NotAgainMessages& messages,
                                const DiskFolder& scores, WorksheetKind kind);
    ~EditWorksheetExerciseDialog() override;

    // The worksheet to open afterwards, by its file; empty: none.
    const String& GetChosenFile() const { return chosen_; }
    // The category that it opens at, and at the end the one that was chosen last.
    void SetPlace(const WorksheetCategoryListBox::Place& place) { place_ = place; }
    const WorksheetCategoryListBox::Place& GetPlace() const { return place_; }
    WorksheetKind GetKind() const { return kind_; } // that it showed last

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    bool ShowsTemplates() const;
    void ShowKind();
    void FillFiles(int selected = 0);
    TreeNode* GetSelectedFile() const; // of the list; null: none
    void UpdateFileButtons();
    bool StoreList();

    void DeleteCategory();
    void ExportCategory();
    void ImportCategory();
    void AddCategory();
    void RenameCategory();
    void MoveFile(bool down);
    void DeleteFile();
    void RenameFile();
    void EditFile();

    void EnableUp(bool on) override;
    void EnableOpen(bool on) override;
    void EnableAdd(bool on) override;
    void EnableDelete(bool on) override;
    void EnableRename(bool on) override;
    void EnableMoveUp(bool on) override;
    void EnableMoveDown(bool on) override;
    void EnableImport(bool on) override;
    void EnableExport(bool on) override;
    void PathChanged(const String& path) override;

    NotAgainMessages& messages_;
    const DiskFolder scoresFolder_;
    WorksheetLibrary library_;
    std::unique_ptr<TreeNode> worksheets_;
    std::unique_ptr<WorksheetCategoryListBox> categories_;
    std::unique_ptr<GuiListBox> files_;
    std::vector<TreeNode*> rows_; // of the files, but for blank sheets
    WorksheetCategoryListBox::Place place_;
    WorksheetKind kind_;
    String chosen_;
};
