/*
 * Turns a list of parts into print jobs and runs them one after the other. Print has MakeJobs set
 * copies and names, drops the jobs without pages, and has ChooseFiles give the rest their output
 * if the printer writes PDF files. Only then does each job go to a PrintJob that prints. The ways
 * out before that have a Result each, so that the caller can tell why nothing was printed.
 */
#include "app/printing/part_printer.h"

#include "app/files/file_chooser.h"
#include "app/printing/print_job.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "graphics/printing/print_setup.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/score_options.h"
#include "texts/application.h"

#include <map>

namespace {

bool PrintsToFile() {
    PrintSetup setup;
    GetApplicationPrintSetup(setup);
    return setup.IsPdfPrinter();
}

} // namespace

// One that fails does not keep the others back.
PartPrinter::Result PartPrinter::Print(const std::vector<int32_t>& parts,
                                       const PrintSettings& settings) {
    std::vector<Job> jobs = MakeJobs(parts, settings);
    if (jobs.empty()) return Result::NoCopies;
    // Comes before ChooseFiles, so that no file is asked for on account of a job without pages.
    std::erase_if(jobs, [&](const Job& job) {
        return !PrintJob(score_.GetScore(), job.part).HasPages(job.settings);
    });
    if (jobs.empty()) return Result::NoPages;
    if (PrintsToFile() && !ChooseFiles(jobs)) return Result::Cancelled;

    const BusyCursor busy;
    Result result = Result::Printed;
    for (const Job& job : jobs)
        if (!PrintJob(score_.GetScore(), job.part, options_)
                 .Run(job.settings, job.name, job.output))
            result = Result::Failed;
    return result;
}

// Players of a part with 0 copies need none. Jobs of one name get numbers, so that none replaces
// the file of another.
std::vector<PartPrinter::Job> PartPrinter::MakeJobs(const std::vector<int32_t>& parts,
                                                    const PrintSettings& settings) const {
    const ScoreOptions& options = score_.GetScore().GetScoreOptions();
    std::map<String, int> counts;
    std::vector<Job> jobs;
    for (const int32_t part : parts) {
        PrintSettings own = settings;
        if (parts.size() > 1) {
            own.copies = static_cast<int16_t>(options.GetPartCopies(PartSelection(part)));
            own.collate = own.copies > 1; // every player gets a whole one
        }
        if (own.copies <= 0) continue;
        String name = score_.GetTitle();
        const String partName =
            part == kFullScore ? String() : score_.GetMusic().GetParts().GetName(part);
        if (partName.IsNotEmpty()) name += u' ' + partName;
        // Counted by the name without its number: three jobs called Duo become Duo, Duo 2 and Duo
        // 3.
        const int count = ++counts[name];
        if (count > 1) name += u' ' + String(count);
        jobs.push_back({part, own, name, String()});
    }
    return jobs;
}

// Asks where the first goes; the others go beside it. False when the user cancelled.
bool PartPrinter::ChooseFiles(std::vector<Job>& jobs) {
    const auto fileOf = [](const DiskFolder& folder, const Job& job) {
        DiskFile file(folder, job.name, u"pdf");
        file.MakeLegalName();
        return file;
    };
    FileDialogType pdf;
    pdf.name = ResId(Texts::PDFFiles).GetString();
    pdf.extensions.Add(u"pdf");
    const DiskFile file = score_.GetFile();
    // A score without a file has no folder of its own, so the chooser's is offered.
    const DiskFolder folder = file.IsSet() ? file.GetParent() : chooser_.GetFolder();
    const bool isAlone = jobs.size() == 1;
    // Needs at least one job for jobs.front(), which Print has made sure of.
    const FileChooser::Target first = chooser_.AskForTarget(
        ResId(Texts::PrintToFile).GetString(), fileOf(folder, jobs.front()), {pdf}, isAlone);
    if (!first.file.IsSet()) return false;
    std::vector<DiskFile> files = {first.file};
    // The user may have gone to another folder, so the others follow the parent of the first file.
    // They keep the names of their jobs, even if the first was renamed.
    for (size_t i = 1; i < jobs.size(); ++i)
        files.push_back(fileOf(first.file.GetParent(), jobs[i]));
    for (size_t i = 0; i < jobs.size(); ++i)
        jobs[i].output = files[i].GetPathString();
    // With several files, MayReplace gets the whole list, the first included, and a no from it
    // counts as cancelling.
    return isAlone || chooser_.MayReplace(files);
}
