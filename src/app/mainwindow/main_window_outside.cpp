// Web pages, and programs beside the editor.

#include "app/application/installation.h"
#include "app/files/open_outside.h"
#include "app/mainwindow/makers_pages.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "commands/command.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/settings/registry.h"
#include "core/system/desktop_open.h"
#include "core/text/string_list.h"
#include "dialogs/check_for_updates_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "texts/tool_windows.h"
#include "texts/web_pages.h"

#include <ctime>

void VellomarMainWindow::ExportWebPage() {
    if (currentScore_) webPages_.Export(*currentScore_);
}

void VellomarMainWindow::PreviewWebPage() {
    if (currentScore_) webPages_.Preview(*currentScore_);
}

bool VellomarMainWindow::MayConnect() {
    // With the warning switched off, the answer is yes without a dialog. Only a Yes can switch it
    // off.
    if (!preferences_.webConnectionWarning) return true;
    YesNoNotAgainDialog dialog(this, ResId(Texts::WebPage), ResId(Texts::ConnectToWeb));
    const bool isYes = dialog.DoModal();
    if (isYes) preferences_.webConnectionWarning = dialog.GetAskAgain(); // a No is asked again
    return isYes;
}

void VellomarMainWindow::OpenMakersPage(int command) {
    const String address = MakersPages::GetAddress(command);
    // The address is tested first, so nobody is asked to connect for a page that doesn't exist.
    if (address.IsNotEmpty() && MayConnect()) OpenOutside(address, *this);
}

// Every three months.
void VellomarMainWindow::RemindOfUpdates() {
    // In seconds, as time() counts them: 90 days are 7,776,000. The reminder is due only when more
    // than that has passed.
    constexpr int64_t pause = 90 * 24 * 60 * 60;
    using Choice = CheckForUpdatesDialog::Choice;
    const int64_t now = time(nullptr);
    if (!preferences_.doUpdateCheck || MakersPages::IsMissing(Command::CheckForUpdates) ||
        now - preferences_.timeOfLastUpdateCheck <= pause)
        return;
    CheckForUpdatesDialog dialog(this);
    if (!dialog.DoModal()) return; // at the next start, then
    if (dialog.GetChoice() == Choice::Never) {
        preferences_.doUpdateCheck = false;
        return;
    }
    if (dialog.GetChoice() == Choice::Now) OpenMakersPage(Command::CheckForUpdates);
    // The pause starts anew for each choice but Never, even if the user chose Now and then
    // declined to connect.
    preferences_.timeOfLastUpdateCheck = now;
}

// Where shared scores are shown.
void VellomarMainWindow::OpenScoreWebPage() {
    if (!currentScore_) return;
    if (currentScore_->GetScore().IsModified())
        return ShowMessage(ResId(Texts::SaveBeforePublishing));
    OpenMakersPage(Command::SaveAsWebPage);
}

// The other program says at its installation where it is.
static String FindScanningProgram() {
    // An empty path means that no entry was found, which is what both callers test for.
    String path;
    ReadRegistryString(RegistryRoot::LocalMachine,
                       u"SOFTWARE\\Quorvatek\\Pictorune\\ApplicationPath", String(), path);
    return path;
}

bool VellomarMainWindow::HasScanningProgram() {
    // This looks only for the entry. Whether the program can really be started shows in
    // LaunchScanningProgram.
    return FindScanningProgram().IsNotEmpty();
}

bool VellomarMainWindow::LaunchScanningProgram() {
    const String path = FindScanningProgram();
    // A missing entry and a failed start lead to the same message.
    if (path.IsNotEmpty() && StartProgram(path, {})) return true;
    ShowMessage(ResId(Texts::ScanningProgramMissing));
    return false;
}

void VellomarMainWindow::ShowTutorials() {
    if (!OpenHelpPage(u"index"))
        ShowMessage(
            String(ResId(Texts::CannotOpenHelp), Installation::GetHelpPage().GetPathString()));
}

bool VellomarMainWindow::OpenHelpPage(const String& name) {
    // Pages lie in the folder of the main help page, with either ending: for index, index.htm is
    // tried first and then index.html. A failure is only logged here, and telling the user is left
    // to the caller, as in ShowTutorials.
    DiskFile page(Installation::GetHelpPage().GetParent(), name, u"htm");
    if (!page.Exists()) page.SetExtension(u"html");
    if (page.Exists() && OpenInDesktop(page.GetPathString())) return true;
    LogError(ResId(Texts::HelpPageNotFound));
    return false;
}
