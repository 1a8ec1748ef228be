#pragma once

#include "app/worksheets/worksheet_wizard_page.h"

// The first page: a worksheet of the library or a blank one, what stands around it, and the paper.
class WorksheetWizardTypeDocsetupPage : public WorksheetWizardPage {
public:
    explicit WorksheetWizardTypeDocsetupPage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardTypeDocsetupPage() override;

    bool IsOnWay() const override { return true; }
    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool CanGoNext() override;

private:
    void EnableNotes();
    void ShowHelp();

    std::unique_ptr<class GuiComboBox> papers_;
};
