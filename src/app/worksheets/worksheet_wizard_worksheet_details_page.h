#pragma once

#include "app/worksheets/worksheet_wizard_page.h"
#include "gui/controls/list_box_callback.h"

class GuiComboBox;
class GuiListBox;

// Chooses a worksheet, its questions and whether the teacher gets the answers.
class WorksheetWizardWorksheetDetailsPage : public WorksheetWizardPage, public ListBoxCallback {
public:
    explicit WorksheetWizardWorksheetDetailsPage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardWorksheetDetailsPage() override;

    void BuildControls() override;
    void Activate() override;
    bool AfterMove() override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;
    bool CanGoNext() override;

private:
    struct Entry {
        String file;
        std::unique_ptr<Score> score; // only what it says of itself
    };

    void FindEntries();
    const Entry* GetSelected() const; // null: none
    void ShowDetails();

    std::vector<Entry> entries_;
    std::unique_ptr<GuiListBox> list_;
    std::unique_ptr<GuiComboBox> questions_;
};
