// The windows around the score, in the running editor.
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

const std::vector<std::string> kScore{ProgramFile("Manuscript paper/Piano.vlm")};

// "0x10006  0x10004  GuiPopupWindow  0  1482  782  118  218  shown  Keypad"
bool IsShown(DrivenProgram& editor, const std::string& title) {
    std::istringstream windows(editor.Send("idle\nwindows\n"));
    for (std::string line; std::getline(windows, line);)
        if (line.find("\tGuiPopupWindow\t") != std::string::npos && line.ends_with('\t' + title))
            return line.find("\tshown\t") != std::string::npos;
    ADD_FAILURE() << "no window " << title;
    return false;
}
bool IsKeypadShown(DrivenProgram& editor) {
    return IsShown(editor, "Keypad");
}

TEST(ToolWindows, TheKeypadComesWithAScoreUntilTheUserClosesIt) {
    {
        DrivenProgram editor(ProgramFile("vellomar"), kScore);
        editor.Send("idle 3300\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        editor.Send("choose 4827\n"); // all tool windows hidden
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("choose 4827\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        editor.Send("choose 1106\n"); // no score
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("key ctrl+n\nidle\nkey return\nidle\n");
        EXPECT_TRUE(IsKeypadShown(editor));
        editor.Send("choose 1123\n");
        EXPECT_FALSE(IsKeypadShown(editor));
        editor.Send("quit\n");
        EXPECT_EQ(editor.WaitForEnd(), 0);
    }
    DrivenProgram editor(ProgramFile("vellomar"), kScore);
    editor.Send("idle 3300\n");
    EXPECT_FALSE(IsKeypadShown(editor));
    editor.Send("choose 1123\n");
    EXPECT_TRUE(IsKeypadShown(editor));
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

} // namespace
