#pragma once

#include "app/worksheets/worksheet_library.h"
#include "gui/dialogs/wizard_property_sheet.h"

#include <memory>
#include <vector>

class WorksheetWizardPage;
struct WorksheetWizardChoices;

// The worksheet creator: finds a worksheet in the library and makes a copy for students and one
// with the answers, or sets up a blank sheet.
class WorksheetExerciseWizard : public WizardPropertySheet {
public:
    WorksheetExerciseWizard(GuiWindow* parent, NotAgainMessages& messages);
    ~WorksheetExerciseWizard() override;

    // What the pages hand on to each other, and to the caller at the end.
    struct Work {
        TreeNode* category = nullptr;
        String file; // of the chosen worksheet
        String name; // as the user sees it; empty for a blank sheet
        std::unique_ptr<Score> sheet;
        std::unique_ptr<Score> answers; // null: not wanted
    };
    Work& GetWork() { return work_; }

    WorksheetWizardChoices& GetChoices() const { return choices_; }
    WorksheetLibrary& GetLibrary() { return library_; }
    TreeNode* GetWorksheets(); // the list; null: there is none
    void AllowToGoOn(bool isAllowed); // from the page on show

    void BuildControls() override;

protected:
    void PageChanged(int index) override;
    int FindNextPage(int index) const override;
    int FindPreviousPage(int index) const override;

private:
    WorksheetWizardChoices& choices_;
    WorksheetLibrary library_;
    std::unique_ptr<TreeNode> worksheets_;
    Work work_;
    std::vector<std::unique_ptr<WorksheetWizardPage>> pages_;
    PropertySheetPageList list_;
};
