/*
 * Drives live input from end to end: raw bytes go into a simulated keyboard with one text command,
 * and another command gives back the bytes that reached the test module. The fixture builds the
 * MIDI system, the streamer and the input in that order and takes them down in reverse. What was
 * sent can be compared right after a command, but listeners, remote commands and device changes
 * are checked only after the posted window messages have been dispatched.
 */
#include "gui/application/gui_framework.h"
#include "midi/input/midi_in_remote.h"
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/device_watcher.h"
#include "midi/system/win_midi_sys.h"
#include "platform/display/control_commands.h"
#include "platform/midi/test_ports.h"
#include "platform/window.h"
#include "support/idle_player.h"

#include <gtest/gtest.h>

#include <sstream>

using platform::RunCommand;
using platform::TestPorts;

namespace {

void DeliverPosts() {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

// A keyboard that plays on the test module.
class MIDIInTest : public testing::Test,
                   protected MIDIInPlayCallback,
                   protected MIDIInRemoteCallback {
protected:
    static constexpr int kModule = 1;

    MIDIInTest() {
        setenv("VELLOMAR_MIDI", "test", 1);
        TestPorts::Get().SetPlugged(true);
        StartGuiFramework();
        CreateMIDISystem();
        streamer_.emplace(player_);
        streamer_->OpenDevices({kModule});
        input_.emplace(*streamer_);
        input_->AddListener(*this);
        input_->Open(static_cast<int>(MIDISys::Get()->ListInputs().size()) - 1);
        // Throws away what was sent while the devices were opened, so that the first Play returns
        // only its own bytes.
        RunCommand("midisent");
    }
    // The input was made from the streamer, so it goes first. Left to the members' own
    // destructors, both would outlive the system that is removed here.
    ~MIDIInTest() override {
        input_.reset();
        streamer_.reset();
        MIDISys::Set(nullptr);
    }

    static MIDIInPlay::Target On(int channel, int program, int transposition = 0) {
        return {{kModule, channel},
                {channel, 0, {.program = static_cast<uint8_t>(program)}},
                transposition};
    }
    // What a message makes leave, without times and ports.
    static std::string Play(const std::string& message) {
        RunCommand("midi " + message);
        std::istringstream lines(RunCommand("midisent"));
        std::string sent;
        // The two find calls skip the time and the port: "12 1 92 3A 64" leaves "92 3A 64,". The
        // closing "ok" isn't a message.
        for (std::string line; std::getline(lines, line) && line != "ok";)
            sent += line.substr(line.find(' ', line.find(' ') + 1) + 1) + ',';
        return sent;
    }
    std::vector<int> TakeHeardKeys() {
        DeliverPosts();
        return std::exchange(heardKeys_, {});
    }

    std::vector<int> heardKeys_;
    std::vector<int> heardChannels_;
    std::vector<RemoteCommand> commands_;
    IdlePlayer player_;
    std::optional<MIDIDeviceStreamer> streamer_;
    std::optional<MIDIInPlay> input_;

    void OnMIDIIn(const MIDIInEvent& event) override {
        heardKeys_.push_back(event.GetKey());
        heardChannels_.push_back(event.GetChannel());
    }
    bool OnRemoteCommand(const RemoteCommand& command) override {
        commands_.push_back(command);
        return true;
    }
};

} // namespace

TEST_F(MIDIInTest, KeysEndAsTheyBegan) {
    input_->SetTarget(On(2, 71, -2));
    EXPECT_EQ(Play("90 3C 64"), "C2 47,92 3A 64,");
    // The new program isn't sent yet: C5 49 comes only with the next key that goes down. Key 60 is
    // still held as 58 on channel 2 and has to end there.
    input_->SetTarget(On(5, 73));
    EXPECT_EQ(Play("80 3C 00"), "82 3A 00,");
    EXPECT_EQ(TakeHeardKeys(), (std::vector<int>{58, 58}));
    EXPECT_EQ(Play("90 3C 64"), "C5 49,95 3C 64,");
    EXPECT_EQ(Play("B0 40 7F"), "B5 40 7F,");
    input_->Close(); // the keyboard is pulled out
    // Close has sent these itself, first the held key and then the pedal, as the keyboard can't
    // release them any more.
    EXPECT_EQ(Play("90 3C 00"), "85 3C 00,B5 40 00,");
}

TEST_F(MIDIInTest, APedalComesUpWhereItWentDown) {
    input_->SetTarget(On(2, 71));
    EXPECT_EQ(Play("B0 40 7F"), "B2 40 7F,");
    input_->SetTarget(On(5, 73));
    EXPECT_EQ(Play("B0 40 00"), "B2 40 00,");
    EXPECT_EQ(Play("B0 40 7F"), "B5 40 7F,");
}

// Notes and pedals of the score on the same channel go on.
TEST_F(MIDIInTest, ASilentKeyboardEndsOnlyWhatItBegan) {
    input_->SetTarget(On(2, 71));
    Play("90 3C 64");
    Play("B0 40 7F");
    input_->SetThru(false);
    EXPECT_EQ(Play("80 3C 00"), "82 3C 00,");
    EXPECT_EQ(Play("B0 40 00"), "B2 40 00,");
    EXPECT_EQ(Play("90 3C 64"), "");
    EXPECT_EQ(Play("B0 40 7F"), "");
    input_->SetThru(true);
    // Both went down while nothing was passed on, so their release must not reach the module,
    // where it could end a note of the score.
    EXPECT_EQ(Play("80 3C 00"), "");
    EXPECT_EQ(Play("B0 40 00"), "");
}

TEST_F(MIDIInTest, AWheelTellsHowLoudSomeSoundsAre) {
    MIDIInPlay::Target target = On(2, 71);
    target.needsVolume = true;
    input_->SetTarget(target);
    // The velocity of the key, 0x50, also goes out as controller 1, and before the note, so that
    // it starts at the right loudness.
    EXPECT_EQ(Play("90 3C 50"), "C2 47,B2 01 50,92 3C 50,");
    EXPECT_EQ(Play("80 3C 00"), "82 3C 00,");
}

// A flute above a clarinet in A, whose players read what is played.
TEST_F(MIDIInTest, TwoInstrumentsShareTheKeys) {
    input_->SetTarget(On(2, 73), MIDIInPlay::Split{60, On(5, 71, -3)});
    EXPECT_EQ(Play("90 3C 64"), "C2 49,92 3C 64,");
    // Key 60 itself belongs to the upper part; 59 is the first of the lower one and sounds as 59 -
    // 3 = 56, or 0x38.
    EXPECT_EQ(Play("90 3B 64"), "C5 47,95 38 64,");
    input_->SetTarget(On(2, 73));
    EXPECT_EQ(Play("80 3B 00"), "85 38 00,");
    EXPECT_EQ(TakeHeardKeys(), (std::vector<int>{60, 56, 56}));
    EXPECT_EQ(heardChannels_,
              (std::vector<int>{MIDIInPlay::kUpperChannel, MIDIInPlay::kLowerChannel,
                                MIDIInPlay::kLowerChannel}));
}

TEST_F(MIDIInTest, DrumsAreFoundByTheirKeys) {
    MIDIInPlay::Target drums = On(9, 0);
    drums.keys.emplace().fill(MIDIInPlay::kNoKey);
    (*drums.keys)[65] = 36;
    input_->SetTarget(drums);
    EXPECT_EQ(Play("90 41 64"), "C9 00,99 24 64,");
    EXPECT_EQ(Play("90 41 00"), "99 24 00,");
    // Key 64 has no entry in the table, so it is silent, but the listeners still hear of it. They
    // get the pressed key, 65, and not the drum's 36.
    EXPECT_EQ(Play("90 40 64"), "");
    EXPECT_EQ(TakeHeardKeys(), (std::vector<int>{65, 65, 64}));
    input_->SetThru(false);
    EXPECT_EQ(Play("90 41 64"), "");
    EXPECT_EQ(TakeHeardKeys(), std::vector<int>{65});
}

TEST_F(MIDIInTest, OrdersThePlayerAbout) {
    using Kind = RemoteCommand::Kind;
    MIDIInRemote remote(*input_);
    remote.AddRemoteListener(*this);
    // Controller 16 acts as a switch: 63 counts as off and 64 as on. The note in the last case
    // must give no order.
    struct {
        const char* message;
        std::vector<RemoteCommand> commands;
    } const cases[] = {
        {"B3 07 50", {{Kind::Volume, 3, 80}}},
        {"B0 1C 7F", {{Kind::Speed, 127}}},
        {"B0 10 3F", {{Kind::Transport, RemoteCommand::Rewind, 0}}},
        {"B0 10 40", {{Kind::Transport, RemoteCommand::Rewind, 1}}},
        {"FA", {{Kind::Transport, RemoteCommand::Play}}},
        {"FC", {{Kind::Transport, RemoteCommand::Stop}}},
        {"90 10 40", {}},
    };
    for (const auto& each : cases) {
        Play(each.message);
        DeliverPosts();
        EXPECT_EQ(std::exchange(commands_, {}), each.commands) << each.message;
    }
}

TEST_F(MIDIInTest, DevicesAreMissedOnce) {
    int changes = 0;
    const DeviceWatcher watcher([&] { ++changes; });
    TestPorts::Get().SetPlugged(false);
    TestPorts::Get().SetPlugged(true);
    EXPECT_EQ(changes, 0); // not before the windows have their turn
    DeliverPosts();
    // Two changes before the dispatch are reported as one.
    EXPECT_EQ(changes, 1);
    TestPorts::Get().SetPlugged(false);
    DeliverPosts();
    EXPECT_EQ(changes, 2);
}
