// The windows around the score, in the running editor.
#include "support/driven_program.h"

#include <gtest/gtest.h>

namespace {

const std::vector<std::string> kScore{PROGRAM_FOLDER "/Manuscript paper/Piano.vlm"};

bool IsKeypadShown(DrivenProgram& editor) {
    const std::string windows = editor.Send("idle\nwindows\n");
    const size_t popup = windows.find("\tGuiPopupWindow\t");
    EXPECT_NE(popup, std::string::npos);
    return windows.substr(popup, windows.find('\n', popup) - popup).find("\tshown\tKeypad") !=
           std::string::npos;
}

TEST(ToolWindows, TheKeypadComesWithAScoreUntilTheUserClosesIt) {
    {
        DrivenProgram editor(PROGRAM_FOLDER "/vellomar", kScore);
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
    DrivenProgram editor(PROGRAM_FOLDER "/vellomar", kScore);
    editor.Send("idle 3300\n");
    EXPECT_FALSE(IsKeypadShown(editor));
    editor.Send("choose 1123\n");
    EXPECT_TRUE(IsKeypadShown(editor));
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

} // namespace
