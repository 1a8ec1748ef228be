/*
 * Shows the students' sheet and, if there is one, the teacher's copy, both taken from the wizard's
 * work. Activate hands the scores to the previews each time it runs, and Forget takes them away
 * again when the user goes back or the wizard's choices are applied. One check box shows or hides
 * both.
 */
#include "app/worksheets/worksheet_wizard_preview_page.h"

#include "dialogs/controls/score_preview.h"
#include "document/score.h"
#include "texts/worksheets.h"

namespace {

enum Control {
    kSheetTitle = 1122,
    kSheet = 415,
    kShow = 1070,
    kAnswers = 1123,
    kAnswersTitle = 1124,
};

} // namespace

WorksheetWizardPreviewPage::WorksheetWizardPreviewPage(WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1099_dialog), ResId(Texts::PreviewPage)) {}

WorksheetWizardPreviewPage::~WorksheetWizardPreviewPage() = default;

void WorksheetWizardPreviewPage::BuildControls() {
    // No scores yet; Activate gives them.
    sheet_ = std::make_unique<ScorePreview>(PartSelection(), this, kSheet, nullptr);
    answers_ = std::make_unique<ScorePreview>(PartSelection(), this, kAnswers, nullptr);
    CheckButton(kShow, GetChoices().showsPreviews);
}

void WorksheetWizardPreviewPage::Activate() {
    GetWizard().RequestFinish();
    sheet_->SetScore(GetWizard().GetWork().sheet.get());
    answers_->SetScore(GetWizard().GetWork().answers.get());
    ShowPreviews();
}

void WorksheetWizardPreviewPage::ShowPreviews() {
    const bool isShown = IsButtonChecked(kShow);
    const bool hasAnswers = GetWizard().GetWork().answers != nullptr;
    ShowControl(kSheet, isShown);
    ShowControl(kSheetTitle, isShown);
    // Without a teacher's copy the second preview stays hidden even when the box is ticked.
    ShowControl(kAnswers, isShown && hasAnswers);
    ShowControl(kAnswersTitle, isShown && hasAnswers);
}

bool WorksheetWizardPreviewPage::OnCommand(int id, int, HWND) {
    if (id != kShow) return false;
    GetChoices().showsPreviews = IsButtonChecked(kShow);
    ShowPreviews();
    return false;
}

void WorksheetWizardPreviewPage::Forget() {
    sheet_->SetScore(nullptr);
    answers_->SetScore(nullptr);
}

bool WorksheetWizardPreviewPage::CanGoBack() {
    // The previews must let go before the scores they point to are freed.
    Forget();
    GetWizard().GetWork().sheet.reset();
    GetWizard().GetWork().answers.reset();
    return true;
}

bool WorksheetWizardPreviewPage::Apply() {
    Forget();
    return true;
}
