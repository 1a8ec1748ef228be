// The preferences of the running editor, and what is left of them after its end.
#include "support/driven_controls.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

namespace fs = std::filesystem;

// The value is the number of steps down from the first page of the list, which is why the last one
// skips to 9.
enum Page { kDisplay, kFiles, kTextFonts, kShortcuts, kMusicTerms = 9 };

// A home of its own, in which one editor runs after the other.
class PreferencesSheet : public testing::Test {
protected:
    // Each test begins with an empty home, so no preferences come over from another one. An editor
    // must be started after this, as it takes the home from the environment.
    PreferencesSheet() {
        const char* const home = std::getenv("VELLOMAR_HOME");
        before_ = home ? home : "/tmp/vellomar-test-home";
        const fs::path own = fs::path(before_) / "preferences";
        fs::remove_all(own);
        fs::create_directories(own);
        setenv("VELLOMAR_HOME", own.c_str(), 1);
    }
    // Other tests in this process get the earlier home back.
    ~PreferencesSheet() override { setenv("VELLOMAR_HOME", before_.c_str(), 1); }

    struct Editor : DrivenProgram {
        Editor()
            : DrivenProgram(ProgramFile("vellomar"), std::vector<std::string>{ProgramFile(
                                                         "Manuscript paper/String quartet.vlm")}) {
            Send("idle 3300\n");
        }
        // The click puts the focus into the list of pages, and the keys count from its top:
        // kShortcuts is 3 and gives "key home down down down".
        void OpenPreferences(Page page) {
            Send("choose 1137\nidle\n");
            controls.Click("10000");
            std::string keys = "key home";
            for (int i = 0; i < page; ++i)
                keys += " down";
            Send(keys + "\nidle\n");
        }
        // Waits until the program has ended, so that its files are written before a test reads
        // them or starts the next editor.
        void Quit() {
            Send("quit\n");
            EXPECT_EQ(WaitForEnd(), 0);
        }

        DrivenControls controls{*this};
    };

private:
    std::string before_;
};

bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// The first editor lives in a block of its own, so it is gone before the second one starts.
// Whatever the second one knows of the new key comes from the disk.
TEST_F(PreferencesSheet, KeysOfANewSetWorkAfterARestart) {
    {
        Editor editor;
        editor.OpenPreferences(kShortcuts);
        editor.controls.Click("2004");
        editor.Send("key home down down down\nidle\n"); // the Notes menu
        editor.controls.Click("2006");
        // The letter goes to an entry that begins with it; the dialog opened next must name
        // Transpose.
        editor.Send("key t\nidle\n");
        editor.controls.Click("&Add...");
        editor.Send("key return\nidle\ntext Mine\nkey return\nidle\n"); // a set that can be changed
        editor.controls.Click("&Add...");
        EXPECT_TRUE(Contains(editor.Send("windows\n"), "Transpose")) << editor.Send("windows\n");
        editor.Send("key ctrl+space\nidle\n");
        editor.controls.Click("OK");
        editor.controls.Click("OK"); // of the sheet
        editor.Quit();
    }
    Editor editor;
    // Selects everything first, so that the command has music to work on when the new key calls
    // it.
    editor.Send("key ctrl+a\nidle\nkey ctrl+space\nidle\n");
    EXPECT_TRUE(Contains(editor.Send("windows\n"), "\tTranspose\n"));
}

// Neither looking at other sets nor making one stores what is cancelled afterwards.
TEST_F(PreferencesSheet, CancelledKeysAreNeverStored) {
    Editor editor;
    // Goes to the last entry of the open list and one up, which is the entry for making a set; the
    // last one is for editing the sets.
    const std::string makeSet = "idle\nkey end\nkey up\nkey return\nidle\n";
    const fs::path sets = fs::path(std::getenv("VELLOMAR_HOME")) /
                          "data/Vellomar Software/Vellomar 4/Menus and Shortcuts";
    editor.OpenPreferences(kShortcuts);
    editor.controls.Click("2018");
    editor.Send(makeSet + "text Mine\nkey return\nidle\n");
    // The size stands for the contents: a set that gets another key has a longer file.
    const auto size = fs::file_size(sets / "Mine.vfs");
    editor.controls.Click("2004");
    editor.Send("key home down down down\nidle\n");
    editor.controls.Click("2006");
    editor.Send("key t\nidle\n");
    editor.controls.Click("&Add...");
    editor.Send("key ctrl+space\nidle\n");
    editor.controls.Click("OK");
    editor.controls.Click("2018");
    // The key was added while Mine was chosen. The new set copies it from the open sheet, while
    // the file of Mine must stay as it was.
    editor.Send(makeSet + "text Other\nkey return\nidle\n");
    EXPECT_GT(fs::file_size(sets / "Other.vfs"), size); // it has the new key
    EXPECT_EQ(fs::file_size(sets / "Mine.vfs"), size);
    editor.controls.Click("Cancel");
    EXPECT_EQ(fs::file_size(sets / "Mine.vfs"), size);
    editor.Quit();
}

TEST_F(PreferencesSheet, ThoseThatAFullDiskRefusesAreTold) {
    Editor editor;
    // The limit plays the part of the full disk: the preferences need more than 100 bytes, so
    // writing them fails.
    editor.LimitFileSize(100);
    // Quit of the editor above can't be used here, because the message holds up the end until it
    // is answered.
    editor.Send("quit\nidle\n");
    EXPECT_TRUE(Contains(editor.Send("windows\n"), "The preferences could not be saved"));
    editor.Send("key return\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

TEST_F(PreferencesSheet, NewTermsAreCalledWhatWasTyped) {
    Editor editor;
    editor.OpenPreferences(kMusicTerms);
    // The name is typed without a click into a field, so the button must leave the focus there
    // with the old name selected; otherwise "new term" would remain in the file.
    editor.controls.Click("N&ew");
    editor.Send("text Bowing\nidle\n");
    editor.controls.Click("New Wo&rd");
    editor.Send("text flautando\nidle\n");
    editor.controls.Click("New Wo&rd");
    editor.Send("text ordinario\nidle\n");
    // One that keeps the name it begins with is a menu like others.
    editor.controls.Click("N&ew");
    editor.controls.Click("New Wo&rd");
    editor.Send("text ricochet\nidle\n");
    editor.controls.Click("New Wo&rd");
    editor.Send("text jete\nidle\n");
    // The word typed last is replaced, so the file must have "saltando" and no "jete".
    editor.controls.TypeInto("5113", "saltando");
    editor.controls.Click("&Change");
    editor.controls.Click("OK");
    // Reads the file anew at each call. Taking out the zero bytes makes words stored in two-byte
    // characters searchable as plain text.
    const auto readTerms = [] {
        const fs::path file = fs::path(std::getenv("VELLOMAR_HOME")) /
                              "data/Vellomar Software/Vellomar 4/Word Menus/Word Menus.vwm";
        std::ifstream stream(file, std::ios::binary);
        std::string text(std::istreambuf_iterator<char>(stream), {});
        std::erase(text, '\0');
        return text;
    };
    const std::string text = readTerms();
    for (const char* const name : {"Bowing", "flautando", "ordinario", "ricochet", "saltando"})
        EXPECT_TRUE(Contains(text, name)) << name;
    for (const char* const name : {"new term", "jete"})
        EXPECT_FALSE(Contains(text, name)) << name;

    editor.OpenPreferences(kMusicTerms);
    editor.controls.Click("5108");
    editor.Send("key end\nidle\n"); // the second menu, which has no name of its own yet
    editor.controls.TypeInto("5104", "Afterwards");
    editor.controls.Click("OK");
    EXPECT_TRUE(Contains(readTerms(), "Afterwards"));
}

TEST_F(PreferencesSheet, ASetKeepsItsKeysUnderANewName) {
    Editor editor;
    const std::string makeSet = "idle\nkey end\nkey up\nkey return\nidle\n";
    editor.OpenPreferences(kShortcuts);
    editor.controls.Click("2018");
    editor.Send(makeSet + "text Alpha\nkey return\nidle\n"); // a copy of the usual one
    editor.controls.Click("2018");
    // The name is followed by alt+c, which turns off the copying of the keys, and this dialog is
    // still open: the next OK closes it.
    editor.Send(makeSet + "text Empty\nkey alt+c\nidle\n");
    editor.controls.Click("OK");
    const fs::path sets = fs::path(std::getenv("VELLOMAR_HOME")) /
                          "data/Vellomar Software/Vellomar 4/Menus and Shortcuts";
    // Two measures for the rest of the test: the size of a set with keys and that of one without.
    // Alpha, Empty, Gamma and Delta all have five letters, so a name makes no difference to the
    // size.
    const auto size = fs::file_size(sets / "Alpha.vfs");
    EXPECT_NE(size, fs::file_size(sets / "Empty.vfs"));

    editor.controls.Click("2018");
    editor.Send("idle\nkey end\nkey return\nidle\n"); // the sets are edited
    editor.controls.Click("1000");
    editor.Send("key home\nidle\n");
    editor.controls.Click("&New Name...");
    editor.Send("text Gamma\nkey return\nidle\n");
    // The old file goes as soon as the new name is given, before any OK of the sheet.
    EXPECT_FALSE(fs::exists(sets / "Alpha.vfs"));
    EXPECT_EQ(size, fs::file_size(sets / "Gamma.vfs")); // the names are as long

    editor.controls.Click("&New Name...");
    editor.Send("text Delta\nkey alt+c\nidle\n"); // without its keys
    // One for the dialog of the name, one for the list of sets and one for the sheet.
    for (int dialog = 0; dialog < 3; ++dialog)
        editor.controls.Click("OK");
    EXPECT_EQ(fs::file_size(sets / "Delta.vfs"), fs::file_size(sets / "Empty.vfs"));
}

} // namespace
