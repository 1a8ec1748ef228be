/*
 * A page with two previews that borrow the scores of the wizard's work and never own them.
 */
#pragma once

#include "app/worksheets/worksheet_wizard_page.h"

class ScorePreview;

// Shows what was made.
class WorksheetWizardPreviewPage : public WorksheetWizardPage {
public:
    explicit WorksheetWizardPreviewPage(WorksheetExerciseWizard& wizard);
    ~WorksheetWizardPreviewPage() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool CanGoBack() override;
    bool Apply() override;

private:
    void ShowPreviews();
    void Forget(); // the scores go to somebody else

    // Either may hold no score: both are empty until Activate and after Forget.
    std::unique_ptr<ScorePreview> sheet_;
    std::unique_ptr<ScorePreview> answers_;
};
