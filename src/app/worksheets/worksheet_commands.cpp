/*
 * Runs three worksheet commands on a main window: the creator, saving the current score as a
 * worksheet, and editing the library. Each shows a modal dialog first and opens something only
 * when that ends with success. The creator hands over finished scores, which become new documents;
 * the other two hand over a name, which OpenSavedWorksheet turns into an open document.
 */
#include "app/worksheets/worksheet_commands.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/worksheets/edit_worksheet_exercise_dialog.h"
#include "app/worksheets/save_worksheet_dialog.h"
#include "app/worksheets/worksheet_exercise_wizard.h"
#include "document/open_score.h"
#include "document/score.h"
#include "gui/dialogs/not_again_messages.h"
#include "texts/worksheets.h"
#include "view/score_view.h"

namespace {

// It has a title to be saved under, and no file.
void AddGeneratedScore(VellomarMainWindow& window, std::unique_ptr<Score> score,
                       const String& title) {
    if (!score) return;
    // The score is moved away here, so the mark goes onto the one that the open document holds, if
    // there is one.
    if (OpenScore* const open = window.AddNewScore(std::move(score), title))
        open->GetScore().SetModified(true);
}

// The user's own, or a copy of one that comes with the editor.
void OpenSavedWorksheet(VellomarMainWindow& window, const String& name) {
    if (name.IsEmpty()) return;
    const WorksheetLibrary library(window.GetNotAgainMessages());
    // A file of the user's opens in place. One that comes with the editor is loaded and added as a
    // new score without a title.
    if (library.IsOfUser(WorksheetKind::Worksheet, name)) {
        window.OpenFile(library.GetFile(WorksheetKind::Worksheet, name));
        return;
    }
    window.GetNotAgainMessages().ShowNotAgainMessage(ResId(Texts::CopyOfWorksheetOpens));
    AddGeneratedScore(window, library.OpenScore(WorksheetKind::Worksheet, name), String());
}

} // namespace

bool RunWorksheetCreator(VellomarMainWindow& window) {
    WorksheetExerciseWizard wizard(&window, window.GetNotAgainMessages());
    if (!wizard.DoModal()) return false;
    WorksheetExerciseWizard::Work work = std::move(wizard.GetWork());
    if (!work.sheet) return false;
    // A worksheet named "Scales" opens as "Scales_Student" and "Scales_Answer"; a blank sheet gets
    // no title. Answers that aren't wanted are null, and AddGeneratedScore skips them.
    const bool isBlank = work.name.IsEmpty();
    AddGeneratedScore(window, std::move(work.sheet), isBlank ? String() : work.name + u"_Student");
    AddGeneratedScore(window, std::move(work.answers), work.name + u"_Answer");
    return true;
}

void SaveAsWorksheet(VellomarMainWindow& window) {
    ScoreView* const view = window.GetCurrentView();
    if (!view) return;
    // Text that is still being typed must reach the score before the dialog gets it.
    view->CommitTextEdit();
    SaveWorksheetDialog dialog(&window, view->GetScore(), view->GetPart(),
                               window.GetNotAgainMessages(), window.GetFolders().GetScores());
    if (dialog.DoModal()) OpenSavedWorksheet(window, dialog.GetChosenFile());
}

void EditWorksheetLibrary(VellomarMainWindow& window) {
    EditWorksheetExerciseDialog dialog(&window, window.GetNotAgainMessages(),
                                       window.GetFolders().GetScores(), WorksheetKind::Worksheet);
    if (dialog.DoModal()) OpenSavedWorksheet(window, dialog.GetChosenFile());
}
