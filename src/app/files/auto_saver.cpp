#include "app/files/auto_saver.h"

#include "app/application/vellomar_application.h"
#include "app/files/score_folders.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/errors.h"
#include "core/file_logger.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "core/string_list.h"
#include "document/background_writer.h"
#include "document/filters/vellomar_filters.h"
#include "document/score.h"
#include "score/music.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"

#include <algorithm>

namespace {

constexpr int kMinute = 60000; // milliseconds
constexpr int kMostMinutes = 24 * 60;
constexpr int kRetryWhenBusy = 10 * kMinute;
constexpr int kWriterPoll = 250;

} // namespace

AutoSaver::AutoSaver(VellomarMainWindow& window, const ScoreFolders& folders)
    : window_(window), folders_(folders), writer_(std::make_unique<BackgroundWriter>()) {}

AutoSaver::~AutoSaver() {
    StopTimer();
}

// --- The clock ---

void AutoSaver::SetInterval(bool isOn, int minutes) {
    isOn_ = isOn;
    interval_ = std::clamp(minutes, 1, kMostMinutes);
    StopTimer();
    if (!window_.GetScores().IsEmpty()) ScoreOpened();
}

void AutoSaver::ScoreOpened() {
    if (isOn_ && !timer_) StartTimer(interval_ * kMinute);
}

void AutoSaver::StartTimer(int milliseconds) {
    StopTimer();
    timer_ = new GuiTimer(milliseconds);
    timer_->AddListener(this);
}

void AutoSaver::StopTimer() {
    GuiTimer::Delete(timer_);
    timer_ = nullptr;
}

void AutoSaver::OnTimer(GuiTimer* timer) {
    if (timer != timer_) return;
    StopTimer();
    if (isSaving_) return FinishSaving();
    if (!window_.GetCurrentView()) return; // the next score starts it again
    if (!MaySaveNow()) return StartTimer(kRetryWhenBusy);
    SaveChangedScores();
    isSaving_ = true;
    StartTimer(kWriterPoll);
}

void AutoSaver::FinishSaving() {
    if (writer_->IsBusy()) return StartTimer(kWriterPoll);
    isSaving_ = false;
    const bool triesSoon = !writer_->Finish() && window_.AskYesNo(ResId(9524_text).GetString());
    StartTimer((triesSoon ? 1 : interval_) * kMinute);
}

bool AutoSaver::MaySaveNow() const {
    const ScoreView& view = *window_.GetCurrentView();
    if (VellomarApplication::Get().GetBusyState() != VellomarApplication::BusyState::Idle ||
        window_.IsPlaybackActive() || view.GetTextEditor().IsEditing() ||
        view.GetMouseEditor().GetState() != ScoreViewMouseEditor::Idle)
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
        if (!score->GetScore().IsModified()) continue;
        try {
            jobs.push_back(
                {GetCopyOf(*score).GetPathString(), VellomarExportFilter::WriteToMemory(*score)});
        } catch (const std::exception& error) {
            ReportException(error); // the others are saved all the same
        }
    }
    writer_->Start(std::move(jobs));
    LogLine(u"save") << u"-- auto save finished";
}

bool AutoSaver::IsTaken(const DiskFile& file) const {
    return file.Exists() || std::any_of(copies_.begin(), copies_.end(),
                                        [&](const Copy& copy) { return copy.file == file; });
}

// Scores of different folders can have the same name: each gets a file of its own.
const DiskFile& AutoSaver::GetCopyOf(const OpenScore& score) {
    for (const Copy& copy : copies_)
        if (copy.score == &score) return copy.file;
    const DiskFolder folder = folders_.GetAutoSaves();
    const String extension = ResId(6003_text).GetString();
    DiskFile file(folder, score.GetTitle(), extension);
    file.MakeLegalName();
    const String name = file.GetNameWithoutExtension();
    for (int number = 2; IsTaken(file); ++number)
        file = DiskFile(folder, name + u' ' + String(number), extension);
    copies_.push_back({&score, file});
    return copies_.back().file;
}

// Under its present name, which saving may have changed.
void AutoSaver::ScoreSaved(const OpenScore& score) {
    if (!isOn_) return;
    ScoreClosed(score);
    LogLine(u"save") << u"-- auto save copy start";
    score.GetFile().CopyTo(GetCopyOf(score), true);
    LogLine(u"save") << u"-- auto save copy end";
}

void AutoSaver::ScoreClosed(const OpenScore& score) {
    const auto copy = std::find_if(copies_.begin(), copies_.end(),
                                   [&](const Copy& each) { return each.score == &score; });
    if (copy == copies_.end()) return;
    writer_->Finish();
    copy->file.Delete();
    copies_.erase(copy);
}

void AutoSaver::RecoverScores() {
    const std::vector<DiskFile> files =
        folders_.GetAutoSaves().ListFiles({ResId(6003_text).GetString()});
    if (files.empty()) return;
    const bool opensThem = window_.AskYesNo(ResId(9523_text).GetString());
    for (const DiskFile& file : files)
        copies_.push_back({opensThem ? window_.OpenUnsavedCopy(file) : nullptr, file});
}

void AutoSaver::EndSession(const std::vector<OpenScore*>& unsaved) {
    if (!unsaved.empty()) SaveChangedScores();
    writer_->Finish();
    for (const Copy& copy : copies_)
        if (std::find(unsaved.begin(), unsaved.end(), copy.score) == unsaved.end())
            copy.file.Delete();
    copies_.clear();
}
