// The editor itself, as users start it, without a display.
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

const std::string kEditor = ProgramFile("vellomar");

// The folder is not emptied, so files of an earlier run may lie in it and are written over.
std::filesystem::path TestFolder() {
    const char* const home = std::getenv("VELLOMAR_HOME");
    const std::filesystem::path folder = std::filesystem::path(home ? home : "/tmp") / "scores";
    std::filesystem::create_directories(folder);
    return folder;
}

bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// Finds the handle of the window that holds the scores and has the editor draw it into a file,
// whose bytes can be compared.
std::string PictureOfScore(DrivenProgram& editor) {
    const std::string windows = editor.Send("windows\n");
    const size_t end = windows.find("\tMDICLIENT");
    // Goes back from the class name to the beginning of its line. In the first line rfind finds
    // nothing, and npos + 1 wraps to 0, which is right as well. The handle then reaches to the
    // first tab.
    const size_t start = windows.rfind('\n', end) + 1;
    const std::string handle = windows.substr(start, windows.find('\t', start) - start);
    const std::string picture = TestFolder() / "Song.png";
    editor.Send("png " + picture + " " + handle + "\n");
    return ReadFile(picture);
}

// The first editor writes notes, takes them back and saves them, the second opens the same file.
// Bytes are compared for the score and for its picture, so both must come out the same each time.
TEST(FirstLight, NotesAreWrittenUndoneSavedOpenedAndPrinted) {
    const std::filesystem::path folder = TestFolder();
    const std::string score = folder / "Song.vlm";
    const std::string print = folder / "Song.pdf";
    std::string before;
    {
        DrivenProgram editor(kEditor, std::vector<std::string>());
        // The window comes when others had time to hand over their files.
        std::string menu =
            editor.Send("idle 3300\nkey ctrl+n\nidle\nkey alt+f\nidle\nkey n\nkey 5\nkey c\nkey "
                        "d\nkey e\nkey f\nidle\nmenu\n");
        // The four notes are undone as one step, and nothing can be redone before the undo button
        // is clicked.
        EXPECT_TRUE(Contains(menu, "Undo Enter Notes"));
        EXPECT_TRUE(Contains(menu, "Edit/Redo\toff"));
        menu = editor.Send("click 176 36\nidle\nmenu\n"); // the toolbar's undo button
        EXPECT_TRUE(Contains(menu, "Redo Enter Notes"));
        editor.Send("click 208 36\nidle\n");
        editor.Send("choose 1248\nidle\nfile " + score + "\nkey ctrl+s\nidle\n"); // zoomed in
        const std::string saved = ReadFile(score);
        ASSERT_GT(saved.size(), 1000u);

        // Two steps back must change the file, and two steps forward must restore it to the byte.
        // Each state is saved, as only the disk is compared.
        editor.Send("key ctrl+z\nkey ctrl+z\nidle\nkey ctrl+s\nidle\n");
        EXPECT_NE(ReadFile(score), saved);
        editor.Send("key ctrl+y\nkey ctrl+y\nidle\nkey ctrl+s\nidle\n");
        EXPECT_EQ(ReadFile(score), saved);
        // Note input and selection are left first, for a score that was just opened shows neither.
        editor.Send("key escape\nkey escape\nkey escape\nidle\n");
        before = PictureOfScore(editor);
        editor.Send("quit\n");
        EXPECT_EQ(editor.WaitForEnd(), 0);
    }

    DrivenProgram editor(kEditor, std::vector<std::string>());
    const std::string opened = editor.Send("idle 3300\nchoose 20087\nidle\nwindows\n");
    EXPECT_TRUE(Contains(opened, "Vellomar - [Song]")); // the latest of the recent files
    // Compared inside EXPECT_TRUE, so that a failure does not print the bytes of two pictures.
    EXPECT_TRUE(PictureOfScore(editor) == before); // the same notes, at the same place and size
    editor.Send("file " + print + "\nkey ctrl+p\nidle\nkey return\nidle\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    EXPECT_EQ(ReadFile(print).substr(0, 5), "%PDF-");
}

TEST(FirstLight, SaysThatThereIsNoDesktop) {
    // Every variable that could lead to a display is taken out. The time limit ends a program that
    // hangs, with a code other than 1, and the error output is joined to the one that is read.
    const std::string command = "env -u DISPLAY -u WAYLAND_DISPLAY -u XDG_RUNTIME_DIR "
                                "-u VELLOMAR_DISPLAY timeout 180 '" +
                                kEditor + "' 2>&1";
    FILE* const pipe = popen(command.c_str(), "r");
    // One byte fewer is read than there is room for. The text is compared with its length, so
    // additional output makes the test fail too.
    char said[400] = {};
    const size_t length = fread(said, 1, sizeof said - 1, pipe);
    EXPECT_EQ(WEXITSTATUS(pclose(pipe)), 1);
    EXPECT_EQ(std::string(said, length), "There is no desktop to show a window on.\n");
}

} // namespace
