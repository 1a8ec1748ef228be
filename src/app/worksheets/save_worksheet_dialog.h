#pragma once

#include "app/worksheets/worksheet_category_list_box.h"
#include "app/worksheets/worksheet_library.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <optional>

class GuiComboBox;
class MaskedEditControl;

// What a score says of itself as a worksheet. It can be saved into the library as well, in a
// category or as a blank sheet.
class SaveWorksheetDialog : public GuiDialog,
                            public EditControlCallback,
                            public ListBoxCallback,
                            public WorksheetCategoryListBoxCallback {
public:
    // Changes the score; the caller saves it.
    SaveWorksheetDialog(GuiWindow* parent, Score& score, const PartSelection& part);
    // Saves it into the library.
    SaveWorksheetDialog(GuiWindow* parent, Score& score, const PartSelection& part,
                        NotAgainMessages& messages, const DiskFolder& scores);
    ~SaveWorksheetDialog() override;

    // A worksheet that the user wants to open instead; empty: none.
    const String& GetChosenFile() const { return chosen_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    bool IsSaving() const { return library_.has_value(); }
    bool IsTemplate() const;
    bool HasQuestions() const;
    int GetBarsPerQuestion() const;

    void AddField(int id, int maxLength, const String& text);
    void FillFields();
    void EnableFields();
    void UpdateOk();

    bool Validate();
    void StoreValues();
    bool SaveIntoLibrary();
    void EditLibrary();

    void EnableUp(bool on) override;
    void EnableOpen(bool on) override;
    void PathChanged(const String& path) override;

    Score& score_;
    const PartSelection part_;
    NotAgainMessages* const messages_;
    const DiskFolder scoresFolder_;
    std::optional<WorksheetLibrary> library_;
    std::unique_ptr<TreeNode> worksheets_;
    std::unique_ptr<WorksheetCategoryListBox> categories_;
    std::vector<std::unique_ptr<MaskedEditControl>> fields_;
    std::unique_ptr<GuiComboBox> questionsPerSystem_;
    String chosen_;
};
