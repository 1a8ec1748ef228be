// Printing scores and their parts.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/printing/print_job.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/filters/vellomar_filters.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "graphics/printing/print_setup.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/options/score_options.h"
#include "score/text/styled_string.h"
#include "view/score_view.h"

#include <map>

namespace {

// Jobs of one name get numbers, so that none replaces the file of another.
class JobNames {
public:
    explicit JobNames(const String& scoreName) : scoreName_(scoreName) {}
    String MakeName(const String& partName) {
        String name = scoreName_;
        if (partName.IsNotEmpty()) name += u' ' + partName;
        const int count = ++counts_[name];
        return count == 1 ? name : name + u' ' + String(count);
    }

private:
    String scoreName_;
    std::map<String, int> counts_;
};

String GetPartName(Score& score, const PartSelection& part) {
    if (part.part == kFullScore) return String();
    const Music& music = score.GetMusic();
    return StyledString(music.GetMusicSummary().Get(MusicSummary::PartName, part))
        .GetPlainText(part);
}

bool PrintsToFile() {
    PrintSetup setup;
    GetApplicationPrintSetup(setup);
    return setup.IsPdfPrinter();
}

} // namespace

void VellomarMainWindow::PrintCurrentScore() {
    if (currentScore_) PrintParts(*currentScore_, {currentView_->GetPart().part});
}

void VellomarMainWindow::PrintAllParts() {
    if (!currentScore_) return;
    const std::vector<int32_t> parts = currentScore_->GetMusic().GetParts().GetPartsInScoreOrder();
    if (parts.empty()) return ShowMessage(ResId(8042_text).GetString());
    PrintParts(*currentScore_, parts);
}

// A job each. One that fails does not keep the others back.
void VellomarMainWindow::PrintParts(const OpenScore& openScore, std::vector<int32_t> parts) {
    Score& score = openScore.GetScore();
    const ScoreOptions& options = score.GetScoreOptions();
    std::erase_if(parts, [&](int32_t part) {
        return part != kFullScore && options.GetPartCopies(PartSelection(part)) <= 0;
    });
    if (parts.empty()) return ShowMessage(ResId(8021_text).GetString());

    JobNames names(openScore.GetTitle());
    std::vector<PartJob> jobs;
    for (const int32_t part : parts)
        jobs.push_back({part, names.MakeName(GetPartName(score, PartSelection(part))), String()});
    if (jobs.size() > 1 && PrintsToFile() && !ChooseFiles(openScore, jobs)) return;

    const BusyCursor busy;
    bool isPrinted = true;
    for (const PartJob& job : jobs) {
        PrintSettings settings = score.GetPrintSettings(job.part);
        if (job.part != kFullScore)
            settings.copies = static_cast<int16_t>(options.GetPartCopies(PartSelection(job.part)));
        if (!PrintJob(score, job.part).Run(settings, job.name, job.output)) isPrinted = false;
    }
    if (!isPrinted) ShowMessage(ResId(8027_text).GetString());
}

// Asks where the first goes; the others go beside it. False when the user cancelled.
bool VellomarMainWindow::ChooseFiles(const OpenScore& openScore, std::vector<PartJob>& jobs) {
    const auto fileOf = [](const DiskFolder& folder, const PartJob& job) {
        DiskFile file(folder, job.name, u"pdf");
        file.MakeLegalName();
        return file;
    };
    FileDialogType pdf;
    pdf.name = ResId(8044_text).GetString();
    pdf.extensions.Add(u"pdf");
    const FileChooser::Target first = chooser_.AskForTarget(
        ResId(8043_text).GetString(), fileOf(openScore.GetFile().GetParent(), jobs.front()), {pdf});
    if (!first.file.IsSet()) return false;
    jobs.front().output = first.file.GetPathString();
    for (size_t i = 1; i < jobs.size(); ++i) {
        const DiskFile file = fileOf(first.file.GetParent(), jobs[i]);
        if (!file.Exists()) jobs[i].output = file.GetPathString(); // else the printer asks
    }
    return true;
}

// Without showing it.
bool VellomarMainWindow::PrintFile(const DiskFile& file) {
    ImportFilterList filters;
    filters.push_back(std::make_unique<VellomarImportFilter>());
    ImportRequest request;
    request.file = file;
    const std::unique_ptr<Score> score = ImportScore(filters, request);
    return score && PrintJob(*score, kFullScore)
                        .Run(score->GetPrintSettings(kFullScore), file.GetNameWithoutExtension());
}
