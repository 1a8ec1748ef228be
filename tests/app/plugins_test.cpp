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
    PluginFile(const std::string& name, const std::string& members)
        : path_(std::filesystem::path(std::getenv("VELLOMAR_HOME")) /
                "data/Vellomar Software/Vellomar 4/Plugins" / (name + ".plg")) {
        std::filesystem::create_directories(path_.parent_path());
        std::ofstream(path_) << "Plugin\n{\n" << members << "\n}\n";
    }
    ~PluginFile() { std::filesystem::remove(path_); }

private:
    const std::filesystem::path path_;
};

// The line of the list that ends so; its first word is a command or a window.
std::string FindLine(const std::string& list, const std::string& part) {
    const size_t at = list.find(part);
    if (at == std::string::npos) return {};
    const size_t start = list.rfind('\n', at) + 1;
    return list.substr(start, list.find('\n', at) - start);
}

// The button of the window that stands there during a run; empty when it doesn't come.
std::string WaitForStopButton(DrivenProgram& editor) {
    for (int i = 0; i < 100; ++i) {
        const std::string windows = editor.Send("windows\n");
        const std::string dialog = FindLine(windows, "\tshown\tPlug-in\n");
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
    words >> handle >> parent >> kind >> id >> left >> top >> width >> height;
    editor.Send("click " + std::to_string(left + width / 2) + ' ' +
                std::to_string(top + height / 2) + '\n');
}

TEST(Plugins, NothingButStopWorksDuringARun) {
    const PluginFile file(
        "Loop", R"(Initialize "(){ AddToPluginsMenu('Loop', 'Run'); while (true) { ; } }")"
                "\n"
                R"(Run "(){ while (true) { ; } }")");
    DrivenProgram editor(ProgramFile("vellomar"),
                         std::vector<std::string>{ProgramFile("Example Scores/Chorale.vlm")});
    ClickOn(editor, WaitForStopButton(editor)); // the start would last for ever
    const std::string start = editor.Send("idle\nmenu\n");
    const std::string item = FindLine(start, "Plug-ins/Loop");
    ASSERT_FALSE(item.empty());

    editor.Send("click 300 240\nidle\nchoose " + item.substr(0, item.find('\t')) +
                "\nkey return\n");
    const std::string stop = WaitForStopButton(editor);
    ASSERT_FALSE(stop.empty());
    editor.Send("text n5cde\nkey space return escape ctrl+w delete\nclick 300 240\n");
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_TRUE(Contains(editor.Send("windows\n"), stop));
    ClickOn(editor, stop);
    const std::string end = editor.Send("idle\nmenu\nwindows\n");
    EXPECT_TRUE(Contains(end, "Edit/Undo\toff"));
    EXPECT_TRUE(Contains(end, "Chorale"));
    EXPECT_FALSE(Contains(end, "\tshown\tPlug-in\n"));

    editor.Send("key n c\nidle\n"); // the score has the keys again
    EXPECT_TRUE(Contains(editor.Send("menu\n"), "Window/1 Chorale*"));
}

} // namespace
