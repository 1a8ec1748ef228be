/*
 * Decides whether a file may be written, writes the score through an export filter, and then does
 * what follows a save. The interactive paths run IsFree or MayReplaceOwnFile first and explain a
 * refusal, while MayWrite and MayReplace answer silently for callers that work without questions.
 * ExportFile does the writing for the editor's own formats. Only after it succeeds do the saves
 * that keep the file call FinishSaving, which clears the modified flag, informs the auto-saver and
 * makes a backup. Copies and older versions get a backup too, but leave the score's file and flag
 * alone.
 */
#include "app/files/score_saver.h"

#include "app/files/auto_saver.h"
#include "app/files/file_chooser.h"
#include "app/files/score_backups.h"
#include "app/files/score_folders.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "document/filters/vellomar_filters.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/cursor.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "gui/message_box.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "texts/application.h"
#include "texts/commands.h"
#include "texts/files.h"
#include "texts/older_files.h"
#include "view/score_view.h"

namespace {

// The score opens again where the user looked at it last, and plays on from there.
void StorePlaces(const OpenScore& score) {
    score.GetMusic().GetPlaybackData().video.SetCurrentTime(score.GetCurrentPosition()->time);
    // Either view can be null when the score hasn't been shown that way.
    for (const ScoreLayoutView* view : {score.GetLastPartView(), score.GetLastScoreView()})
        if (view) static_cast<const ScoreView*>(view)->SaveView();
}

} // namespace

bool ScoreSaver::ExportFile(OpenScore& score, const DiskFile& file, int version) {
    LogLine(u"save") << u"ExportFile started: " << file.GetPathString();
    const BusyCursor busy;
    // This has to come before the export, or the file would hold the places of the save before.
    StorePlaces(score);
    try {
        ExportRequest request;
        request.file = file;
        request.version = version;
        return version < VellomarExportFilter::kVersion
                   ? VellomarOldVersionExportFilter().Export(score, request)
                   : VellomarExportFilter().Export(score, request);
    } catch (...) {
        ShowCaughtException();
        return false;
    }
}

// Without an owner, even the score's own open file is refused. That is what SaveForOlderVersion
// relies on, as it would otherwise overwrite the current file with an older format.
bool ScoreSaver::IsFree(const DiskFile& target, const OpenScore* owner) const {
    if (folders_.HoldBackup(target)) {
        window_.ShowMessage(ResId(Texts::BackupsAreDeletedInTime).GetString());
        return false;
    }
    const OpenScore* const present = window_.GetScores().FindFile(target);
    if (!present || present == owner) return true;
    window_.ShowMessage(String(ResId(Texts::TargetIsOpen), target.GetName()));
    return false;
}

bool ScoreSaver::MayWrite(const DiskFile& file, const OpenScore* saved) const {
    const OpenScore* const present = window_.GetScores().FindFile(file);
    return (!present || present == saved) && !folders_.HaveBackupsAbove(file);
}

// Asks MayWrite first, so that no copy is kept of a file that is refused anyway. The saved score's
// own file and files that aren't scores pass without a copy; another score passes only if Keep
// succeeds.
bool ScoreSaver::MayReplace(const DiskFile& file, const OpenScore* saved) const {
    if (!MayWrite(file, saved)) return false;
    const bool isOwn = saved && window_.GetScores().FindFile(file) == saved;
    return isOwn || !ScoreInFile::IsScoreFile(file) || backups_.Keep(file);
}

// A file changed by somebody else needs both a yes and a kept copy of that other version. If the
// copy fails, the save is called off although the user agreed.
bool ScoreSaver::MayReplaceOwnFile(const OpenScore& score) const {
    if (!score.IsFileChanged()) return true;
    const DiskFile file = score.GetFile();
    if (!window_.AskYesNo(String(ResId(Texts::ChangedOutsideSaveAnyway), file.GetName())))
        return false;
    if (backups_.Keep(file)) return true;
    window_.ShowMessage(String(ResId(Texts::CannotKeepOtherVersion), file.GetName()));
    return false;
}

// A failed backup doesn't undo the save. The user is told of the first failure only, whichever
// file it concerns, as long as this object lives.
void ScoreSaver::MakeBackup(const DiskFile& file) {
    if (backups_.MakeBackup(file) || hasToldOfBackups_) return;
    hasToldOfBackups_ = true;
    window_.ShowMessage(
        backups_.IsNameTooLong(file)
            ? String(ResId(Texts::NameTooLongForBackup), file.GetName())
            : String(ResId(Texts::CannotWriteBackup), folders_.GetBackups().GetPathString()));
}

// Takes the file from the score, so after a save under a new name SetFile has to be called before
// this.
void ScoreSaver::FinishSaving(OpenScore& score) {
    const BusyCursor busy;
    score.GetScore().SetModified(false);
    autoSaver_.ScoreSaved(score);
    MakeBackup(score.GetFile());
}

bool ScoreSaver::SaveOpenScore(OpenScore& score) {
    const DiskFile file = score.GetFile();
    if (score.IsUntitled() || !file.IsSet()) return SaveOpenScoreAs(score);
    if (!MayReplaceOwnFile(score) || !ExportFile(score, file)) return false;
    score.SetFile(file);
    FinishSaving(score);
    return true;
}

bool ScoreSaver::SaveCopy(OpenScore& score, const DiskFile& file) {
    if (!ExportFile(score, file)) return false;
    MakeBackup(file);
    return true;
}

ScoreSaver::Target ScoreSaver::AskForTarget(const OpenScore& score, const ExportFilter& filter,
                                            const ResId& title) {
    FileDialogTypeList types;
    filter.GetFileTypes(types);
    const DiskFile suggested = score.IsUntitled()
                                   ? DiskFile(folders_.GetScores(), score.GetTitle(), u"vlm")
                                   : score.GetFile();
    const FileChooser::Target target = chooser_.AskForTarget(title.GetString(), suggested, types);
    // After a cancelled dialog the type means nothing, so it is not used as an index.
    if (!target.file.IsSet()) return {};
    // The position of the chosen type in the list gives the version to write, so types has to stay
    // in the order in which the dialog got it.
    return {target.file, types[static_cast<size_t>(target.type)].version};
}

bool ScoreSaver::SaveOpenScoreAs(OpenScore& score) {
    const Target target = AskForTarget(score, VellomarExportFilter(), ResId(Texts::SaveAs));
    return target.file.IsSet() && SaveOpenScoreAs(score, target.file);
}

bool ScoreSaver::SaveForOlderVersion(OpenScore& score) {
    const Target target =
        AskForTarget(score, VellomarOldVersionExportFilter(), ResId(Texts::ExportForOlderVersions));
    return target.file.IsSet() && SaveForOlderVersion(score, target.file, target.version, true);
}

bool ScoreSaver::SaveForOlderVersion(OpenScore& score, const DiskFile& file, int version,
                                     bool warns) {
    // Checked before the warning, so that nobody is asked about a target that can't be used.
    if (!IsFree(file)) return false;
    bool isWanted = true;
    const bool isLatest = version == VellomarExportFilter::kVersion - 1;
    if (warns &&
        !AskOrRemember(&window_, ResId(isLatest ? Texts::SaveForVersion3 : Texts::SaveForVersion2),
                       ResId(isLatest ? Texts::Version3KnowsLess : Texts::Version2KnowsLess),
                       window_.GetPreferences().warnOnSavingOldFormat, isWanted))
        return false;
    if (!ExportFile(score, file, version)) return false;
    window_.AddRecentFile(file);
    MakeBackup(file);
    return true;
}

bool ScoreSaver::SaveOpenScoreAs(OpenScore& score, const DiskFile& file) {
    if (!IsFree(file, &score)) return false;
    // Choosing the score's present file again is an ordinary save, and needs the same check for
    // outside changes.
    const bool isOwn = window_.GetScores().FindFile(file) == &score;
    if (isOwn && !MayReplaceOwnFile(score)) return false;
    if (!ExportFile(score, file)) return false;
    score.SetFile(file);
    score.SetUntitled(false);
    FinishSaving(score);
    // Comes last, when the new file is set and the score is no longer untitled or modified.
    score.UpdateTitles();
    window_.AddRecentFile(file);
    return true;
}

bool ScoreSaver::ExportScore(const OpenScore& score, ExportFilter& filter, const ResId& title) {
    FileDialogTypeList types;
    filter.GetFileTypes(types);
    const DiskFolder folder =
        score.IsUntitled() ? folders_.GetScores() : score.GetFile().GetParent();
    const DiskFile suggested(folder, score.GetTitle(), filter.GetExtension());
    ExportRequest request;
    request.file = chooser_.AskForTarget(title.GetString(), suggested, types).file;
    if (!request.file.IsSet()) return false;
    // Starts after the dialog has closed, so that the user chooses with the normal cursor.
    const BusyCursor busy;
    try {
        return filter.Export(score, request);
    } catch (...) {
        ShowCaughtException();
        return false;
    }
}

ScoreSaver::Outcome ScoreSaver::AskSaveChanges(OpenScore& score, bool mayCancel) {
    // The user should see the score that the question is about.
    if (window_.IsMinimized()) window_.Restore();
    const String question(ResId(Texts::SaveChanges), score.GetTitle());
    const UINT buttons = mayCancel ? MB_YESNOCANCEL : MB_YESNO;
    const int answer = ShowMessageBox(window_.GetHandle(), question, buttons | MB_ICONQUESTION);
    if (answer == IDNO) return Outcome::Declined;
    // Cancel, a failed save and a cancelled choice of name all give StillUnsaved, so a caller that
    // wants to close the score has to stop there. Only an explicit no gives Declined.
    return answer == IDYES && SaveOpenScore(score) ? Outcome::Saved : Outcome::StillUnsaved;
}
