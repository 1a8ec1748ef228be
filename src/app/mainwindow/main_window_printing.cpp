// Printing scores and their parts.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/printing/print_job.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/filters/vellomar_filters.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/options/score_options.h"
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

    const BusyCursor busy;
    JobNames names(openScore.GetTitle());
    bool isPrinted = true;
    for (const int32_t part : parts) {
        PrintSettings settings = score.GetPrintSettings(part);
        if (part != kFullScore)
            settings.copies = static_cast<int16_t>(options.GetPartCopies(PartSelection(part)));
        const String partName = part == kFullScore
                                    ? String()
                                    : score.GetMusic().GetMusicSummary().Get(MusicSummary::PartName,
                                                                             PartSelection(part));
        if (!PrintJob(score, part).Run(settings, names.MakeName(partName))) isPrinted = false;
    }
    if (!isPrinted) ShowMessage(ResId(8027_text).GetString());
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
