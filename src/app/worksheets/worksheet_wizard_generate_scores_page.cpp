/*
 * Opens the chosen library file and makes the students' copy from it, then a teacher's copy if one
 * is wanted and the file has answers. ArrivedByNext runs all of it in one go and then moves the
 * wizard by itself, forwards if there is a sheet and back if not. The results are left in the
 * wizard's work.
 */
#include "app/worksheets/worksheet_wizard_generate_scores_page.h"

#include "document/score.h"
#include "document/worksheets/worksheet_maker.h"
#include "document/worksheets/worksheet_questions.h"
#include "gui/controls/progress_bar_control.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "texts/worksheets.h"

namespace {

constexpr int kBar = 1113;

// Percent.
enum Progress { kBegun = 10, kOpened = 40, kSheetMade = 70, kDone = 100 };

} // namespace

WorksheetWizardGenerateScoresPage::WorksheetWizardGenerateScoresPage(
    WorksheetExerciseWizard& wizard)
    : WorksheetWizardPage(wizard, ResId(1100_dialog), ResId(Texts::MakingWorksheetsPage)) {}

WorksheetWizardGenerateScoresPage::~WorksheetWizardGenerateScoresPage() = default;

void WorksheetWizardGenerateScoresPage::BuildControls() {
    bar_ = std::make_unique<ProgressBarControl>(this, kBar);
    bar_->SetRange(0, kDone);
}

void WorksheetWizardGenerateScoresPage::MakeScores() {
    const BusyCursor busy;
    const auto show = [&](Progress progress) {
        bar_->SetPosition(progress);
        // The whole job runs inside one call, so the window is redrawn here to show the bar
        // moving.
        GetWizard().Redraw(GetWizard().GetClientRectangle(), true);
    };
    WorksheetExerciseWizard::Work& work = GetWizard().GetWork();
    WorksheetLibrary& library = GetWizard().GetLibrary();
    const WorksheetRequest& request = GetChoices().request;
    show(kBegun);
    // Done before the early return below, so no old answers remain when the file can't be opened.
    work.answers.reset();
    work.sheet = library.OpenScore(WorksheetKind::Worksheet, work.file);
    if (!work.sheet) return;
    show(kOpened);
    // Chosen once for both copies, so the teacher's copy has the same questions as the students'.
    const std::vector<int> questions = ChooseQuestions(work.sheet->GetMusic(), request.questions);
    MakeWorksheet(*work.sheet, request, questions, WorksheetCopy::Students);
    show(kSheetMade);
    // The first score has already been made into the students' copy, so the teacher's starts from
    // the file again.
    if (GetChoices().makesTeacherCopy &&
        work.sheet->GetMusic().GetMusicSummary().worksheet.hasAnswerScore)
        work.answers = library.OpenScore(WorksheetKind::Worksheet, work.file);
    if (work.answers) MakeWorksheet(*work.answers, request, questions, WorksheetCopy::Teacher);
    show(kDone);
}

void WorksheetWizardGenerateScoresPage::ArrivedByNext() {
    MakeScores();
    if (GetWizard().GetWork().sheet)
        GetWizard().Next();
    else
        GetWizard().Back(); // the user knows why, and can take another one
}
