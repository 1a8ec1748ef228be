/*
 * Writes copies of changed scores at intervals and hands them out again after a run that did not
 * end cleanly. One timer drives it: a tick either tries to save or looks whether the background
 * writer is done, and each path starts the next timer itself. Scores are turned into bytes in
 * memory first, so the writer needs only paths and contents. The list of copies ties each open
 * score to a file and a name lock, and the writer must be finished before such a file is moved or
 * deleted.
 */
#include "app/files/auto_saver.h"

#include "app/application/vellomar_application.h"
#include "app/files/score_backups.h"
#include "app/files/score_folders.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/files/name_lock.h"
#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "core/text/string_list.h"
#include "document/background_writer.h"
#include "document/filters/vellomar_filters.h"
#include "document/score.h"
#include "gui/input_state.h"
#include "score/music.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "texts/document.h"
#include "texts/files.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kMinute = 60000; // milliseconds
// A day is 86,400,000 milliseconds, which still fits into an int.
constexpr int kMostMinutes = 24 * 60;
constexpr int kRetryWhenBusy = 1000;
constexpr std::chrono::minutes kLongestDelay{1};
constexpr int kWriterPoll = 250;

} // namespace

AutoSaver::AutoSaver(VellomarMainWindow& window, const ScoreFolders& folders,
                     const ScoreBackups& backups)
    : window_(window), folders_(folders), backups_(backups),
      writer_(std::make_unique<BackgroundWriter>()) {}

AutoSaver::~AutoSaver() = default;

// --- The clock ---

void AutoSaver::SetInterval(bool isOn, int minutes) {
    isOn_ = isOn;
    // An interval of 0 becomes 1 minute, one of 5000 becomes 1440.
    interval_ = std::clamp(minutes, 1, kMostMinutes);
    dueSince_.reset();
    timer_.reset();
    if (!window_.GetScores().IsEmpty()) ScoreOpened();
}

void AutoSaver::ScoreOpened() {
    // A running timer is left alone, so opening further scores does not put off the next save.
    if (isOn_ && !timer_) StartTimer(interval_ * kMinute);
}

void AutoSaver::StartTimer(int milliseconds) {
    timer_ = GuiTimer::Start(milliseconds, *this);
}

void AutoSaver::OnTimer(GuiTimer* timer) {
    // A tick of a timer that has been replaced meanwhile is ignored.
    if (timer != timer_.get()) return;
    // Cleared before anything else, because ScoreOpened starts the clock only when there is no
    // timer.
    timer_.reset();
    if (isSaving_) return FinishSaving();
    if (window_.GetScores().IsEmpty()) return; // the next one starts it again
    SaveWhenPossible();
}

// Whoever leaves the desk in the middle of something must not lose what was done before.
void AutoSaver::SaveWhenPossible() {
    const auto now = std::chrono::steady_clock::now();
    // Set at the first try and kept through the retries. If the user stays busy, a try follows
    // every second, and after one minute the save happens anyway, unless a mouse button is down.
    if (!dueSince_) dueSince_ = now;
    const bool isLate = now - *dueSince_ >= kLongestDelay && !IsMouseButtonDown();
    if (!isLate && !IsUserFree()) return StartTimer(kRetryWhenBusy);
    dueSince_.reset();
    if (ScoreView* const view = window_.GetCurrentView())
        view->GetTextEditor().ShowTypedText([this] { SaveChangedScores(); });
    else
        SaveChangedScores();
    // Sends the next tick to FinishSaving instead of to another save.
    isSaving_ = true;
    StartTimer(kWriterPoll);
}

void AutoSaver::FinishSaving() {
    if (writer_->IsBusy()) return StartTimer(kWriterPoll);
    isSaving_ = false;
    const bool isWritten = writer_->Finish();
    // Starts over with a new save and a new minute of patience. The user is asked only when a
    // failure is found while nothing else is going on.
    if (!isWritten && !IsUserFree()) return SaveWhenPossible(); // the question waits
    const bool triesSoon =
        !isWritten && window_.AskYesNo(ResId(Texts::TryAutoSaveAgainSoon).GetString());
    // After success, or after a No, the usual interval follows; a Yes makes it one minute.
    StartTimer((triesSoon ? 1 : interval_) * kMinute);
}

bool AutoSaver::IsUserFree() const {
    const ScoreView* const view = window_.GetCurrentView();
    if (VellomarApplication::Get().GetBusyState() != VellomarApplication::BusyState::Idle ||
        window_.IsPlaybackActive())
        return false;
    if (view && (view->GetTextEditor().IsEditing() ||
                 view->GetMouseEditor().GetState() != ScoreViewMouseEditor::Idle))
        return false;
    return std::none_of(
        window_.GetScores().begin(), window_.GetScores().end(),
        [](const auto& score) { return score->GetMusic().GetHistory().IsEditing(); });
}

// --- The copies ---

void AutoSaver::SaveChangedScores() {
    LogLine(u"save") << u"-- auto save start";
    const VellomarApplication::BusyScope busy(VellomarApplication::BusyState::AutoSaving);
    std::vector<BackgroundWriter::Job> jobs;
    for (const auto& score : window_.GetScores()) {
        // Changes of an edit that is still open count too, even if the score is not yet marked as
        // modified.
        const bool isChanged =
            score->GetScore().IsModified() || score->GetMusic().GetHistory().HasOpenChanges();
        if (!isChanged) continue;
        try {
            // Comes before GetCopyOf: if this throws, no file name is taken and a rescued copy is
            // not touched.
            auto contents = VellomarExportFilter::WriteToMemory(*score);
            jobs.push_back({GetCopyOf(*score).GetPathString(), std::move(contents)});
        } catch (const std::exception& error) {
            ReportException(error); // the others are saved all the same
        }
    }
    writer_->Start(std::move(jobs));
    // Marks the handing over to the writer, which may still be at work.
    LogLine(u"save") << u"-- auto save finished";
}

void AutoSaver::SaveChangedScoresAtOnce() {
    SaveChangedScores();
    writer_->Finish();
}

std::vector<AutoSaver::Copy>::iterator AutoSaver::FindCopy(const OpenScore& score) {
    // Scores are recognised by their address, so ScoreClosed must be called before an OpenScore
    // goes away.
    return std::ranges::find(copies_, &score, &Copy::score);
}

// Scores of different folders can have the same name: each gets a file of its own.
const DiskFile& AutoSaver::GetCopyOf(const OpenScore& score) {
    if (const auto copy = FindCopy(score); copy != copies_.end()) {
        // The rescued contents are about to be overwritten, so they go to the backups first.
        // Clearing the flag makes this happen once.
        if (std::exchange(copy->isRescued, false)) backups_.Keep(copy->file);
        return copy->file;
    }
    const DiskFolder folder = folders_.GetAutoSaves();
    const String extension = ResId(Texts::ScoreExtension).GetString();
    DiskFile file(folder, score.GetTitle(), extension);
    file.MakeLegalName();
    const String name = file.GetNameWithoutExtension();
    auto lock = std::make_unique<NameLock>(file);
    // Tries "Sonata", "Sonata 2", "Sonata 3" until a name is neither on disk nor locked. The lock
    // matters because a name can be taken before its file is written.
    for (int number = 2; file.Exists() || !lock->IsHeld(); ++number) {
        file = DiskFile(folder, name + u' ' + String(number), extension);
        lock = std::make_unique<NameLock>(file);
    }
    copies_.push_back({&score, file, std::move(lock)});
    // The reference points into the vector and holds only until the next copy is added or removed.
    return copies_.back().file;
}

// Under its present name, which saving may have changed.
void AutoSaver::ScoreSaved(const OpenScore& score) {
    // The score's own file now holds the rescued music, so Drop need not put it among the backups.
    if (const auto copy = FindCopy(score); copy != copies_.end()) copy->isRescued = false;
    if (!isOn_) return;
    ScoreClosed(score);
    LogLine(u"save") << u"-- auto save copy start";
    score.GetFile().CopyTo(GetCopyOf(score), true);
    LogLine(u"save") << u"-- auto save copy end";
}

void AutoSaver::ScoreClosed(const OpenScore& score) {
    const auto copy = FindCopy(score);
    if (copy == copies_.end()) return;
    // A write still under way could bring the file back after it was deleted.
    writer_->Finish();
    Drop(*copy);
    copies_.erase(copy);
}

void AutoSaver::FolderChanged() {
    const DiskFolder folder = folders_.GetAutoSaves();
    if (copies_.empty() || folder.IsSameFolder(copies_.front().file.GetParent())) return;
    writer_->Finish();
    // The list is emptied first, so that GetCopyOf does not find the old entry but adds one in the
    // new folder, which is then the last.
    for (Copy& copy : std::exchange(copies_, {})) {
        if (!copy.file.Exists()) continue; // it could not be written
        GetCopyOf(*copy.score);
        Copy& moved = copies_.back();
        moved.isRescued = copy.isRescued;
        if (copy.file.CopyTo(moved.file))
            copy.file.Delete();
        else if (copy.isRescued)
            moved = std::move(copy); // nothing else holds its music
        // Others are written anew, to the folder where the next start looks.
    }
}

void AutoSaver::Drop(Copy& copy) const {
    // Callers take the entry off their list themselves; the file stays if the backup fails.
    if (copy.isRescued && !backups_.Keep(copy.file)) return; // the next start offers it again
    copy.file.Delete();
}

void AutoSaver::RecoverScores() {
    std::vector<Copy> found;
    // A lock that cannot be had means that another running program uses the copy. Those obtained
    // are held during the question, so nobody else offers the same scores.
    for (const DiskFile& file :
         folders_.GetAutoSaves().ListFiles({ResId(Texts::ScoreExtension).GetString()}))
        if (auto lock = std::make_unique<NameLock>(file); lock->IsHeld())
            found.push_back({nullptr, file, std::move(lock), true});
    if (found.empty()) return;
    const bool opensThem = window_.AskYesNo(ResId(Texts::OpenUnfinishedScores).GetString());
    for (Copy& copy : found) {
        if (opensThem) copy.score = window_.OpenUnsavedCopy(copy.file);
        if (copy.score)
            copies_.push_back(std::move(copy));
        else
            Drop(copy);
    }
}

void AutoSaver::EndSession(const std::vector<OpenScore*>& unsaved) {
    if (!unsaved.empty()) SaveChangedScores();
    writer_->Finish();
    for (Copy& copy : copies_)
        if (std::find(unsaved.begin(), unsaved.end(), copy.score) == unsaved.end()) Drop(copy);
    // Releases the locks, so that the next start can claim the files that stay.
    copies_.clear();
}
