// What users see first.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/newscore/quick_start_dialog.h"
#include "app/worksheets/worksheet_commands.h"

void VellomarMainWindow::Welcome() {
    // A score that is already open, for instance, keeps the dialog away even if the user wants it
    // at the start.
    if (preferences_.welcomeDialog && scores_.Count() == 0) ShowQuickStart();
}

// It comes back as long as nothing came of the choice.
void VellomarMainWindow::ShowQuickStart() {
    using Action = QuickStartDialog::Action;
    for (bool isDone = false; !isDone;) {
        // A new dialog for each round, so it shows the recent files as they are after the last
        // attempt.
        QuickStartDialog dialog(this, recentFiles_, preferences_.welcomeDialog,
                                preferences_.nextTip);
        const bool isChosen = dialog.DoModal();
        // Taken over before the check for cancelling, so that the choice to show it at the start
        // counts even when the dialog is dismissed.
        preferences_.welcomeDialog = dialog.IsShownAtStart();
        if (!isChosen) return;
        switch (dialog.GetAction()) {
        case Action::OpenRecent:
            // Each action tells whether it succeeded; false, as after a cancelled file dialog,
            // brings the quick start back.
            isDone = OpenRecentFile(dialog.GetRecentIndex());
            break;
        case Action::Open:
            isDone = OpenScores();
            break;
        case Action::OpenMIDIFile:
            isDone = OpenMIDIFiles();
            break;
        case Action::NewScore:
            isDone = MakeNewScore();
            break;
        case Action::Scan:
            isDone = LaunchScanningProgram();
            break;
        case Action::Worksheet:
            isDone = RunWorksheetCreator(*this);
            break;
        case Action::HelpPage:
            isDone = OpenHelpPage(dialog.GetHelpPage());
            break;
        default:
            // An action without a case ends the loop, which would otherwise show the dialog for
            // ever.
            isDone = true;
        }
    }
}
