/*
 * Places the shared search controls on a wizard page.
 */
#pragma once

#include "app/worksheets/worksheet_search_controls.h"
#include "app/worksheets/worksheet_wizard_page.h"

// What worksheets are searched for.
class WorksheetWizardSearchCriteriaPage : public WorksheetWizardPage {
public:
    explicit WorksheetWizardSearchCriteriaPage(WorksheetExerciseWizard& wizard);

    // Filled at every activation, since the dialog of the category page can change the same
    // choices.
    void Activate() override { controls_.Fill(); }
    bool OnCommand(int id, int code, HWND control) override;
    bool CanGoNext() override;

private:
    WorksheetSearchControls controls_;
};
