/*
 * A block of three notes is played through the streamer in real time, and a playback thread is
 * woken by hand. Program submits the block, starts the streamer and stays in the message loop
 * until OnBlockPlayed quits it. What reached the test port is then read back as text, and the
 * times of its notes are compared.
 */
#include "gui/application/gui_application.h"
#include "gui/application/gui_framework.h"
#include "gui/application/gui_timer.h"
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/win_midi_sys.h"
#include "platform/display/control_commands.h"
#include "platform/midi/test_ports.h"
#include "support/idle_player.h"

#include <gtest/gtest.h>

#include <atomic>
#include <sstream>
#include <string>
#include <vector>

namespace {

// Plays one block and quits.
class Program : public GuiApplication, IdlePlayer {
public:
    void Run() override {
        MIDIDeviceStreamer streamer(*this);
        streamer.OpenDevices({1});
        streamer.SetStaveMute(0, StaveOutput::Sounds);
        streamer.PrepareToPlay(true, {}, 100);
        // Each delta counts from the event before, so two notes fall at 0 and the third at 96.
        for (const int delta : {0, 0, 96}) {
            MIDIEvent note(0, 0, PackMessage(kNoteOn, 60, 100));
            note.port = 1;
            block_.AppendEvent(note, delta);
        }
        streamer.SubmitBlock(block_);
        streamer.Start();
        RunMessageLoop();
        streamer.Stop(false);
    }
    int positions = 0;

private:
    PlayerState GetState() const override { return PlayerState::Playing; }
    void OnBlockPlayed(const EventBlock::Label&) override { Quit(); }
    void OnPosition(int, int, int, bool) override { ++positions; }

    EventBlock block_;
};

} // namespace

TEST(StreamerThread, SendsInTimeWhileTheProgramListens) {
    setenv("VELLOMAR_MIDI", "test", 1);
    platform::TestPorts::Get().SetPlugged(true);
    StartGuiFramework();
    CreateMIDISystem();
    platform::RunCommand("midisent");
    Program program;
    program.Run();
    EXPECT_EQ(program.positions, 2);

    std::istringstream sent(platform::RunCommand("midisent"));
    std::vector<int> times; // of the notes
    int time = 0, port = 0;
    std::string status, rest;
    // A line holds a time, a port, a status and a rest of any length; the status is compared as
    // text.
    while (sent >> time >> port >> status && std::getline(sent, rest))
        if (status == "90") times.push_back(time);
    ASSERT_EQ(times.size(), 3u);
    EXPECT_NEAR(times[2] - times[0], 187, 80); // the machine may be busy
    MIDISys::Set(nullptr);
}

TEST(PlaybackThread, SleepsUntilItIsCalled) {
    std::atomic<int> ticks = 0;
    PlaybackThread thread([&] {
        ++ticks;
        return kNever;
    });
    // Gives the thread up to 1000 * 5 ms to reach the count, then 50 ms more, so that a tick too
    // many would show in the number returned.
    const auto waitFor = [&](int count) {
        for (int i = 0; i < 1000 && ticks < count; ++i)
            SleepMs(5);
        SleepMs(50);
        return ticks.load();
    };
    EXPECT_EQ(waitFor(1), 1);
    thread.Wake();
    EXPECT_EQ(waitFor(2), 2);
}
