#include "gui/sample_program.h"
#include "support/driven_program.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

namespace {

// What the answer to the command "windows" says about a window, by the start of its text; empty
// when there is none.
std::string LineOf(const std::string& windows, const std::string& text) {
    std::istringstream lines(windows);
    for (std::string line; std::getline(lines, line);)
        if (line.substr(line.rfind('\t') + 1).starts_with(text)) return line;
    return {};
}

std::string TitleOf(const std::string& windows, const std::string& text) {
    const std::string line = LineOf(windows, text);
    return line.substr(line.rfind('\t') + 1);
}

} // namespace

// The program that the tests below start and drive.
TEST(SampleProgram, DISABLED_Runs) {
    char program[] = "sample", score[] = "Second copy.vlm";
    char* arguments[] = {program, score};
    EXPECT_EQ(RunSampleProgram(2, arguments), 0);
}

TEST(SampleProgram, HearsMouseAndKeysAsTheirUserMeansThem) {
    DrivenProgram program("SampleProgram.DISABLED_Runs");
    const struct {
        const char* input;
        const char* heard;
    } cases[] = {
        // A captured mouse is heard outside the window too, whose client area begins at x = 30.
        {"move 300 300\npress left\nmove 10 300\nrelease left", "down 1 drag -20 up 1"},
        {"click 300 400 left double", "down 1 up 1 double 1 up 1"},
        {"click 300 500 right", "down 4 up 4"},
        {"wheel -1", "wheel -100"},
        {"key ctrl+shift+f5", "Ctrl+Shift+F5"},
    };
    std::string commands;
    for (const auto& each : cases)
        commands += "key escape\n" + std::string(each.input) + "\nidle\nwindows\n";
    std::istringstream answers(program.Send(commands));
    for (const auto& each : cases) {
        std::string line;
        while (std::getline(answers, line) && line.find("\tSonata 2") == std::string::npos)
            ;
        EXPECT_EQ(TitleOf(line, "Sonata 2"), "Sonata 2 " + std::string(each.heard));
    }
}

TEST(SampleProgram, GoesOnAfterAHandlerThrew) {
    DrivenProgram program("SampleProgram.DISABLED_Runs");
    std::string windows = program.Send("idle\nclick 62 34\nidle\nwindows\n");
    EXPECT_NE(LineOf(windows, "The score is out of tune."), "");
    windows = program.Send("key escape\nkey ctrl+n\nidle\nwindows\n");
    EXPECT_EQ(LineOf(windows, "The score is out of tune."), "");
    EXPECT_NE(LineOf(windows, "Sonata 3"), "");

    // Ctrl+F4 closes a document, and its object goes with it.
    windows = program.Send("key ctrl+f4\nidle\nwindows\n");
    EXPECT_EQ(LineOf(windows, "Sonata 3"), "");
    program.Send("quit\n");
    EXPECT_EQ(program.WaitForEnd(), 0);
}

TEST(SampleProgram, ASecondCopyGivesItsCommandLineToTheFirst) {
    DrivenProgram first("SampleProgram.DISABLED_Runs");
    first.Send("idle\n");
    DrivenProgram second("SampleProgram.DISABLED_Runs");
    EXPECT_EQ(second.WaitForEnd(), 0);
    const std::string windows = first.Send("idle\nwindows\n");
    EXPECT_EQ(TitleOf(windows, "sample"), "sample \"Second copy.vlm\"");
}

TEST(SampleProgram, ShowsItsMenuAtTheEdgeOfTheFullScreen) {
    DrivenProgram program("SampleProgram.DISABLED_Runs");
    // The toolbar stands below the menu bar, and at the very top without it.
    const auto toolbar = [](const std::string& windows) {
        const size_t at = windows.find("GuiCustomControl\t2\t0\t");
        return windows.substr(at + 21, windows.find('\t', at + 21) - at - 21);
    };
    EXPECT_EQ(toolbar(program.Send("idle\nwindows\n")), "20");
    EXPECT_EQ(toolbar(program.Send("key ctrl+u\nidle\nwindows\n")), "0");
    // File, New in the menu that comes at the upper edge
    const std::string windows =
        program.Send("move 300 300\nmove 300 0\nidle\nclick 15 10\nidle\nkey n\nidle\nwindows\n");
    EXPECT_NE(LineOf(windows, "Sonata 3"), "");
    EXPECT_EQ(toolbar(program.Send("key ctrl+u\nidle\nwindows\n")), "20");
}
