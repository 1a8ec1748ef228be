// Opening, saving and closing scores.

#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/files/import_dialogs.h"
#include "app/files/open_outside.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/newscore/new_score_wizard.h"
#include "app/plugins/plugin_host.h"
#include "core/files/file_stamp.h"
#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "document/blank_score.h"
#include "document/score.h"
#include "exchange/import_filters.h"
#include "exchange/midi/midi_export_filter.h"
#include "exchange/midi/midi_import_filter.h"
#include "exchange/tab/tab_export_filter.h"
#include "exchange/tab/tab_writer.h"
#include "gui/cursor.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "plugins/plugin.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "texts/application.h"
#include "texts/ascii_tab.h"
#include "texts/commands.h"
#include "texts/files.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

// What can be opened at all is offered first.
FileDialogType AllOf(const FileDialogTypeList& types) {
    // The combined type gathers the extensions and type codes of all the given types, in their
    // order, under a single name. Types added to the list later are not in it.
    FileDialogType all;
    all.name = ResId(Texts::AllMusicFiles).GetString();
    all.showsExtensions = false;
    for (const FileDialogType& type : types) {
        for (const String& extension : type.extensions)
            all.extensions.Append(extension);
        for (const String& code : type.fileTypes)
            all.fileTypes.Append(code);
    }
    return all;
}

// Damage that no filter understood must not end more than the opening of this file.
std::unique_ptr<Score> ReadScore(ImportRequest& request, Preferences& preferences) {
    // The request goes in by reference because the import writes to it: callers look at its file
    // and isDeclined afterwards. A null score can mean a declined file as well as a failed one, so
    // only the request tells the two apart.
    request.frets = preferences.frets;
    try {
        return ImportScore(MakeImportFilters(preferences.midi, preferences.keyboard.strings),
                           request);
    } catch (const std::exception& error) {
        // Only a failure that arrives as a std::exception ends here, with a log entry and a
        // message. Anything else thrown passes on to the caller.
        ReportException(error);
        ShowMessage(ResId(Texts::CannotOpenFile).GetString() + request.file.GetName());
        return nullptr;
    }
}

} // namespace

std::unique_ptr<OpenScore> VellomarMainWindow::ReadFile(ImportRequest& request) {
    // The copy keeps what was asked for, since the import may clear or replace request.file. The
    // name of a score without a file and the comparison below both need the original.
    const DiskFile file = request.file;
    if (!file.Exists()) {
        ShowMessage(ResId(Texts::CannotFind).GetString() + u' ' + file.GetName());
        return nullptr;
    }
    const BusyCursor busy;
    const FileStamp stamp = FileStamp::Of(file.GetPathString());
    std::unique_ptr<Score> score = ReadScore(request, preferences_);
    if (!score) return nullptr;
    // Files of other programs give scores that have no file yet.
    if (!request.file.IsSet())
        return std::make_unique<OpenScore>(std::move(score), this, file.GetNameWithoutExtension());
    // The score belongs to request.file, which need not be the file that was asked for. The stamp
    // was taken of the latter, so it is set only when the two are the same.
    auto open = std::make_unique<OpenScore>(request.file, std::move(score), this);
    if (request.file == file) open->SetFileStamp(stamp); // it may have changed while it was read
    return open;
}

// Plug-ins know files of other programs: they convert them, and have the result opened, which is
// not for plug-ins again.
bool VellomarMainWindow::OpenWithPlugin(const DiskFile& file) {
    // A plug-in may call OpenFile for its result while OpenFile of its list is still running. If
    // the filters decline that file too, this flag ends the nested attempt with false instead of
    // asking the plug-ins round and round.
    if (isPluginOpening_) return false;
    isPluginOpening_ = true;
    bool isOpen = false;
    try {
        isOpen = plugins_->GetPluginList().OpenFile(file.GetPathString());
    } catch (...) {
        // Were the flag left set after an exception, each later call would return false at once
        // and no plug-in would be asked again.
        isPluginOpening_ = false;
        throw;
    }
    isPluginOpening_ = false;
    return isOpen;
}

// Opening tries its ways in turn: an open score is brought forward or read again, an example or
// backup becomes a nameless copy, then the import filters and at last the plug-ins get the file.
// Without mayAsk the import gets no host for its dialogs, an open score counts as success as it
// is, and a missing file fails without a message.
bool VellomarMainWindow::OpenFile(const DiskFile& file, bool mayAsk) {
    LogLine(u"command") << u"Opening score: " << file.GetPathString();
    // When its file is gone, the open score is all that is left.
    if (const OpenScore* const open = file.Exists() ? scores_.FindFile(file) : nullptr) {
        if (!mayAsk) return true;
        if (!MayReadAgain(*open)) {
            BringToFront(*open);
            return true;
        }
        // Each pass closes one view, and the score leaves the list with its last one. FindFile is
        // asked before each use of the open score, because after the last Close there is none. The
        // question above is the only one asked here about losing changes.
        while (scores_.FindFile(file))
            GetClient()->Close(*static_cast<ScoreView*>(open->GetView(0)));
    }

    // What came with the program stays as it is, and backups are deleted in time: a copy without a
    // name is opened.
    const bool isExample = file.GetParent() == Installation::GetExampleScoresFolder();
    if (isExample || (file.Exists() && folders_.HoldBackup(file)))
        return OpenCopy(file, mayAsk) != nullptr;
    // With mayAsk, a missing file goes on to ReadFile, which tells the user about it.
    if (!mayAsk && !file.Exists()) return false;
    ImportDialogs dialogs(*this, preferences_.updates);
    ImportRequest request;
    request.file = file;
    if (mayAsk) request.host = &dialogs;
    std::unique_ptr<OpenScore> score = ReadFile(request);
    wasImportCancelled_ = dialogs.WasCancelled();
    // Plug-ins are asked only when there is no score and the request was declined. A file that a
    // filter took on but couldn't read doesn't reach them through this line. When a plug-in
    // succeeds, it is the original file that is added to the recent ones below, not only what the
    // plug-in made of it.
    const bool isOpen = score ? ShowScore(std::move(score), mayAsk) != nullptr
                              : request.isDeclined && OpenWithPlugin(file);
    if (isOpen)
        AddRecentFile(file);
    else if (mayAsk)
        dialogs.TellIfUnknown(request);
    return isOpen;
}

// Enter keeps what isn't saved.
bool VellomarMainWindow::MayReadAgain(const OpenScore& score) const {
    const String question =
        score.GetFile().GetNameWithoutExtension() + ResId(Texts::IsOpenReadAgain).GetString();
    return ShowMessageBox(GetHandle(), question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) ==
           IDYES;
}

void VellomarMainWindow::BringToFront(const OpenScore& score) {
    // The current score needs no change of focus. For another one, the layout view used last is
    // preferred, and its first view serves when there is none. A minimized view is restored before
    // it gets the focus.
    if (currentScore_ == &score) return;
    ScoreLayoutView* const last = score.GetLastScoreView();
    auto* const view = static_cast<ScoreView*>(last ? last : score.GetView(0));
    if (view->IsMinimized()) view->Restore();
    view->SetFocus();
}

bool VellomarMainWindow::ChooseAndOpen(const FileDialogTypeList& types) {
    const std::vector<DiskFile> files =
        chooser_.AskForFiles(ResId(Texts::OpenScore).GetString(), types);
    // Those behind one that can't be opened stay closed.
    const auto failed =
        std::ranges::find_if_not(files, [this](const DiskFile& file) { return OpenFile(file); });
    // The search does the opening as it goes and stops at the first failure. With three files of
    // which the second fails, the first is open, the third is never tried, and the result is true.
    // It is false when the first fails, and also when nothing was chosen, since begin and end are
    // then the same.
    return failed != files.begin();
}

bool VellomarMainWindow::OpenScores() {
    FileDialogTypeList types;
    for (const auto& filter : MakeImportFilters(preferences_.midi))
        filter->GetFileTypes(types);
    std::vector<PluginFileTypeGroup> groups;
    plugins_->GetPluginList().AddFileTypes(groups);
    // Plug-ins give names and extensions but no type codes, so their files are offered by
    // extension alone.
    for (const PluginFileTypeGroup& group : groups)
        types.push_back({.name = group.name, .extensions = group.extensions, .fileTypes = {}});
    // This must come before the type for all files is added: with its * in the combined
    // extensions, the first entry would offer everything instead of only music files.
    types.insert(types.begin(), AllOf(types));
    FileDialogType all;
    all.name = ResId(Texts::AllFiles).GetString();
    all.extensions.Append(u"*");
    all.showsExtensions = false;
    types.push_back(all);
    return ChooseAndOpen(types);
}

bool VellomarMainWindow::OpenMIDIFiles() {
    FileDialogTypeList types;
    MIDIImportFilter(preferences_.midi).GetFileTypes(types);
    return ChooseAndOpen(types);
}

bool VellomarMainWindow::OpenRecentFile(int index) {
    if (index >= recentFiles_.Count()) return false;
    // A copy, not a reference into the list, because OpenFile itself adds to recentFiles_ when it
    // succeeds.
    const DiskFile file = recentFiles_.At(index);
    // OpenFile sets this only once it has tried an import. Without the reset, an early return
    // would leave the answer of an earlier file standing, and the entry would wrongly be kept.
    wasImportCancelled_ = false;
    if (OpenFile(file)) return true;
    if (wasImportCancelled_) return false; // another time, perhaps
    recentFiles_.Remove(index);
    menu_->UpdateRecentFiles(recentFiles_);
    return false;
}

// A cancelled wizard changes nothing. Otherwise its paper becomes the default for the next new
// score, and its score is handed over to AddNewScore.
bool VellomarMainWindow::MakeNewScore() {
    PropertySheetPageList pages;
    NewScoreWizard wizard(this, pages, preferences_.defaultManuscript);
    if (!wizard.DoModal()) return false;
    preferences_.defaultManuscript = wizard.GetPaper();
    AddNewScore(wizard.TakeScore(), String());
    return true;
}

OpenScore* VellomarMainWindow::AddNewScore(std::unique_ptr<Score> score, const String& name) {
    // A null score is allowed and stands for a blank one.
    if (!score) score = MakeBlankScore();
    score->GetScoreOptions().ResetViewState(PartSelection());
    // Marked after the view state is reset, so that a new score starts as unmodified and closing
    // it untouched raises no question about saving.
    score->SetModified(false);
    return ShowScore(std::make_unique<OpenScore>(std::move(score), this, name));
}

// This goes past ReadFile: the score gets the name of the file but neither the file nor its stamp,
// and plug-ins aren't asked. TellIfUnknown runs here whether or not a score was read.
OpenScore* VellomarMainWindow::OpenCopy(const DiskFile& file, bool mayAsk) {
    ImportDialogs dialogs(*this, preferences_.updates);
    ImportRequest request;
    request.file = file;
    if (mayAsk) request.host = &dialogs;
    std::unique_ptr<Score> score = ReadScore(request, preferences_);
    if (mayAsk) dialogs.TellIfUnknown(request);
    if (!score) return nullptr;
    return ShowScore(
        std::make_unique<OpenScore>(std::move(score), this, file.GetNameWithoutExtension()),
        mayAsk);
}

OpenScore* VellomarMainWindow::OpenUnsavedCopy(const DiskFile& file) {
    OpenScore* const open = OpenCopy(file);
    // Nothing has been saved under this score yet. Marked as modified, it is asked about by
    // CloseAllScores and MayQuit even if nobody edits it.
    if (open) open->GetScore().SetModified(true);
    return open;
}

void VellomarMainWindow::AddRecentFile(const DiskFile& file) {
    recentFiles_.Add(file);
    menu_->UpdateRecentFiles(recentFiles_);
}

// --- Saving ---

void VellomarMainWindow::SaveCurrentScore() {
    // Without a current score this does nothing, and the commands below treat a missing score or
    // view in the same way.
    if (currentScore_) saver_.SaveOpenScore(*currentScore_);
}

void VellomarMainWindow::SaveCurrentScoreAs() {
    if (currentScore_) saver_.SaveOpenScoreAs(*currentScore_);
}

void VellomarMainWindow::AppendScoreFile() {
    if (currentView_) appender_.AskForScore(*currentView_);
}

void VellomarMainWindow::ImportHouseStyleFile() {
    if (currentView_) houseStyles_.Import(*currentView_);
}

void VellomarMainWindow::ExportHouseStyleFile() {
    if (currentView_) houseStyles_.Export(*currentView_);
}

void VellomarMainWindow::SaveAsManuscriptPaper() {
    if (currentScore_) houseStyles_.SaveAsPaper(*currentScore_);
}

void VellomarMainWindow::ExportForOlderVersions() {
    if (currentScore_) saver_.SaveForOlderVersion(*currentScore_);
}

void VellomarMainWindow::ExportMIDIFile() {
    MIDIExportFilter filter(preferences_.playback);
    if (currentScore_) saver_.ExportScore(*currentScore_, filter, ResId(Texts::ExportMIDIFile));
}

void VellomarMainWindow::ExportASCIITab() {
    if (!currentScore_) return;
    const auto& staves = currentScore_->GetMusic().Staves();
    const auto isTablature = [](const auto& stave) { return TabWriter::IsTablature(*stave); };
    // A score without staves ends here too, since none_of is true for an empty range. Past this
    // point at least one stave is tablature, so the next check finds only mixed scores: with two
    // tablature staves out of three, the notice appears and the export goes on.
    if (std::ranges::none_of(staves, isTablature))
        return ShowMessage(ResId(Texts::ScoreHasNoTablature));
    if (!std::ranges::all_of(staves, isTablature))
        notAgainMessages_.ShowNotAgainMessage(ResId(Texts::OnlyTablatureIsWritten));
    // The filter outlives the export because it is asked afterwards which file it wrote.
    TabExportFilter filter;
    if (!saver_.ExportScore(*currentScore_, filter, ResId(Texts::ExportASCIITab))) return;
    if (AskOrRemember(this, ResId(Texts::ASCIITab), ResId(Texts::OpenTabNow),
                      preferences_.askIfOpenTabAfterExport, preferences_.openTabAfterExport))
        OpenOutside(filter.GetWrittenFile().GetPathString(), *this);
}

void VellomarMainWindow::SaveAllScores() {
    // The outcome isn't looked at, so one score that stays unsaved doesn't keep the next from
    // being saved.
    for (int i = 0; i < scores_.Count(); ++i)
        saver_.SaveOpenScore(scores_.At(i));
}

// --- Closing ---

void VellomarMainWindow::CloseCurrentView() {
    ScoreView* const view = currentView_;
    // OnClose may refuse, and then the view stays.
    if (view && view->OnClose()) GetClient()->Close(*view);
}

void VellomarMainWindow::CloseAllScores() {
    EscapeToDefaultTool();
    // Each pass deals with the first score, and closing it moves the next one to the front. If one
    // stays unsaved, it and those behind it remain open, while those before it are already closed.
    while (!scores_.IsEmpty()) {
        OpenScore& score = scores_.At(0);
        // Text still being typed has to reach the score first, or IsModified could miss it.
        CommitTexts(score);
        if (score.GetScore().IsModified() &&
            saver_.AskSaveChanges(score) == ScoreSaver::Outcome::StillUnsaved)
            return;
        // The count is read once at the start, because the score must not be touched after its
        // last view is closed. With two views, view 0 is closed twice: the second has moved up by
        // then.
        for (int views = score.GetViewCount(); views > 0; --views) // the score goes with the last
            GetClient()->Close(*static_cast<ScoreView*>(score.GetView(0)));
    }
}

void VellomarMainWindow::CommitTexts(const OpenScore& score) {
    for (int i = 0; i < score.GetViewCount(); ++i)
        static_cast<ScoreView*>(score.GetView(i))->CommitTextEdit();
}

// Ending a text that is being typed may still ask for the display, which ends the program: all else
// is kept before.
void VellomarMainWindow::KeepScoresWithoutDisplay() {
    KeepUnsavedScores();
    for (const auto& score : scores_)
        CommitTexts(*score);
    // The second round adds the texts that were just committed, if the program gets this far.
    KeepUnsavedScores();
}

// A normal quit can be stopped by a score left unsaved or by a plug-in. The end of a session
// can't: this then returns true in any case, and the scores still unsaved are handed to
// EndSession. If the last of three scores stays unsaved, a normal quit returns false, while a
// session's end passes on just that one.
bool VellomarMainWindow::MayQuit(bool isSessionEnding) {
    for (const auto& score : scores_)
        CommitTexts(*score);
    // Copies are kept before the first question, as the session may end while it is still on the
    // screen.
    if (isSessionEnding) KeepUnsavedScores();
    std::vector<OpenScore*> unsaved;
    for (int i = 0; i < scores_.Count(); ++i) {
        OpenScore& score = scores_.At(i);
        if (!score.GetScore().IsModified()) continue;
        if (saver_.AskSaveChanges(score, !isSessionEnding) != ScoreSaver::Outcome::StillUnsaved)
            continue;
        if (!isSessionEnding) return false;
        unsaved.push_back(&score);
    }
    // While one of them stays, so does the program, with its copies for crashes.
    if (!isSessionEnding && !plugins_->GetPluginList().TerminateAll(false)) return false;
    // Preferences are saved and the automatic saving is ended only when nothing can stop the
    // quitting any more. In a normal quit the unsaved list is empty here.
    const bool areKept = SavePreferences();
    autoSaver_.EndSession(unsaved);
    if (!areKept && !isSessionEnding) ShowMessage(ResId(Texts::CannotSavePreferences));
    return true;
}

void VellomarMainWindow::QuitEditor() {
    // While a plug-in runs, nothing is asked at all, as the test comes before MayQuit. The
    // qualified name calls the Quit of GuiApplication directly, past any override.
    if (!plugins_->IsRunning() && MayQuit()) VellomarApplication::Get().GuiApplication::Quit();
}
