// Opening, saving and closing scores.

#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/errors.h"
#include "core/file_logger.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/blank_score.h"
#include "document/filters/vellomar_filters.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "view/score_view.h"

namespace {

ImportFilterList MakeImportFilters() {
    ImportFilterList filters;
    filters.push_back(std::make_unique<VellomarImportFilter>());
    return filters;
}

DiskFolder ScoresFolder() {
    return DiskFolder(DiskFolder::GetSpecialFolder(SpecialFolder::Documents),
                      ResId(8028_text).GetString());
}

} // namespace

bool VellomarMainWindow::OpenFile(const DiskFile& file) {
    LogLine(u"command") << u"Opening score: " << file.GetPathString();
    const String name = file.GetName();
    if (!file.Exists()) {
        ShowMessage(ResId(8074_text).GetString() + u' ' + name);
        return false;
    }
    if (const OpenScore* const open = scores_.FindFile(file)) {
        if (!AskYesNo(file.GetNameWithoutExtension() + ResId(8019_text).GetString())) return true;
        while (scores_.FindFile(file))
            GetClient()->Close(*static_cast<ScoreView*>(open->GetView(0)));
    }

    const BusyCursor busy;
    ImportRequest request;
    request.file = file;
    std::unique_ptr<Score> score = ImportScore(MakeImportFilters(), request);
    if (!score) return false;
    ShowScore(std::make_unique<OpenScore>(request.file, std::move(score), this));
    recentFiles_.Add(file);
    menu_->UpdateRecentFiles(recentFiles_);
    return true;
}

void VellomarMainWindow::OpenScores() {
    FileDialogTypeList types;
    for (const auto& filter : MakeImportFilters())
        filter->GetFileTypes(types);
    FileDialogType all;
    all.name = ResId(6043_text).GetString();
    all.extensions.Append(u"*");
    all.showsExtensions = false;
    types.push_back(all);
    for (const DiskFile& file : chooser_.AskForFiles(ResId(1608_text).GetString(), types))
        if (!OpenFile(file)) return;
}

void VellomarMainWindow::OpenRecentFile(int index) {
    if (index >= recentFiles_.Count()) return;
    const DiskFile file = recentFiles_.At(index);
    if (OpenFile(file)) return;
    recentFiles_.Remove(index);
    menu_->UpdateRecentFiles(recentFiles_);
}

void VellomarMainWindow::NewScore() {
    AddNewScore(nullptr);
}

OpenScore* VellomarMainWindow::AddNewScore(std::unique_ptr<Score> score, const String& name) {
    if (!score) {
        ImportRequest request;
        request.file = DiskFile(Installation::GetManuscriptPaperFolder(), u"Blank.vlm");
        if (request.file.Exists()) score = ImportScore(MakeImportFilters(), request);
    }
    if (!score) score = MakeBlankScore();
    score->SetModified(false);
    return &ShowScore(std::make_unique<OpenScore>(std::move(score), this, name));
}

// --- Saving ---

bool VellomarMainWindow::WriteScore(OpenScore& score, const DiskFile& file) {
    LogLine(u"save") << u"Saving " << file.GetPathString();
    const BusyCursor busy;
    try {
        ExportRequest request;
        request.file = file;
        if (currentView_ && scores_.FindOf(*currentView_) == &score)
            request.part = currentView_->GetPart().part;
        return VellomarExportFilter().Export(score, request);
    } catch (...) {
        ShowCaughtException();
        return false;
    }
}

bool VellomarMainWindow::SaveScore(OpenScore& score) {
    if (score.IsUntitled() || !score.GetFile().IsSet()) return SaveScoreAs(score);
    if (!WriteScore(score, score.GetFile())) return false;
    score.GetScore().SetModified(false);
    return true;
}

bool VellomarMainWindow::SaveScoreAs(OpenScore& score) {
    FileDialogTypeList types;
    VellomarExportFilter().GetFileTypes(types);
    const DiskFile suggested =
        score.GetFile().IsSet() ? score.GetFile() : DiskFile(ScoresFolder(), score.GetTitle());
    const FileChooser::Target target =
        chooser_.AskForTarget(ResId(9207_text).GetString(), suggested, types);
    if (!target.file.IsSet() || !WriteScore(score, target.file)) return false;
    score.SetFile(target.file);
    score.SetUntitled(false);
    score.GetScore().SetModified(false);
    score.UpdateTitles();
    recentFiles_.Add(target.file);
    menu_->UpdateRecentFiles(recentFiles_);
    return true;
}

void VellomarMainWindow::SaveCurrentScore() {
    if (currentScore_) SaveScore(*currentScore_);
}

void VellomarMainWindow::SaveCurrentScoreAs() {
    if (currentScore_) SaveScoreAs(*currentScore_);
}

void VellomarMainWindow::SaveAllScores() {
    for (const auto& score : scores_)
        SaveScore(*score);
}

// --- Closing ---

// False: the score stays open.
bool VellomarMainWindow::AskSaveChanges(OpenScore& score) {
    const String question(ResId(8002_text), score.GetTitle());
    const int answer =
        MessageBox(GetHandle(), question.Chars(), GuiApplication::GetMessageCaption().Chars(),
                   MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer == IDYES) return SaveScore(score);
    return answer == IDNO;
}

void VellomarMainWindow::CloseCurrentView() {
    if (!currentView_ || !QueryCloseView(*currentView_, true)) return;
    GetClient()->Close(*currentView_);
}

void VellomarMainWindow::CloseAllScores() {
    while (!scores_.IsEmpty()) {
        auto* const view = static_cast<ScoreView*>((*scores_.begin())->GetView(0));
        if (!QueryCloseView(*view, true)) return;
        GetClient()->Close(*view);
    }
}

bool VellomarMainWindow::MayQuit() {
    for (const auto& score : scores_)
        if (score->GetScore().IsModified() && !AskSaveChanges(*score)) return false;
    return true;
}

void VellomarMainWindow::QuitEditor() {
    if (!MayQuit()) return;
    recentFiles_.Save();
    VellomarApplication::Get().GuiApplication::Quit();
}
