/*
 * Checks the MIDI system against simulated ports: how it lists and opens outputs, which errors it
 * reports when a port is missing or pulled out, and which bytes pass through a device or an input.
 * A text command returns what was sent, and it is read only after the device has been destroyed,
 * since messages may still be waiting until then.
 */
#include "midi/system/midi_exceptions.h"
#include "midi/system/midi_output_device.h"
#include "midi/system/win_midi_sys.h"
#include "midi/system/windows_midi_in_device.h"
#include "platform/display/control_commands.h"
#include "platform/midi/test_ports.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

using platform::RunCommand;
using platform::TestPorts;

namespace {

class MIDISysTest : public testing::Test {
protected:
    void SetUp() override {
        setenv("VELLOMAR_MIDI", "test", 1);
        TestPorts::Get().SetPlugged(true);
        RunCommand("midisent");
    }
    // What left for an output, without the times.
    std::string TakeSent() {
        std::string sent = RunCommand("midisent");
        std::string bytes;
        // Each line is cut at its first space, so the port stays: "12 1 90 3C 50" gives " 1 90 3C
        // 50,". The line with "ok" ends the loop.
        for (size_t at = 0; sent.compare(at, 2, "ok") != 0; at = sent.find('\n', at) + 1)
            bytes +=
                sent.substr(sent.find(' ', at), sent.find('\n', at) - sent.find(' ', at)) + ',';
        return bytes;
    }
    WinMIDISys system_;
};

std::vector<String> GetNames(MIDISys& system) {
    std::vector<String> names;
    for (const MIDISys::OutputEntry& output : system.GetOutputs())
        names.push_back(output.name);
    return names;
}

struct Listener : MIDIInCallback {
    std::vector<uint32_t> heard;
    void OnMIDIIn(WindowsMIDIInDevice&, ShortMessage message, uint32_t) override {
        heard.push_back(message);
    }
};

} // namespace

TEST_F(MIDISysTest, PutsTheSamplePlayerFirst) {
    EXPECT_EQ(GetNames(system_), (std::vector<String>{u"Vellomar Synthesiser", u"Test Module"}));
    // Listed as output 0, it moves the other two up by one, so port 2 below is the test module.
    system_.SetSamplePlayer([] { return std::make_unique<MIDIOutputDevice>(); });
    EXPECT_EQ(GetNames(system_),
              (std::vector<String>{u"Sampler Player", u"Vellomar Synthesiser", u"Test Module"}));
    system_.SetLatencyFinder([](int port) { return 10 * port; });
    std::vector<std::unique_ptr<MIDIOutputDevice>> devices;
    system_.OpenDevices({2, 0}, devices);
    ASSERT_EQ(devices.size(), 3u);
    EXPECT_EQ(devices[1], nullptr);
    ASSERT_TRUE(devices[0] && devices[2]);
    EXPECT_EQ(devices[2]->GetLatency(), 20);
}

TEST_F(MIDISysTest, OpensWhatItCan) {
    std::vector<std::unique_ptr<MIDIOutputDevice>> devices;
    const auto open = [&](const std::vector<int>& ports) {
        try {
            system_.OpenDevices(ports, devices);
        } catch (const MIDIException& error) {
            return error.GetCode();
        }
        return 0;
    };
    // A port that is missing doesn't keep the others closed: the error is reported, but port 1 is
    // open all the same.
    EXPECT_EQ(open({7, 1}), static_cast<int>(OpenResult::NoSuchOutput));
    EXPECT_TRUE(devices[1]);
    TestPorts::Get().SetPlugged(false); // the list doesn't know yet
    EXPECT_EQ(open({0, 1}), static_cast<int>(OpenResult::Failed));
    // When nothing opens, the list is left empty instead of holding null entries.
    EXPECT_TRUE(devices.empty());
    EXPECT_THROW(system_.OpenOutputOrThrow(1), MIDIException);
}

TEST_F(MIDISysTest, SendsShortAndLongMessages) {
    std::unique_ptr<MIDIOutputDevice> device = system_.OpenOutputOrThrow(1);
    device->SendShortMessage(0x50'3c'90);
    const uint8_t reset[] = {0x7e, 0x7f, 9, 1, 0xf7};
    device->SendSysEx(reset, false);
    // With true, the bytes go out as they are, as the rest of a longer message; with false, F0 is
    // put in front.
    device->SendSysEx(std::span(reset).subspan(3), true);
    // A program change has two bytes, so the empty third one isn't sent.
    device->SendShortMessage(0x05'c1);
    device = nullptr; // waits until all has left
    EXPECT_EQ(TakeSent(), " 1 90 3C 50, 1 F0 7E 7F 09 01 F7, 1 01 F7, 1 C1 05,");

    device = system_.OpenOutputOrThrow(1);
    TestPorts::Get().SetPlugged(false);
    try {
        device->SendShortMessage(0x50'3c'90);
        FAIL();
    } catch (const InterruptMIDIException& error) {
        EXPECT_EQ(error.GetCode(), InterruptMIDIException::kDeviceHasGone);
    }
}

TEST_F(MIDISysTest, InputsHearNoClocks) {
    ASSERT_EQ(system_.ListInputs().size(), 1u);
    Listener listener;
    const std::unique_ptr<WindowsMIDIInDevice> input = system_.OpenInput(0, listener);
    input->Start();
    for (const char* command : {"midi F8", "midi FE", "midi FA", "midi 90 3C 64"})
        RunCommand(command);
    input->Stop();
    RunCommand("midi 90 3C 00");
    // Clock (F8) and active sensing (FE) are dropped, the start message passes, and nothing
    // arrives after Stop.
    EXPECT_EQ(listener.heard, (std::vector<uint32_t>{0xfa, 0x64'3c'90}));
    EXPECT_THROW(system_.OpenInput(1, listener), MIDIException);
}
