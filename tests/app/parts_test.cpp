// Parts of a score, in the running editor.
#include "support/driven_controls.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <set>

namespace {

const std::string kTable = "100"; // of the parts
// Controls of the dialog that extracts parts.
const std::string kPattern = "101", kFolder = "104";

class PartsWindow : public testing::Test {
protected:
    PartsWindow()
        : editor(ProgramFile("vellomar"),
                 std::vector<std::string>{"data/Example Scores/String Quartet.vlm"}) {
        editor.Send("idle 3300\nchoose 4368\nidle\n");
    }
    // Removing a folder that was never made is no error, as after the test that only looks at the
    // window's place.
    ~PartsWindow() override { std::filesystem::remove_all(folder); }

    // The set sorts the names, as a directory gives them in no fixed order.
    std::set<std::string> GetFiles() const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            names.insert(entry.path().filename());
        return names;
    }

    // The process number keeps test runs apart that go on at the same time. The folder is not
    // created here: the editor makes it when it extracts, and the tests that need it earlier
    // create it themselves.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("parts" + std::to_string(getpid()));
    DrivenProgram editor;
    // Refers to editor and so has to be declared after it.
    DrivenControls controls{editor};
};

// The score program writes the file out as text, and grep counts the lines that name a stave. The
// result is -1 if no number could be read, which cannot be taken for a count.
int CountStaves(const std::filesystem::path& file) {
    const std::string command =
        ProgramFile("score") + " dump '" + file.string() + "' | grep -c 'Type \"Stave\"'";
    FILE* const dump = popen(command.c_str(), "r");
    int count = -1;
    if (std::fscanf(dump, "%d", &count) != 1) count = -1;
    pclose(dump);
    return count;
}

TEST_F(PartsWindow, ExtractsEachPartToItsOwnFile) {
    controls.Click("Extract Parts");
    editor.Send("key return\nidle\n"); // it is a score of its own then
    // %n is the part's number, %p its name and %o how many there are, so the third of four becomes
    // "03 Viola of 04".
    controls.TypeInto(kPattern, "%n %p of %o");
    controls.TypeInto(kFolder, folder);
    controls.Click("&Open the extracted parts");
    editor.Send("key return\nidle\nkey return\nidle 500\n"); // the folder is made
    EXPECT_EQ(GetFiles(),
              (std::set<std::string>{"01 Violin I of 04.vlm", "02 Violin II of 04.vlm",
                                     "03 Viola of 04.vlm", "04 Violoncello of 04.vlm"}));
    for (const std::string& file : GetFiles())
        EXPECT_EQ(CountStaves(folder / file), 1);
    // A star in a title marks a score with changes.
    EXPECT_EQ(editor.Send("windows\n").find('*'), std::string::npos) << "the score is as it was";
}

TEST_F(PartsWindow, KeepsItsPlaceAndSizeUntilTheNextStart) {
    // Cuts out the window's line from its class name up to its title, with the place in between.
    // The text is empty if the window is not shown.
    const auto getPlace = [](DrivenProgram& program) {
        const std::string windows = program.Send("windows\n");
        const size_t end = windows.find("\tshown\tParts\n");
        const size_t start = windows.rfind("GuiPopupWindow", end);
        return end == std::string::npos ? "" : windows.substr(start, end - start);
    };
    const std::string before = getPlace(editor);
    EXPECT_NE(before, "");
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    DrivenProgram next(ProgramFile("vellomar"),
                       std::vector<std::string>{"data/Example Scores/String Quartet.vlm"});
    // No command opens the parts window here; it has to come back by itself.
    next.Send("idle 3300\n");
    EXPECT_EQ(getPlace(next), before);
}

// Also when the score goes before the name has been entered.
TEST_F(PartsWindow, WhatIsTypedIsForTheScoreInFront) {
    std::filesystem::create_directory(folder);
    const std::filesystem::path other = folder / "Other.vlm";
    std::filesystem::copy_file("data/Example Scores/String Quartet.vlm", other);
    const std::string cell = "click " + controls.PlaceOf(kTable, 40, 27) + "\nidle 700\n";
    const std::string typeName = cell + cell + "key ctrl+a\ntext Leader\n";
    // No Enter follows the name, so it is still being typed when the other score comes to the
    // front. It must go to Other, which gets the star, and not to String Quartet.
    editor.Send("file " + other.string() + "\nkey ctrl+o\nidle\n" + typeName +
                "key ctrl+f6\nidle\n");
    EXPECT_NE(editor.Send("windows\n").find("[String Quartet]"), std::string::npos);
    EXPECT_NE(editor.Send("key ctrl+f6\nidle\nwindows\n").find("[Other*]"), std::string::npos);
    // The undo takes back the first name, so it is the second one, still being typed, that has to
    // be entered before the close for the question to come.
    editor.Send("key ctrl+z\nidle\n" + typeName + "key ctrl+f4\nidle\n");
    EXPECT_NE(editor.Send("windows\n").find("Save the changes to Other?"), std::string::npos);
    editor.Send("key escape\nidle\n");
}

TEST_F(PartsWindow, OneThatIsPrintedAloneHasItsOwnNumberOfCopies) {
    std::filesystem::create_directory(folder);
    const std::filesystem::path print = folder / "Violin I.pdf";
    const auto typeCopies = [&](const std::string& number) {
        const std::string cell = controls.PlaceOf(kTable, 140, 27);
        editor.Send("click " + cell + "\nidle 700\nclick " + cell +
                    "\nidle 700\nkey ctrl+a\ntext " + number + "\nkey return\nidle\n");
    };
    typeCopies("3");
    editor.Send("file " + print.string() + "\n");
    controls.Click("Print Parts");
    editor.Send("key return\nidle 500\n");
    FILE* const info =
        popen(("pdfinfo '" + print.string() + "' | sed -n 's/^Pages: *//p'").c_str(), "r");
    int pages = 0;
    EXPECT_EQ(std::fscanf(info, "%d", &pages), 1);
    pclose(info);
    // The part fills one page, so three copies give three pages.
    EXPECT_EQ(pages, 3);

    typeCopies("0");
    controls.Click("Print Parts");
    EXPECT_NE(editor.Send("windows\n").find("There is nothing to print"), std::string::npos);
    editor.Send("key return\nidle\n");
}

} // namespace
