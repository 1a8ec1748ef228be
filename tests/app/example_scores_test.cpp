// The scores that come with the editor, opened and printed by it.
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

std::filesystem::path TestFolder() {
    const char* const home = std::getenv("VELLOMAR_HOME");
    const std::filesystem::path folder = std::filesystem::path(home ? home : "/tmp") / "examples";
    std::filesystem::create_directories(folder);
    return folder;
}

// The bytes are appended by their number, so zeros in a picture survive. The exit code is not
// looked at: a command that prints nothing gives an empty string.
std::string OutputOf(const std::string& command) {
    FILE* const pipe = popen(command.c_str(), "r");
    std::string output;
    for (char part[4096]; size_t size = fread(part, 1, sizeof part, pipe);)
        output.append(part, size);
    pclose(pipe);
    return output;
}

// Each path is sent before the shortcut that needs it. The last Return confirms the printing.
std::string OpenAndPrint(const std::string& score, const std::string& print) {
    return "file " + score + "\nkey ctrl+o\nidle\nfile " + print +
           "\nkey ctrl+p\nidle\nkey return\nidle\n";
}

// How far below the top of the page the first ink of a column is: all in points.
int FindInk(const std::string& print, int left, int width) {
    // At 72 dots per inch a pixel is a point, so rows can be counted as points.
    const std::string column =
        OutputOf("pdftoppm -r 72 -gray -x " + std::to_string(left) + " -y 0 -H 800 -W " +
                 std::to_string(width) + " '" + print + "'");
    const size_t size = static_cast<size_t>(800) * width;
    // Without a whole picture there is nothing to search; -1 cannot be a row.
    if (column.size() < size) return -1;
    // A char may be signed, and white (255) would then be -1 and count as ink.
    const auto isInk = [](char grey) { return static_cast<unsigned char>(grey) < 200; };
    // The pixels are the last bytes of the output, so counting from the end skips the header,
    // however long it is.
    const auto pixels = column.end() - static_cast<std::ptrdiff_t>(size);
    // The pixels lie row by row: with a width of 6, the first dark one at index 1300 is in row
    // 216. A column without ink gives 800.
    return static_cast<int>(std::find_if(pixels, column.end(), isInk) - pixels) / width;
}

TEST(ExampleScores, TheyArePrintedOnOnePage) {
    struct Example {
        const char* name;
        const char* title;
    };
    const Example examples[] = {{"Chorale", "Old Hundredth"},
                                {"Piano Sonata", "Adagio sostenuto"},
                                {"Song", "The Star"},
                                {"Album Leaf", "Andante cantabile"},
                                {"Invention", "Sebastian Bach"},
                                {"Lead Sheet", "The Evening Road"},
                                {"String Quartet", "Quartet Page"}};
    const std::filesystem::path folder = TestFolder();
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 3300\n");
    // One editor opens and prints them all, one after another.
    for (const Example& each : examples) {
        const std::string print = folder / (std::string(each.name) + ".pdf");
        editor.Send(OpenAndPrint(ProgramFile("Example Scores/") + each.name + ".vlm", print));
        EXPECT_NE(OutputOf("pdftotext '" + print + "' -").find(each.title), std::string::npos);
        // The line break belongs to the search, or 10 pages would pass as 1.
        EXPECT_NE(OutputOf("pdfinfo '" + print + "'").find("Pages:           1\n"),
                  std::string::npos);
    }

    const std::string print = folder / "Piano.pdf";
    // Quitting goes along with the printing; once the editor has ended, the file is complete and
    // can be measured.
    editor.Send(OpenAndPrint(ProgramFile("Manuscript paper/Piano.vlm"), print) + "quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    constexpr int brace = 72;
    constexpr int stave = 500;
    // The top of the brace, in the 6 columns from 72 on, may be at most 3 points from the top of
    // the stave at 500.
    EXPECT_NEAR(FindInk(print, stave, 1), FindInk(print, brace, 6), 3) << "it is cut off";
}

} // namespace
