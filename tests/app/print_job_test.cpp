#include "app/printing/print_job.h"
#include "core/disk_file.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "document/score_file.h"
#include "platform/display/control_commands.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

// Where a word stands on its page, in points from the top; -1 when it is not there.
double FindWord(const std::string& print, const std::string& word) {
    FILE* const pipe = popen(("pdftotext -bbox '" + print + "' -").c_str(), "r");
    std::string text;
    for (char part[4096]; const size_t size = fread(part, 1, sizeof part, pipe);)
        text.append(part, size);
    pclose(pipe);
    const std::string attribute = "yMin=\"";
    const size_t found = text.find(">" + word + "<");
    const size_t top = found == text.npos ? text.npos : text.rfind(attribute, found);
    return top == text.npos ? -1 : std::atof(text.c_str() + top + attribute.size());
}

TEST(PrintJob, LaterSheetsAreDrawnLikeTheFirst) {
    ScoreInFile file(DiskFile(String::FromUtf8(ProgramFile("Manuscript paper/Orchestra.vlm").c_str())));
    Score score(file);
    const auto print = [&](const WChar* range) {
        const std::string path =
            std::filesystem::temp_directory_path() / ("print" + std::to_string(getpid()) + ".pdf");
        platform::RunCommand("file " + path);
        PrintSettings settings;
        if (!settings.SetRange(range)) ADD_FAILURE();
        settings.SetAllPages(false);
        EXPECT_TRUE(PrintJob(score, kFullScore).Run(settings, u"Orchestra"));
        const double place = FindWord(path, "Fl.");
        std::filesystem::remove(path);
        return place;
    };
    const double alone = print(u"2");
    EXPECT_GT(alone, 0);
    EXPECT_NEAR(print(u"1-2"), alone, 0.1);
}

} // namespace
