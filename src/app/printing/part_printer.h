#pragma once

#include "core/text/text.h"
#include "document/print_settings.h"

#include <cstdint>
#include <vector>

class FileChooser;
class OpenScore;
struct ViewOptions;

// Prints parts of a score, or the full score: a job each, named after the score and the part.
class PartPrinter {
public:
    PartPrinter(const OpenScore& score, FileChooser& chooser, const ViewOptions& options)
        : score_(score), chooser_(chooser), options_(options) {}

    enum class Result { Printed, Cancelled, NoCopies, NoPages, Failed };
    // One part as the settings say; several in their own numbers of copies. Those of which the
    // settings choose no page are left out.
    Result Print(const std::vector<int32_t>& parts, const PrintSettings& settings);

private:
    struct Job {
        int32_t part;
        PrintSettings settings;
        String name;
        String output; // a file; empty: the printer knows
    };
    std::vector<Job> MakeJobs(const std::vector<int32_t>& parts,
                              const PrintSettings& settings) const;
    bool ChooseFiles(std::vector<Job>& jobs);

    const OpenScore& score_;
    FileChooser& chooser_;
    const ViewOptions& options_;
};
