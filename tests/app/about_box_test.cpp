/*
 * Opens the about box twice in the running editor, closes it by Escape and then by a click, and
 * looks for its title in the list of windows each time.
 */
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

TEST(AboutBox, ClosesByKeyAndByClick) {
    const auto isShown = [](DrivenProgram& editor) {
        return editor.Send("windows\n").find("About Vellomar") != std::string::npos;
    };
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 3300\nchoose 1120\nidle\n");
    EXPECT_TRUE(isShown(editor));
    editor.Send("key escape\nidle\n");
    EXPECT_FALSE(isShown(editor));
    editor.Send("choose 1120\nidle\nclick 512 350\nidle\n");
    EXPECT_FALSE(isShown(editor));
}
