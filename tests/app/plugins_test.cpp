// Plug-ins in the running editor.
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <thread>

namespace {

bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// A plug-in of the user, as long as the test runs.
class PluginFile {
public:
    // Make it before the editor, which looks for plug-ins when it starts. Being declared first, it
    // is also destroyed last, so the file outlives the editor.
    PluginFile(const std::string& name, const std::string& text)
        : path_(std::filesystem::path(std::getenv("VELLOMAR_HOME")) /
                "data/Vellomar Software/Vellomar 4/Plugins" / name) {
        std::filesystem::create_directories(path_.parent_path());
        std::ofstream(path_) << text;
    }
    ~PluginFile() { std::filesystem::remove(path_); }
    const std::filesystem::path& GetPath() const { return path_; }

private:
    const std::filesystem::path path_;
};

struct ChoraleEditor : DrivenProgram {
    ChoraleEditor()
        : DrivenProgram(ProgramFile("vellomar"),
                        std::vector<std::string>{ProgramFile("Example Scores/Chorale.vlm")}) {}
};

// The line of the list that ends so; its first word is a command or a window.
std::string FindLine(const std::string& list, const std::string& part) {
    // Takes the first place where the text occurs and returns its whole line without the line
    // feed. For "Plug-ins/Loop" in "7\tFile\n9\tPlug-ins/Loop\ton\n" that is
    // "9\tPlug-ins/Loop\ton". Nothing found gives an empty string.
    const size_t at = list.find(part);
    if (at == std::string::npos) return {};
    const size_t start = list.rfind('\n', at) + 1;
    return list.substr(start, list.find('\n', at) - start);
}

// The button of the window that stands there during a run; empty when it doesn't come.
std::string WaitForStopButton(DrivenProgram& editor) {
    // Tries for about ten seconds, as the window comes some time after the run has begun.
    for (int i = 0; i < 100; ++i) {
        const std::string windows = editor.Send("windows\n");
        // The tab before and the line feed behind make this match the whole title, not a longer
        // one.
        const std::string dialog = FindLine(windows, "\tshown\tPlug-in\n");
        // A line starts with the window, its parent and its kind. The number of the dialog
        // followed by BUTTON therefore finds the button whose parent it is: for dialog 31, the
        // line "32\t31\tBUTTON\t...".
        if (!dialog.empty())
            return FindLine(windows, dialog.substr(0, dialog.find('\t')) + "\tBUTTON\t");
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    return {};
}

void ClickOn(DrivenProgram& editor, const std::string& windowLine) {
    std::istringstream words(windowLine);
    std::string handle, parent, kind, id;
    int left = 0, top = 0, width = 0, height = 0;
    // Reading by blanks works because the numbers come before the title, which may have blanks
    // itself. From an empty line all numbers stay 0, and the click goes to 0, 0.
    words >> handle >> parent >> kind >> id >> left >> top >> width >> height;
    editor.Send("click " + std::to_string(left + width / 2) + ' ' +
                std::to_string(top + height / 2) + '\n');
}

// The plug-in loops both when it is initialized and when it is run, so it has to be stopped twice.
// It adds its menu item before the first loop, which is why the item is there after the first
// stop.
TEST(Plugins, NothingButStopWorksDuringARun) {
    const PluginFile file(
        "Loop.plg",
        R"(Loop { Initialize "(){ AddToPluginsMenu('Loop', 'Run'); while (true) { ; } }")"
        "\n"
        R"(Run "(){ while (true) { ; } }" })");
    ChoraleEditor editor;
    ClickOn(editor, WaitForStopButton(editor)); // the start would last for ever
    const std::string start = editor.Send("idle\nmenu\n");
    const std::string item = FindLine(start, "Plug-ins/Loop");
    ASSERT_FALSE(item.empty());

    // The return answers the question before the first run. The run doesn't end by itself, so the
    // test waits for the window with the button next.
    editor.Send("click 300 240\nidle\nchoose " + item.substr(0, item.find('\t')) +
                "\nkey return\n");
    const std::string stop = WaitForStopButton(editor);
    ASSERT_FALSE(stop.empty());
    // Keys and a click that could change the score, close it or dismiss the window. None may get
    // through while the plug-in runs.
    editor.Send("text n5cde\nkey space return escape ctrl+w delete\nclick 300 240\n");
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    // Compares the whole line, so it must be the same button, still in its place.
    EXPECT_TRUE(Contains(editor.Send("windows\n"), stop));
    ClickOn(editor, stop);
    const std::string end = editor.Send("idle\nmenu\nwindows\n");
    EXPECT_TRUE(Contains(end, "Window/1 Chorale\ton")); // open, and without changes
    EXPECT_FALSE(Contains(end, "\tshown\tPlug-in\n"));

    // Shows that the input above was kept away by the run alone: now a note gets in, and the star
    // marks the changed score.
    editor.Send("key n c\nidle\n"); // the score has the keys again
    EXPECT_TRUE(Contains(editor.Send("menu\n"), "Window/1 Chorale*"));
}

// Command numbers are looked up by the name of the item, as those of plug-ins are known only from
// the running menu. An item that is not there gives an empty string.
std::string GetCommand(DrivenProgram& editor, const std::string& item) {
    const std::string line = FindLine(editor.Send("menu\n"), item);
    return line.substr(0, line.find('\t'));
}

// Answers the question before the first run.
void RunPlugin(DrivenProgram& editor, const std::string& item) {
    // Doesn't wait for the end of the run, because some plug-ins here never end. Callers send
    // "idle" themselves where the run does end.
    editor.Send("choose " + GetCommand(editor, "Plug-ins/" + item) + "\nkey return\n");
}

TEST(Plugins, ShowWhatTheyTraceWhileTheyRun) {
    const PluginFile file("Loop.plg", R"(Loop {
        Initialize "(){ AddToPluginsMenu('Loop', 'Run'); }"
        Run "(){ trace('Turning'); while (true) { ; } }" })");
    ChoraleEditor editor;
    editor.Send("idle\n");
    editor.Send("choose " + GetCommand(editor, "Plug-in Trace Window") + "\nidle\n");
    RunPlugin(editor, "Loop");
    const std::string stop = WaitForStopButton(editor);
    // Asked before the stop is clicked: the text must be visible while the loop still turns.
    EXPECT_TRUE(Contains(editor.Send("windows\n"), "Turning"));
    ClickOn(editor, stop);
}

// The plug-in waits in a message and then in a file dialog, over and over. A stop that only closed
// the dialog would bring the message again.
TEST(Plugins, CanBeStoppedWhereTheyWaitForTheUser) {
    const PluginFile file("Ask.plg", R"(Ask {
        Initialize "(){ AddToPluginsMenu('Ask', 'Run'); }"
        Run "(){ while (true) { User('Again'); Vellomar.SelectFileToOpen(); } }" })");
    ChoraleEditor editor;
    editor.Send("idle 3300\n");
    RunPlugin(editor, "Ask");
    editor.Send("idle\nkey return\nidle\n"); // of the message: now files are chosen
    ClickOn(editor, WaitForStopButton(editor));
    const std::string end = editor.Send("idle\nwindows\n");
    EXPECT_FALSE(Contains(end, "\tshown\tPlug-in\n"));
    EXPECT_FALSE(Contains(end, "\tAgain\n"));
    // After the stop nothing may be left waiting that keeps the editor from ending normally.
    editor.Send("quit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

// Paint only colours notes, and that becomes a single step named after its menu item. Write runs
// Paint and also adds a note, and such a run leaves no step at all. In the menu text a single &
// marks the access key and && stands for one &, so the item is called "Blue & White".
TEST(Plugins, WhatOneChangesIsOneStepOrNone) {
    const PluginFile paint("Paint.plg", R"(Paint {
        Initialize "(){ AddToPluginsMenu('&Blue && White', 'Run'); }"
        Run "(){ for each NoteRest n in Vellomar.ActiveScore { n.Color = 255; } }" })");
    const PluginFile write("Write.plg", R"(Write {
        Initialize "(){ AddToPluginsMenu('More', 'Run'); }"
        Run "(){ Paint.Run(); s = Vellomar.ActiveScore.NthStaff(1); b = s.NthBar(1);
                 b.AddNote(0, 60, 256); }" })");
    ChoraleEditor editor;
    editor.Send("idle\n");
    RunPlugin(editor, "Blue & White");
    EXPECT_TRUE(Contains(editor.Send("idle\nmenu\n"), "Edit/Undo Blue & White\ton"));
    EXPECT_TRUE(Contains(editor.Send("key ctrl+z\nidle\nmenu\n"), "Edit/Redo Blue & White\ton"));
    // The undone colouring can still be redone here; the run has to clear that step too.
    RunPlugin(editor, "More");
    // After ctrl+z a run that had left a step would offer Redo. Both are off and the star remains,
    // so the changes stay and can't be undone.
    const std::string menu = editor.Send("idle\nkey ctrl+z\nidle\nmenu\n");
    EXPECT_TRUE(Contains(menu, "Edit/Undo\toff"));
    EXPECT_TRUE(Contains(menu, "Edit/Redo\toff"));
    EXPECT_TRUE(Contains(menu, "Window/1 Chorale*"));
}

// The number grows with each note, so every assignment is a real change and the list of changes
// keeps growing until the editor asks.
TEST(Plugins, WhatNeverEndsIsTakenBackBeforeItFillsTheMemory) {
    const PluginFile paint("Endless.plg", R"(Endless {
        Initialize "(){ AddToPluginsMenu('Endless', 'Run'); }"
        Run "(){ s = Vellomar.ActiveScore; i = 0;
                 while (true) { for each NoteRest n in s { i = i + 1; n.Color = i; } } }" })");
    ChoraleEditor editor;
    editor.Send("idle\n");
    RunPlugin(editor, "Endless");
    std::string windows;
    // Half a minute at most, as it takes many changes before the question comes.
    for (int i = 0; i < 300 && !Contains(windows, "cannot be undone later"); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        windows = editor.Send("windows\n");
    }
    // With this answer the run is taken back: the score has no star and nothing is left to undo.
    const std::string end = editor.Send("key n\nidle\nmenu\n"); // No
    EXPECT_TRUE(Contains(end, "Window/1 Chorale\ton"));
    EXPECT_TRUE(Contains(end, "Edit/Undo\toff"));
}

TEST(Plugins, NoneThrowsUnsavedWorkAway) {
    const PluginFile close("Close.plg", R"(Close {
        Initialize "(){ AddToPluginsMenu('Close it', 'Run'); }"
        Run "(){ Vellomar.Close(false); }" })");
    ChoraleEditor editor;
    // Enters a note first, as only a changed score has something to lose. The escapes leave note
    // input.
    editor.Send("idle\nclick 300 240\nkey n c\nkey escape escape\nidle\n");
    RunPlugin(editor, "Close it");
    // Cancels the question, after which the score must still be open with its change.
    editor.Send("idle\nkey escape\nidle\n"); // the question whether to save it
    EXPECT_TRUE(Contains(editor.Send("menu\n"), "Window/1 Chorale*"));
}

// One file is a real library, one only has the ending of one, and x.abc holds nothing but the path
// of a score. The editor is started with x.abc and shows that score, so the library must have been
// asked about the file.
TEST(Plugins, LibrariesInCBelongToTheProgram) {
    const PluginFile library("sample.so", ""), text("text.so", "no library\n");
    const PluginFile list("x.abc", ProgramFile("Manuscript paper/Piano.vlm"));
    // PluginFile has already made an empty file there, so the copy has to overwrite it. In
    // exchange PluginFile removes the library at the end.
    std::filesystem::copy_file(ProgramFile("sample_plugin.so"), library.GetPath(),
                               std::filesystem::copy_options::overwrite_existing);
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>{list.GetPath()});
    const std::string start = editor.Send("idle\nwindows\n");
    EXPECT_TRUE(Contains(start, "This plug-in could not be loaded: " + text.GetPath().string()));

    // The return closes the message about text.so, which must not keep the good library from
    // working.
    const std::string menu = editor.Send("key return\nidle\nmenu\nwindows\n");
    EXPECT_TRUE(Contains(menu, "[Piano]")); // which the plug-in has opened
    EXPECT_FALSE(Contains(menu, "Not Mine"));
    const std::string counting = FindLine(menu, "File/Count Slowly");
    const std::string wrong = FindLine(menu, "File/Wrong \u00C4rger");
    ASSERT_FALSE(counting.empty() || wrong.empty());
    // Both positions are in the same list, so the smaller one stands higher in the menu: the new
    // items come before Exit.
    EXPECT_LT(menu.find(wrong), menu.find("File/Exit"));

    editor.Send("choose " + counting.substr(0, counting.find('\t')) + "\nkey return\nidle\n");
    EXPECT_TRUE(Contains(editor.Send("windows\n"), "\tshown\tResults\n"));
    const std::string message = editor.Send("choose " + wrong.substr(0, wrong.find('\t')) +
                                            "\nkey return\nidle\nwindows\n");
    EXPECT_TRUE(Contains(message, "Invalid plugin handle passed to Vellomar!"));
    // The wrong call only brings a message; the editor goes on and ends normally.
    editor.Send("key return\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
}

} // namespace
