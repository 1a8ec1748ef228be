/*
 * Checks the MIDI calls against test ports in place of real devices: names, pace of sending,
 * unplugging and input. SetUp puts the shared TestPorts into a known state, since one test pulls
 * the plug and sent messages would otherwise stay for the next. Output is read back through the
 * midisent command and input comes in through the midi command. OnOutput and OnInput are the
 * callbacks that note what the ports report.
 */
#include "platform/display/control_commands.h"
#include "platform/midi.h"
#include "platform/midi/midi_ports.h"
#include "platform/midi/test_ports.h"
#include "platform/time.h"

#include <gtest/gtest.h>

#include <atomic>
#include <sstream>
#include <string>
#include <vector>

using namespace platform;

namespace {

class MidiPortsTest : public testing::Test {
protected:
    void SetUp() override {
        // Set before anything asks for ports, so that the test ports are the ones found.
        setenv("VELLOMAR_MIDI", "test", 1);
        TestPorts::Get().SetPlugged(true);
        // The synthesiser and the test module.
        ASSERT_EQ(midiOutGetNumDevs(), 2u);
        TestPorts::Get().TakeSent();
    }
};

// Atomic because a callback may run on another thread than the test.
std::atomic<int> doneCount = 0;

void OnOutput(HMIDIOUT output, UINT message, DWORD_PTR, DWORD_PTR header, DWORD_PTR) {
    if (message != MOM_DONE) return;
    // The header can be given back from within the callback, since its data has been sent by then.
    EXPECT_EQ(midiOutUnprepareHeader(output, reinterpret_cast<MIDIHDR*>(header), sizeof(MIDIHDR)),
              MMSYSERR_NOERROR);
    ++doneCount;
}

std::vector<DWORD_PTR> received;

void OnInput(HMIDIIN, UINT kind, DWORD_PTR instance, DWORD_PTR message, DWORD_PTR time) {
    // Each message adds four values, so the first one fills places 0 to 3.
    received.insert(received.end(), {kind, instance, message, time});
}

// The lines of midisent without their times, and the times.
struct Sent {
    std::vector<std::string> messages;
    std::vector<int> times;
};
Sent TakeSent() {
    Sent sent;
    std::istringstream lines(RunCommand("midisent"));
    for (std::string line; std::getline(lines, line) && line != "ok";) {
        // A line such as "120 1 90 3C 50" splits into the time 120 and the message "1 90 3C 50",
        // which starts with the port.
        const size_t gap = line.find(' ');
        sent.times.push_back(std::stoi(line.substr(0, gap)));
        sent.messages.push_back(line.substr(gap + 1));
    }
    return sent;
}

} // namespace

TEST_F(MidiPortsTest, ListsItsSynthesiserFirst) {
    MIDIOUTCAPS output;
    MIDIINCAPS input;
    ASSERT_EQ(midiOutGetDevCaps(0, &output, sizeof output), MMSYSERR_NOERROR);
    EXPECT_EQ(std::u16string(output.szPname), u"Vellomar Synthesiser");
    ASSERT_EQ(midiOutGetDevCaps(1, &output, sizeof output), MMSYSERR_NOERROR);
    EXPECT_EQ(std::u16string(output.szPname), u"Test Module");
    EXPECT_EQ(midiOutGetDevCaps(2, &output, sizeof output), MMSYSERR_BADDEVICEID);
    ASSERT_EQ(midiInGetNumDevs(), 1u);
    ASSERT_EQ(midiInGetDevCaps(0, &input, sizeof input), MMSYSERR_NOERROR);
    EXPECT_EQ(std::u16string(input.szPname), u"Test Keyboard");

    const std::vector<MidiPorts::Port> ports = {
        {"Alpha", "MIDI 1"}, {"Beta", "MIDI 1"}, {"Beta", "MIDI 2"}};
    // Two ports are called MIDI 1, so these get their device in front. MIDI 2 is unique and stays
    // short.
    EXPECT_EQ(GetPortNames(ports),
              (std::vector<std::u16string>{u"Alpha MIDI 1", u"Beta MIDI 1", u"MIDI 2"}));
}

TEST_F(MidiPortsTest, LongMessagesLeaveAtThePaceOfACable) {
    HMIDIOUT output = nullptr;
    const auto callback = reinterpret_cast<DWORD_PTR>(&OnOutput);
    ASSERT_EQ(midiOutOpen(&output, 1, callback, 0, CALLBACK_FUNCTION), MMSYSERR_NOERROR);
    std::string bytes(600, 1);
    bytes.front() = '\xf0';
    bytes.back() = '\xf7';
    MIDIHDR header{};
    header.lpData = bytes.data();
    header.dwBufferLength = header.dwBytesRecorded = 600;
    EXPECT_EQ(midiOutLongMsg(output, &header, sizeof header), MIDIERR_UNPREPARED);
    ASSERT_EQ(midiOutPrepareHeader(output, &header, sizeof header), MMSYSERR_NOERROR);
    doneCount = 0;
    const DWORD start = timeGetTime();
    ASSERT_EQ(midiOutLongMsg(output, &header, sizeof header), MMSYSERR_NOERROR);
    // The status byte is the lowest: 90, then 3C, then 50. The message has to queue behind the
    // long one.
    EXPECT_EQ(midiOutShortMsg(output, 0x50'3c'90), MMSYSERR_NOERROR); // not in the middle of it
    // The 600 bytes need about 192 ms on a cable, so less than 150 shows that both calls returned
    // at once.
    EXPECT_LT(timeGetTime() - start, 150u);                           // nobody waited for the cable
    // After closing nothing is outstanding: the long message is reported done and the note has
    // been sent.
    EXPECT_EQ(midiOutClose(output), MMSYSERR_NOERROR);
    EXPECT_EQ(doneCount, 1);

    const Sent sent = TakeSent();
    ASSERT_EQ(sent.messages.size(), 4u);
    // The long message leaves in parts of 256, 256 and 88 bytes. Each byte is a space and two
    // digits after the one digit of the port: 1 + 3 * 256 = 769 characters.
    EXPECT_EQ(sent.messages[0].size(), 1 + 3 * 256u);
    EXPECT_EQ(sent.messages[2].size(), 1 + 3 * 88u);
    EXPECT_EQ(sent.messages[3], "1 90 3C 50");
    // MIDI carries 31250 bits a second and ten bits a byte, so 256 bytes take 81.92 ms.
    EXPECT_GE(sent.times[1] - sent.times[0], 81); // 256 bytes
    EXPECT_GE(sent.times[2] - sent.times[1], 81);
}

TEST_F(MidiPortsTest, TellsThatAPortHasGone) {
    HMIDIOUT output = nullptr;
    ASSERT_EQ(midiOutOpen(&output, 1, 0, 0, 0), MMSYSERR_NOERROR);
    TestPorts::Get().SetPlugged(false);
    // The open handle turns invalid for sending but must still be closed without an error.
    EXPECT_EQ(midiOutShortMsg(output, 0x50'3c'90), MMSYSERR_INVALHANDLE);
    EXPECT_EQ(midiOutClose(output), MMSYSERR_NOERROR);
    EXPECT_EQ(midiOutOpen(&output, 1, 0, 0, 0), MMSYSERR_BADDEVICEID);
    EXPECT_EQ(midiOutGetNumDevs(), 1u);
}

TEST_F(MidiPortsTest, InputsHearTheKeyboardWhileTheyAreStarted) {
    ASSERT_EQ(midiInGetNumDevs(), 1u);
    HMIDIIN input = nullptr;
    const auto callback = reinterpret_cast<DWORD_PTR>(&OnInput);
    ASSERT_EQ(midiInOpen(&input, 0, callback, 7, CALLBACK_FUNCTION), MMSYSERR_NOERROR);
    received.clear();
    // The input is open but not started: the command succeeds and nobody hears the note.
    EXPECT_EQ(RunCommand("midi 90 3C 64"), "ok\n");
    EXPECT_TRUE(received.empty());
    midiInStart(input);
    const DWORD start = timeGetTime();
    Sleep(20);
    EXPECT_EQ(RunCommand("midi 90 3C 64"), "ok\n");
    const DWORD end = timeGetTime();
    midiInStop(input);
    RunCommand("midi 80 3C 00");
    ASSERT_EQ(received.size(), 4u);
    EXPECT_EQ(received[0], MIM_DATA);
    EXPECT_EQ(received[1], 7u);
    EXPECT_EQ(received[2], 0x64'3c'90u);
    EXPECT_GE(received[3], 20u);
    // Times count from midiInStart. Since start is read just after it, the stamp may be a little
    // larger than the difference, hence the 1.
    EXPECT_LE(received[3], end - start + 1);
    EXPECT_EQ(midiInClose(input), MMSYSERR_NOERROR);
    // No bytes, a first byte that is no status, no hexadecimal number, one byte too many and a
    // value above FF.
    for (const char* wrong :
         {"midi", "midi 3C", "midi 90 3C zz", "midi 90 3C 64 00", "midi 190 3C"})
        EXPECT_NE(RunCommand(wrong), "ok\n") << wrong;
}
