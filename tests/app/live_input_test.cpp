#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

// The editor with a keyboard, whose player reads from transposing parts, and a sound module.
class LiveInput : public testing::Test {
protected:
    LiveInput() {
        const char* const home = std::getenv("VELLOMAR_HOME");
        before_ = home ? home : "/tmp/vellomar-test-home";
        const fs::path folder = fs::path(before_) / "keyboard";
        const fs::path settings = folder / "settings" / "Vellomar Software";
        fs::remove_all(folder);
        fs::create_directories(settings);
        std::ofstream(settings / "User settings.txt")
            << "{\nSoftware\n{\nVellomar Software\n{\nVellomar 4\n{\nPreferences\n{\n"
               "RecordTransposingPitch \"True\"\n}\nConfiguration\n{\nOutputEquipment\n{\n{\n"
               "Model \"Test Module\"\nOutputType \"0\"\n}\n}\n}\n}\n}\n}\n}\n";
        setenv("VELLOMAR_HOME", folder.c_str(), 1);
        setenv("VELLOMAR_MIDI", "test", 1);
    }
    ~LiveInput() override {
        setenv("VELLOMAR_HOME", before_.c_str(), 1);
        unsetenv("VELLOMAR_MIDI");
    }

private:
    std::string before_;
};

#define EXPECT_SHOWS(answer, text) EXPECT_NE((answer).find(text), std::string::npos) << (answer)

} // namespace

TEST_F(LiveInput, PlaysTheStaveInFront) {
    const std::vector<std::string> arguments{ProgramFile("Manuscript paper/Orchestra.vlm")};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    const std::string nextPart = "choose 4831\nidle\n", previousPart = "choose 4830\nidle\n";
    editor.Send("idle 3300\nmidisent\n" + nextPart + nextPart + nextPart); // clarinet in B flat
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 3A 64");
    editor.Send(previousPart + previousPart); // flute
    EXPECT_SHOWS(editor.Send("midi 80 3C 00\nmidisent\n"), " 3A 00");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 1 90 3C 64");

    // Without the module the synthesiser plays, until it is back.
    editor.Send("midi 80 3C 64\nmidiplug off\nidle\n");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 0 90 3C 64");
    editor.Send("midi 80 3C 64\nmidiplug on\nidle\n");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 1 90 3C 64");
}
