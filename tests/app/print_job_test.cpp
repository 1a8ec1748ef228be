/*
 * Prints a score to a PDF from within the test and looks at the result with pdftotext and
 * pdftoppm, which must be installed. Words are found by their place on the page, and marks and
 * paper sizes are measured in a grey picture. Each print goes to the same path and replaces the
 * one before, so a test has to read what it needs before it prints again.
 */
#include "app/printing/print_job.h"
#include "core/files/disk_file.h"
#include "core/system/user_name.h"
#include "core/text/text_buffer.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "document/score_file.h"
#include "platform/display/control_commands.h"
#include "score/text/print_footer_settings.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

// With their places.
std::string ReadWords(const std::string& print) {
    // The quotes keep a path with blanks together. When the program can't be run, nothing comes
    // from the pipe and the text stays empty.
    FILE* const pipe = popen(("pdftotext -bbox '" + print + "' -").c_str(), "r");
    std::string text;
    for (char part[4096]; const size_t size = fread(part, 1, sizeof part, pipe);)
        text.append(part, size);
    pclose(pipe);
    return text;
}

// Where a word stands on its page, in points from the top; -1 when it is not there.
double FindWord(const std::string& print, const std::string& word) {
    const std::string text = ReadWords(print);
    const std::string attribute = "yMin=\"";
    // Words come as <word ... yMin="72.5" ...>Fl.</word>. The brackets make only whole words
    // match, and searching backwards from there finds the attribute of the same word. atof stops
    // at the closing quote and gives 72.5.
    const size_t found = text.find(">" + word + "<");
    const size_t top = found == text.npos ? text.npos : text.rfind(attribute, found);
    return top == text.npos ? -1 : std::atof(text.c_str() + top + attribute.size());
}

class PrintJobTest : public testing::Test {
protected:
    // The score is made from the file, so file_ must stay declared before score_.
    PrintJobTest()
        : file_(DiskFile(String::FromUtf8(ProgramFile("Manuscript paper/Orchestra.vlm").c_str()))),
          score_(file_) {}
    ~PrintJobTest() override { std::filesystem::remove(path_); }

    // Takes the settings by value, so the range set here doesn't reach the caller, who can print
    // again with the same ones.
    const std::string& Print(const WChar* range, PrintSettings settings = PrintSettings()) {
        // Names the file before the job runs, so that the print goes there.
        platform::RunCommand("file " + path_);
        if (!settings.SetRange(range)) ADD_FAILURE();
        settings.SetAllPages(false);
        EXPECT_TRUE(PrintJob(score_, kFullScore).Run(settings, u"Orchestra"));
        return path_;
    }

private:
    // The process number keeps tests that run at the same time from writing to the same file.
    const std::string path_ =
        std::filesystem::temp_directory_path() / ("print" + std::to_string(getpid()) + ".pdf");
    ScoreInFile file_;
    Score score_;
};

TEST_F(PrintJobTest, LaterSheetsAreDrawnLikeTheFirst) {
    const double alone = FindWord(Print(u"2"), "Fl.");
    // A word that is not there gives -1, and two of those would pass as equal below.
    EXPECT_GT(alone, 0);
    EXPECT_NEAR(FindWord(Print(u"1-2"), "Fl."), alone, 0.1);
}

// A grey picture of the first page, a pixel a point.
struct Picture {
    explicit Picture(const std::string& print) {
        FILE* const pipe = popen(("pdftoppm -r 72 -gray -singlefile '" + print + "'").c_str(), "r");
        // The %*c takes the single blank between header and pixels. It isn't counted by fscanf,
        // hence 2 and not 3.
        if (fscanf(pipe, "P5 %d %d 255%*c", &width, &height) == 2) {
            pixels.resize(static_cast<size_t>(width * height));
            // Shrinks to the bytes that really came, so a picture that was cut off shows in its
            // size.
            pixels.resize(fread(pixels.data(), 1, pixels.size(), pipe));
        }
        pclose(pipe);
    }
    int width = 0, height = 0;
    std::vector<unsigned char> pixels;
};

TEST_F(PrintJobTest, PaperHasRoomForCropMarks) {
    const Picture plain(Print(u"2"));
    PrintSettings settings;
    settings.cropMarks = true;
    const Picture marked(Print(u"2", settings));
    ASSERT_EQ(marked.pixels.size(), static_cast<size_t>(marked.width * marked.height));
    // The added paper is shared by both sides: a page 595 wide on paper 635 wide has 20 on each.
    const int around = (marked.width - plain.width) / 2;
    EXPECT_GT(around, 8);
    EXPECT_NEAR((marked.height - plain.height) / 2, around, 1);
    // Beside the page there is a mark at its upper and its lower edge.
    std::vector<int> rows;
    // Goes down the column in the middle of the left margin, where only crop marks can be, and
    // collects the rows that aren't white.
    for (int y = 0; y < marked.height; ++y)
        if (marked.pixels[static_cast<size_t>(y * marked.width + around / 2)] < 250)
            rows.push_back(y);
    ASSERT_GE(rows.size(), 2u);
    EXPECT_NEAR(rows.front(), around, 2);
    EXPECT_NEAR(rows.back(), marked.height - around, 2);
}

// Two pages side by side need twice the width: 595 by 842 becomes 1190 by 842. Fitted to the
// paper, the same two share one sheet turned on its side, 842 by 595.
TEST_F(PrintJobTest, ABookletMayShareThePaperOfOnePage) {
    const Picture page(Print(u"2"));
    PrintSettings settings;
    settings.format = PrintSettings::Format::Booklet;
    const Picture whole(Print(u"2", settings));
    EXPECT_NEAR(whole.width, 2 * page.width, 1);
    EXPECT_EQ(whole.height, page.height);
    settings.SetFitsToPaper(true);
    const Picture shared(Print(u"2", settings));
    EXPECT_EQ(shared.width, page.height);
    EXPECT_EQ(shared.height, page.width);
}

TEST_F(PrintJobTest, TheFootTellsWhoPrinted) {
    // A copy, as the function returns the settings of the whole process by reference. They are put
    // back at the end for the other tests.
    const PrintFooterSettings before = GetPrintFooterSettings();
    GetPrintFooterSettings() = {0, 0, 0, true};
    const std::string user = Utf8Buffer(TextRef(GetUserLoginName())).Chars();
    PrintSettings settings;
    // Shows that the name is nowhere else on the page, so that finding it later means the foot.
    EXPECT_EQ(FindWord(Print(u"2", settings), user), -1);
    settings.fileInformation = true;
    constexpr double lowerHalf = 400;
    EXPECT_GT(FindWord(Print(u"2", settings), user), lowerHalf);
    GetPrintFooterSettings() = before;
}

// A new score has no file to tell of.
TEST_F(PrintJobTest, TheFootShowsNoCodes) {
    const PrintFooterSettings before = GetPrintFooterSettings();
    GetPrintFooterSettings() = {2, 0, 1, true};
    PrintSettings settings;
    settings.fileInformation = true;
    // A code that was not replaced would be printed with its $ sign.
    EXPECT_EQ(ReadWords(Print(u"2", settings)).find('$'), std::string::npos);
    GetPrintFooterSettings() = before;
}

} // namespace
