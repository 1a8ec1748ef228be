// The menu bar and the toolbar of the running editor follow the score in front.
#include "app/mainwindow/makers_pages.h"
#include "commands/command.h"
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

namespace {

bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

TEST(MainMenu, GoesFromTheScoreToItsPartsAndBack) {
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / "Strings & Co.vlm"; // "&" is no key there
    std::filesystem::copy_file(ProgramFile("Manuscript paper/String quartet.vlm"), file,
                               std::filesystem::copy_options::overwrite_existing);
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{file});
    // A line of the menu's answer is a path, then on or off, and for some items checked or
    // unchecked, set apart by tabs. The checks below look for pieces of such lines.
    const std::string start = editor.Send("idle 3300\nmenu\n");
    EXPECT_TRUE(Contains(start, "/1 Strings & Co.vlm\ton"));
    EXPECT_TRUE(Contains(start, "Window/Show Part\ton"));
    EXPECT_TRUE(Contains(start, "Edit/Undo\toff"));
    EXPECT_TRUE(Contains(start, "Create/Text/Other Stave Text/Lyrics line 5\ton"));
    EXPECT_TRUE(Contains(start, "Play/Video/Half Size\toff"));
    EXPECT_TRUE(Contains(start, "Notes/Transposing Score\ton\tchecked"));

    const std::string typing = editor.Send("key n\nidle\nmenu\n");
    EXPECT_TRUE(Contains(typing, "Notes/Input Notes\ton\tchecked"));

    // 4831 goes from the score to its first part and from there to the next one; 4832 goes back to
    // the score.
    const std::string part = editor.Send("choose 4831\nidle\nmenu\nwindows\n");
    // Else the next letters would go on in the music that is out of sight.
    EXPECT_TRUE(Contains(part, "Notes/Input Notes\ton\tunchecked"));
    EXPECT_TRUE(Contains(part, "Show Full Score (now Violin I)"));
    EXPECT_TRUE(Contains(part, "[Strings & Co - Violin I]"));
    const std::string next = editor.Send("choose 4831\nidle\nwindows\n");
    EXPECT_TRUE(Contains(next, "[Strings & Co - Violin II]"));
    EXPECT_TRUE(Contains(next, "shown\tViolin II\n")); // in the toolbar's list of parts
    const std::string score = editor.Send("choose 4832\nidle\nwindows\n");
    EXPECT_TRUE(Contains(score, "[Strings & Co]"));

    // The click goes to the toolbar's box for the zoom, and Enter takes over the 50.
    const std::string zoomed =
        editor.Send("click 292 36\nidle\ntext 50\nkey enter\nidle\nwindows\n");
    EXPECT_TRUE(Contains(zoomed, "shown\t50%\n"));
    // A click on the music ends the typing, too, and brings the keys there.
    const std::string clicked =
        editor.Send("click 292 36\nidle\ntext 70\nclick 700 600\nidle\nwindows\n");
    EXPECT_TRUE(Contains(clicked, "shown\t70%\n"));
    // If the keys still went to the zoom box, Ctrl+A would select the text there, and the score
    // would have no selecting to undo.
    EXPECT_TRUE(Contains(editor.Send("key ctrl+a\nidle\nmenu\n"), "Edit/Undo Select"));

    const std::string closed = editor.Send("choose 1106\nidle\nmenu\n");
    EXPECT_TRUE(Contains(closed, "Help/About Vellomar..."));
    // The item may be there or not, depending on whether it has a page. The comparison fails both
    // when it shows without one and when it is absent in spite of one.
    const bool hasPage = !MakersPages::IsMissing(Command::CheckForUpdates);
    EXPECT_EQ(Contains(closed, "Help/Check for Updates"), hasPage);
    EXPECT_TRUE(Contains(closed, "Notes/Note C\toff"));
    EXPECT_TRUE(Contains(closed, "Edit/Voice/Voice 1\toff"));
    editor.Send("quit\n");
    // The file is removed only after the editor has ended, which must be with status 0.
    EXPECT_EQ(editor.WaitForEnd(), 0);
    std::filesystem::remove(file);
}

// One that its dialog lacks ends the editor.
TEST(MainMenu, DialogsHaveTheirControls) {
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{ProgramFile(
                                                      "Manuscript paper/String quartet.vlm")});
    constexpr int mostPages = 16;
    std::string turnPages;
    // This makes 16 times Ctrl+Tab and then 16 times Down, for pages that are turned by tabs or by
    // a list. The same keys go to each dialog, whether it has pages or not.
    for (const char* key : {"ctrl+tab", "down"})
        for (int i = 0; i < mostPages; ++i)
            turnPages += std::string("key ") + key + "\nidle\n";
    const std::string escape = "key escape\nidle\nkey escape\nidle\n";
    const std::string close = escape + "key alt+n\nidle\n" + escape; // some ask: yes or no
    std::istringstream menu(editor.Send("idle 3300\nkey ctrl+a\nidle\nmenu\n"));
    // The items are read once, before a dialog opens. After a failure the editor may be gone, so
    // the loop ends there, and the trace names the item that did it.
    for (std::string item; std::getline(menu, item) && !HasFailure();) {
        if (!Contains(item, "...\ton")) continue;
        SCOPED_TRACE(item);
        // What an earlier dialog did may have changed the selection, so everything is selected
        // anew. The text before the first tab is the item's path, which can be chosen like a
        // number.
        editor.Send("nofile\nkey ctrl+a\nidle\nchoose " + item.substr(0, item.find('\t')) +
                    "\nidle\n" + turnPages + close);
    }
}

TEST(MainMenu, ClosingTheFullScoreAsksWhileItsPartsAreOpen) {
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{ProgramFile(
                                                      "Manuscript paper/String quartet.vlm")});
    const std::string question = "The windows with its parts close too.";
    editor.Send("idle 3300\nchoose 4831\nidle\nchoose 4832\nidle\n"); // a part, and back
    const std::string asked = editor.Send("choose 1105\nidle\nwindows\n");
    EXPECT_TRUE(Contains(asked, question));
    // Escape must leave the score open and in front.
    EXPECT_TRUE(Contains(editor.Send("key escape\nidle\nwindows\n"), "[String quartet]"));
    editor.Send("choose 1105\nidle\nkey alt+y\nidle\n");
    // The titles of the parts' windows begin with the name of the score too, so this holds only
    // when they have closed as well.
    EXPECT_FALSE(Contains(editor.Send("windows\n"), "String quartet"));
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

TEST(MainMenu, HidesNoStavesThatAreOutOfSight) {
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{ProgramFile(
                                                      "Manuscript paper/String quartet.vlm")});
    // 4345 switches the focus on and, chosen again, off. Hiding empty staves must be disabled in
    // between and come back with the second choice.
    const std::string focused =
        editor.Send("idle 3300\nkey ctrl+a\nidle\nchoose 4345\nidle\nmenu\n");
    EXPECT_TRUE(Contains(focused, "Layout/Focus on Staves\ton\tchecked"));
    EXPECT_TRUE(Contains(focused, "Layout/Hide Empty Staves\toff"));
    const std::string all = editor.Send("choose 4345\nidle\nmenu\n");
    EXPECT_TRUE(Contains(all, "Layout/Hide Empty Staves\ton"));
    // Alt+N declines to save when quitting asks.
    editor.Send("quit\nidle\nkey alt+n\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

} // namespace
