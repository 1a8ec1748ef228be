// All that plug-ins can ask of the program, once, in the running editor.
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

namespace {

namespace fs = std::filesystem;

// The plug-in writes what it was answered.
constexpr const char* kAnswers = R"(counts = 1falsefalsefalse
version = 4000/10
plugins = truefalsetrue
file = Words
styles = truetrue
papers = true
note colours = 12
random = 13821,15369
no random = 0
watch = 0truetrue
colour = 18,4660,1193046
colour = 16711681
lines = 3trueend
no folder = false
exists = truefalse
safe = MyScore12
open score = falsefalse
backup = falsefalsefalse
objects = lines2
folders = truetruetruetrue
selected = false
Am = 10:45,1
no chord = 0
progress = true
yes = true
open = %folder/Quartet.vlm
save = %folder/b.txt
folder = %folder/
name = Quartet
saved = true
saved as = true
exported = true
unknown = false
picture = true
emptied = true
older = truetrue
web = true
no parts = false
parts = true
new = 16
sound = 5
closed = 5
opened = falsetrue
)";

// The plug-in is put into a home of its own, chosen from the menu and led through its questions by
// keys. It writes its answers to words.txt, which must match kAnswers line by line.
TEST(PluginWords, AreAnswered) {
    // VELLOMAR_HOME must be set before this test, since a string can't be made from a null
    // pointer.
    const std::string before = std::getenv("VELLOMAR_HOME");
    const fs::path home = fs::path(before) / "words-home"; // what it leaves open is nobody's
    const fs::path folder = home / "words";
    const fs::path plugin = home / "data/Vellomar Software/Vellomar 4/Plugins/Words.plg";
    // Puts the real folder in place of each "%folder", whose length is 7. The plug-in and the
    // expected answers go through it alike, so that both name the same paths.
    const auto inFolder = [&](std::string text) {
        for (size_t at; (at = text.find("%folder")) != std::string::npos;)
            text.replace(at, 7, folder);
        return text;
    };
    // Files of an earlier run would otherwise satisfy the checks at the end.
    fs::remove_all(home);
    setenv("VELLOMAR_HOME", home.c_str(), 1);
    fs::create_directories(folder);
    fs::create_directories(plugin.parent_path());
    // Quartet_V.vlm is there beforehand, so that writing under this name replaces something; the
    // end of the test looks for the replaced file among the backups.
    for (const char* copy : {"Quartet.vlm", "Quartet_V.vlm"})
        fs::copy_file(ProgramFile("Example Scores/String Quartet.vlm"), folder / copy);
    // The stream closes at the end of this statement, so the plug-in is complete before the editor
    // starts and looks for it.
    std::ofstream(plugin) << inFolder(ReadFile("tests/app/words.plg"));
    const fs::path backups = home / "documents/Scores/Backups";
    fs::create_directories(backups / "Old");
    fs::create_directory_symlink(backups / "Old", folder / "to old");
    // Nothing has been made at new.txt yet, so this link leads nowhere when the editor starts.
    fs::create_symlink(backups / "new.txt", folder / "to new");

    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{folder / "Quartet.vlm"});
    const std::string menu = editor.Send("idle 3300\nmenu\n");
    // Goes back from the name to the start of its line, where the command number stands before the
    // first tab. On the first line rfind finds nothing, and npos + 1 is 0, which is the right
    // start.
    const size_t item = menu.rfind('\n', menu.find("Plug-ins/Words")) + 1;
    const std::string choose = "choose " + menu.substr(item, menu.find('\t', item) - item) + '\n';
    // Selects what the field holds first, so that the typed folder replaces it.
    const std::string typeFolder = "key ctrl+a\ntext " + folder.string() + "\nkey return\nidle\n";
    // Both files are named before the plug-in runs, in the order in which the answers have them:
    // Quartet.vlm to open, then b.txt to save. The keys after them must keep the order of the
    // plug-in's questions.
    editor.Send("file " + (folder / "Quartet.vlm").string() + "\nfile " +
                (folder / "b.txt").string() + '\n' + choose +
                "idle\nkey return\nidle\n" // it may run
                "key return\nidle\n"       // a message
                "key return\nidle\n" +     // yes
                typeFolder +
                "key escape\nidle 500\n"   // no chord font
                "key escape\nidle 500\n" + // nothing is printed
                typeFolder +
                "key return\nidle 1000\n");
    std::string answers = ReadFile(folder / "words.txt");
    // The raw string above has plain line feeds, so carriage returns would make every line differ.
    std::erase(answers, '\r');
    EXPECT_EQ(answers, inFolder(kAnswers));
    for (const char* file :
         {"third.mid", "Old No. 3.vlm", "old2.vlm", "web/page.vlm", "Quartet_V.vlm", "second_V.vlm",
          "parts/Changed - Viola.vlm", "second.bmp"})
        EXPECT_TRUE(fs::exists(folder / file)) << file;
    // What was replaced or emptied is kept, beside the copies that were made when it was saved.
    for (const char* file : {"Quartet_V_1.vlm", "old2_3.vlm"})
        EXPECT_TRUE(fs::exists(backups / file)) << file;
    // One byte-order mark, in UTF-16.
    EXPECT_EQ(ReadFile(folder / "lines.txt").substr(0, 4), std::string("\xff\xfeG\0", 4));
    setenv("VELLOMAR_HOME", before.c_str(), 1);
}

} // namespace
