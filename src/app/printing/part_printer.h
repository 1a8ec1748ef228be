#pragma once

#include "core/text.h"

#include <cstdint>
#include <vector>

class FileChooser;
class OpenScore;

// Prints parts of a score, or the full score: a job each, named after the score and the part.
class PartPrinter {
public:
    PartPrinter(const OpenScore& score, FileChooser& chooser) : score_(score), chooser_(chooser) {}

    enum class Result { Printed, Cancelled, NothingToPrint, Failed };
    Result Print(const std::vector<int32_t>& parts);

private:
    struct Job {
        int32_t part;
        String name;
        String output; // a file; empty: the printer knows
    };
    std::vector<Job> MakeJobs(const std::vector<int32_t>& parts) const;
    bool ChooseFiles(std::vector<Job>& jobs);
    bool Print(const Job& job) const;

    const OpenScore& score_;
    FileChooser& chooser_;
};
