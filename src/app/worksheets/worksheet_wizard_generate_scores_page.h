/*
 * A page that needs no input: it works when reached by Next and then leaves itself.
 */
#pragma once

#include "app/worksheets/worksheet_wizard_page.h"

class ProgressBarControl;

// Makes the copies, and goes on by itself.
class WorksheetWizardGenerateScoresPage : public WorksheetWizardPage {
public:
    explicit WorksheetWizardGenerateScoresPage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardGenerateScoresPage() override;

    // Going back skips this page, since its work starts only in ArrivedByNext.
    bool IsOnWayBack() const override { return false; }
    void BuildControls() override;
    void ArrivedByNext() override;

private:
    void MakeScores();

    std::unique_ptr<ProgressBarControl> bar_;
};
