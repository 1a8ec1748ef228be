/*
 * Plays scores in a running editor and checks what its MIDI output received. Each test sends text
 * commands to the editor and asks for the messages with "midisent"; the replies are either added
 * up in a Keys object or read line by line. The counting needs each reply to hold only messages
 * that were not reported before, since Keys adds every line it is given. Sound takes time, so the
 * tests ask repeatedly with a limit instead of waiting once. The last test leaves the sound aside
 * and edits a value in a list of the editor's window.
 */
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <map>
#include <set>
#include <sstream>
#include <thread>

namespace {

// What a device got, key by key: how often it was pressed, and whether it is still down.
class Keys {
public:
    // Adds one reply to the counts, so it can be called again with the next reply. A line that
    // doesn't start with five numbers is skipped.
    void Read(const std::string& sent) {
        std::istringstream lines(sent);
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            long time = 0;
            int output = 0;
            int status = 0;
            int key = 0;
            int velocity = 0;
            // std::hex stays in force for the rest of the line: time and output are decimal, the
            // other three hexadecimal. From "0 0 90 3c 40" come status 144, key 60 and velocity
            // 64.
            if (!(words >> time >> output >> std::hex >> status >> key >> velocity)) continue;
            // The mask drops the channel, so 0x93 counts as 0x90. In MIDI a note-on with velocity
            // 0 is a release, and it must not count as a press.
            const bool isOn = (status & 0xf0) == 0x90 && velocity > 0;
            const bool isOff =
                (status & 0xf0) == 0x80 || ((status & 0xf0) == 0x90 && velocity == 0);
            pressed_ += isOn;
            // A count and not a flag: the channel is ignored, so two voices can hold the same key,
            // which is up only after two releases.
            down_[key] += isOn ? 1 : isOff ? -1 : 0;
        }
    }
    int GetPressed() const { return pressed_; }
    int CountDown() const {
        int count = 0;
        // A release without a press leaves -1, which is not a key that is down.
        for (const auto& [key, times] : down_)
            count += times > 0;
        return count;
    }

private:
    int pressed_ = 0;
    std::map<int, int> down_;
};

void Wait(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

} // namespace

TEST(Playback, SoundsUntilItIsStoppedAndLeavesNoKeyDown) {
    // The variable is there only while the editor is started, so that later tests in this process
    // don't inherit it.
    setenv("VELLOMAR_MIDI", "test", 1);
    const std::vector<std::string> arguments{"data/Example Scores/Chorale.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    unsetenv("VELLOMAR_MIDI");
    editor.Send("idle 3300\n");
    // Both ways to stop are tried in the same editor. The second round starts with the same key,
    // so it also shows that playing works again after a stop.
    for (const char* const stop : {"key space\nidle\n", "focus off\nidle\n"}) {
        Keys keys;
        editor.Send("key space\nidle\n");
        // Asks for about ten seconds at most, and goes on as soon as eight keys were pressed.
        for (int i = 0; i < 100 && keys.GetPressed() < 8; ++i) {
            Wait(100);
            keys.Read(editor.Send("midisent\n"));
        }
        EXPECT_GE(keys.GetPressed(), 8); // two chords of four voices
        EXPECT_GT(keys.CountDown(), 0);

        editor.Send(stop);
        Wait(50);
        keys.Read(editor.Send("midisent\n"));
        EXPECT_EQ(keys.CountDown(), 0);
        const int pressed = keys.GetPressed();
        // Long enough for another chord to come if the playing went on unheard.
        Wait(700);
        keys.Read(editor.Send("midisent\n"));
        EXPECT_EQ(keys.GetPressed(), pressed);
    }
}

TEST(Playback, GoesOnFromTheLine) {
    setenv("VELLOMAR_MIDI", "test", 1);
    const std::vector<std::string> arguments{"data/Example Scores/Chorale.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    unsetenv("VELLOMAR_MIDI");
    Keys keys;
    // The same command starts and stops, so what a call does depends on how many came before it.
    const auto playOrStop = [&] { editor.Send("choose 1301\nidle\n"); };
    editor.Send("idle 3300\n");
    playOrStop();
    for (int i = 0; i < 100 && keys.GetPressed() < 4; ++i) {
        Wait(100);
        keys.Read(editor.Send("midisent\n"));
    }
    const auto mayTranspose = [&] {
        return editor.Send("menu\n").find("Transpose...\ton") != std::string::npos;
    };
    EXPECT_FALSE(mayTranspose()); // nobody changes what is being played
    playOrStop();
    EXPECT_TRUE(mayTranspose());
    Wait(50);
    keys.Read(editor.Send("midisent\n"));
    EXPECT_EQ(keys.CountDown(), 0);
    // Taken after the stop, so that any growth later comes from the new start.
    const int pressed = keys.GetPressed();
    playOrStop();
    for (int i = 0; i < 100 && keys.GetPressed() == pressed; ++i) {
        Wait(100);
        keys.Read(editor.Send("midisent\n"));
    }
    EXPECT_GT(keys.GetPressed(), pressed);
    editor.Send("key escape\nidle\n");
    Wait(50);
    keys.Read(editor.Send("midisent\n"));
    EXPECT_EQ(keys.CountDown(), 0);
}

// The first violin's bar is selected, and the second violin's part is shown.
TEST(Playback, APartPlaysAloneWhateverIsSelectedInOthers) {
    setenv("VELLOMAR_MIDI", "test", 1);
    const std::vector<std::string> arguments{"data/Example Scores/String Quartet.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    unsetenv("VELLOMAR_MIDI");
    editor.Send(
        "idle 3300\nclick 300 255\nidle\nchoose 4831\nidle\nchoose 4831\nidle\nkey space\nidle\n");
    // These are whole status bytes. Among note-ons they differ only in the channel, so the size of
    // the set is the number of channels.
    std::set<int> channels;
    // Doesn't end at the first note, because another channel might follow later; it listens for
    // two seconds.
    for (int i = 0; i < 20; ++i) {
        Wait(100);
        std::istringstream lines(editor.Send("midisent\n"));
        for (std::string line; std::getline(lines, line);) {
            long time = 0;
            int output = 0, status = 0;
            std::istringstream(line) >> time >> output >> std::hex >> status;
            if ((status & 0xf0) == 0x90) channels.insert(status);
        }
    }
    // Exactly one: an empty set would mean that nothing was played.
    EXPECT_EQ(channels.size(), 1u);
    editor.Send("key escape\nidle\n");
}

TEST(Playback, OfAnEmptyPieceDoesNothing) {
    const std::vector<std::string> arguments{"data/Example Scores/Chorale.vlm"};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    editor.Send("idle 1000\nkey ctrl+a\nkey ctrl+x\nidle\n"); // all bars go
    editor.Send("key p\nidle\nkey space\nidle\n");
}

TEST(PlaybackDictionary, KeepsTheValueThatIsTypedForAWord) {
    const std::vector<std::string> arguments{ProgramFile("Manuscript paper/Orchestra.vlm")};
    DrivenProgram editor(ProgramFile("vellomar"), arguments);
    std::istringstream windows(editor.Send("idle 1000\nchoose 1259\nidle\nwindows\n"));
    int left = 0, top = 0;
    // The position follows directly after this text, so the rest of the line can be read as left
    // and top.
    const std::string list = "SysListView32\t101\t";
    for (std::string line; std::getline(windows, line);)
        if (const size_t found = line.find(list); found != line.npos)
            std::istringstream(line.substr(found + list.size())) >> left >> top;
    // Stays 0 when no line had the list, and then there is nowhere to click.
    ASSERT_GT(top, 0);
    // The cell is found from the corner of the list: with a list at 200, 150 the click goes to
    // 615, 180.
    const std::string value = std::to_string(left + 415) + " " + std::to_string(top + 30);
    const std::string edit = "click " + value + "\nidle\nwindows\n";
    const std::string open = editor.Send(edit);
    EXPECT_NE(open.find("shown\t40.00"), std::string::npos) << open; // of "Grave"
    // The window is opened again by its command, so that the value comes from what was stored and
    // not from the field that was typed into.
    editor.Send("text 45\nkey return\nidle\nkey return\nidle\nchoose 1259\nidle\n");
    const std::string again = editor.Send(edit);
    EXPECT_NE(again.find("shown\t45.00"), std::string::npos) << again;
}
