/*
 * Starts the editor with a test keyboard and sound module, plays to it by text commands and looks
 * in its answers for the messages it sent on or the windows it shows. The fixture writes the
 * settings and sets the environment first, since each test builds its own editor afterwards, which
 * has to find both at its start. A sent message reads as a time, a device, 1 for the module or 0
 * for the synthesiser, and then the MIDI bytes in hexadecimal.
 */
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

namespace fs = std::filesystem;

// The editor with a keyboard, whose player reads from transposing parts, and a sound module.
class LiveInput : public testing::Test {
protected:
    LiveInput() {
        const char* const home = std::getenv("VELLOMAR_HOME");
        before_ = home ? home : "/tmp/vellomar-test-home";
        folder_ = fs::path(before_) / "keyboard";
        Begin("0");
        setenv("VELLOMAR_HOME", folder_.c_str(), 1);
        setenv("VELLOMAR_MIDI", "test", 1);
    }
    ~LiveInput() override {
        setenv("VELLOMAR_HOME", before_.c_str(), 1);
        unsetenv("VELLOMAR_MIDI");
    }

    // The module sounds so many milliseconds late.
    void Begin(const std::string& latency) {
        const fs::path settings = folder_ / "settings" / "Vellomar Software";
        // What an earlier test or an earlier call left goes first, so a second Begin replaces the
        // latency and has to come before the editor starts.
        fs::remove_all(folder_);
        fs::create_directories(settings);
        std::ofstream(settings / "User settings.txt")
            << "{\nSoftware\n{\nVellomar Software\n{\nVellomar 4\n{\nPreferences\n{\n"
               "RecordTransposingPitch \"True\"\nEquipmentShownAtStart "
               "\"False\"\n}\nConfiguration\n{\nOutputEquipment\n{\n{\n"
               "Model \"Test Module\"\nOutputType \"0\"\nLatency \""
            << latency << "\"\n}\n}\n}\n}\n}\n}\n}\n";
    }

private:
    std::string before_;
    fs::path folder_;
};

// Being a macro, it reports a failure at the line of the test that uses it.
#define EXPECT_SHOWS(answer, text) EXPECT_NE((answer).find(text), std::string::npos) << (answer)

} // namespace

TEST_F(LiveInput, PlaysTheStaveInFront) {
    const std::vector<std::string> arguments{ProgramFile("Manuscript paper/Orchestra.vlm")};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    const std::string nextPart = "choose 4831\nidle\n", previousPart = "choose 4830\nidle\n";
    editor.Send("idle 3300\nmidisent\n" + nextPart + nextPart + nextPart); // clarinet in B flat
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 3A 64");
    editor.Send(previousPart + previousPart); // flute
    // The key went down on the clarinet's stave and sounded 3A, two semitones below 3C. Its
    // release must stop that same note although the flute is in front by now, or it would sound
    // on.
    EXPECT_SHOWS(editor.Send("midi 80 3C 00\nmidisent\n"), " 3A 00");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 1 90 3C 64");

    // Without the module the synthesiser plays, until it is back.
    editor.Send("midi 80 3C 64\nmidiplug off\nidle\n");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 0 90 3C 64");
    editor.Send("midi 80 3C 64\nmidiplug on\nidle\n");
    EXPECT_SHOWS(editor.Send("midi 90 3C 64\nmidisent\n"), " 1 90 3C 64");

    // The flautist takes the drums, which have a channel of their own: C5 is the snare's place.
    const std::string drumSet =
        "menu\nchoose 21796\nidle\n"; // of Create > Other > Stave Type Change
    editor.Send("midi 80 3C 64\nkey ctrl+a\nidle\n" + drumSet);
    // 48 is 72 in decimal, C5 when middle C is C4. It leaves as 99, a note-on for channel 10, with
    // 26, which is 38, the snare in General MIDI.
    EXPECT_SHOWS(editor.Send("midi 90 48 64\nmidisent\n"), " 1 99 26 64");
}

TEST_F(LiveInput, ASlowDeviceIsToldOfBeforeItIsPlayedTo) {
    Begin("150");
    const std::vector<std::string> arguments{ProgramFile("Manuscript paper/Orchestra.vlm")};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    EXPECT_SHOWS(editor.Send("idle 300\nchoose 1206\nidle\nwindows\n"), "will be heard late");
}

TEST_F(LiveInput, AnUnpluggedDeviceLeavesTheList) {
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 300\nkey escape\nidle\nchoose 1139\nidle\nmidiplug off\nidle\n");
    std::istringstream windows(editor.Send("windows\n"));
    std::string line;
    int left = 0, top = 0;
    while (std::getline(windows, line)) {
        const size_t list = line.find("SysListView32\t2299\t");
        // The 19 characters are the very text looked for, 13 + 1 + 4 + 1, so reading begins at the
        // left edge, with the top after it.
        if (list != std::string::npos) std::istringstream(line.substr(list + 19)) >> left >> top;
    }
    // Both stay 0 if the list was not among the windows, and the click would go astray.
    ASSERT_GT(top, 0);
    // The synthesiser's settings list the devices anew. A click where the device was heard.
    const std::string place = std::to_string(left + 290) + " " + std::to_string(top + 70);
    editor.Send("key alt+y\nidle\nkey return\nidle\nclick " + place + "\nidle\n");
    EXPECT_SHOWS(editor.Send("windows\n"), "MIDI Devices");
}

TEST_F(LiveInput, AModuleThatWasAwayForAMomentPlaysAgain) {
    const std::vector<std::string> arguments{"data/Example Scores/Chorale.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    // Playback may take a while to begin, so this asks up to 50 times for a note-on at the
    // module's first channel before it gives up.
    const auto plays = [&] {
        for (int i = 0; i < 50; ++i)
            if (editor.Send("idle 100\nmidisent\n").find(" 1 90 ") != std::string::npos)
                return true;
        return false;
    };
    editor.Send("idle 3300\nkey space\nidle\n");
    EXPECT_TRUE(plays());
    editor.Send("midiplug off\nidle 1500\n");
    EXPECT_SHOWS(editor.Send("windows\n"), "has been taken away");
    editor.Send(
        "key return\nidle\nmidiplug on\nidle\nkey space\nidle\nmidisent\nkey space\nidle\n");
    EXPECT_TRUE(plays());
    // A break is another failure than an unplugging and has a message of its own.
    editor.Send("midibreak\nidle 1500\n");
    EXPECT_SHOWS(editor.Send("windows\n"), "no longer answers");
}

TEST_F(LiveInput, RecordingKeepsTheSpeedOfTheScoreAfterWinding) {
    const std::vector<std::string> arguments{ProgramFile("Manuscript paper/Piano.vlm")};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    std::istringstream windows(editor.Send("idle 3300\nwindows\n"));
    std::string forward;
    for (std::string line; std::getline(windows, line);) {
        std::string handle, parent, kind, id;
        int left = 0, top = 0;
        if (!line.ends_with("\tFast Forward")) continue;
        std::istringstream(line) >> handle >> parent >> kind >> id >> left >> top;
        forward = "move " + std::to_string(left + 9) + ' ' + std::to_string(top + 9) + '\n';
    }
    ASSERT_FALSE(forward.empty());
    // Playback stops while the button is still held, and the release comes only afterwards, so a
    // winding speed could outlast it.
    editor.Send("key space\nidle 300\n" + forward +
                "press left\nidle 300\nkey space\nidle\nrelease left\nidle\n");

    // Somebody plays with the click, which must not run away.
    constexpr size_t kBeats = 14, kCountedIn = 4;
    std::vector<int> clicks;
    editor.Send("midisent\nchoose 1206\n");
    for (int i = 0; i < 3000 && clicks.size() < kBeats; ++i) {
        std::istringstream sent(editor.Send("idle 5\nmidisent\n"));
        for (std::string line; std::getline(sent, line);) {
            // Status 99 with a note from 40 to 4F is a click on channel 10. A velocity of 00 ends
            // it and would count it twice.
            if (line.find(" 99 4") == std::string::npos || line.ends_with(" 00")) continue;
            clicks.push_back(std::stoi(line));
            if (clicks.size() > kCountedIn) editor.Send("midi 90 3C 64\nmidi 80 3C 64\n");
        }
    }
    ASSERT_GE(clicks.size(), kBeats);
    // The four beats before anybody plays are set against the last four, from clicks[9] to
    // clicks[13]. If the first took 2000, the last must take more than 1800; clicks that run away
    // would take less.
    const int first = clicks[kCountedIn] - clicks[0];
    EXPECT_GT(clicks[kBeats - 1] - clicks[kBeats - 1 - kCountedIn], first * 0.9);
}
