/*
 * Tests how the streamer sends blocks of MIDI events to devices in time, with no thread and no
 * real clock. The streamer and the fake devices both read testTime, which RunUntil moves from one
 * Tick to the next. What was sent is read from the fake devices; what the player is told waits
 * until Deliver and comes back as text. Each test calls UseDevices before it touches the streamer,
 * and most then call Play. Expected times rest on 256 ticks to a quarter note and 120 quarter
 * notes a minute, so 64 ticks last 125 ms.
 */
#include "midi/streamer/midi_device_streamer.h"

#include "gui/application/gui_timer.h"
#include "midi/fake_devices.h"
#include "midi/system/system_equipment.h"
#include "playback/player/play_output_listener.h"
#include "score/signatures/meter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>
#include <sstream>

namespace {

// In microseconds, while the fake devices and RunUntil count milliseconds from the start that
// UseDevices sets.
StreamTime testTime = 0;

// Turns each call into a line of text, so that one comparison checks the calls, their values and
// their order.
struct Player : PlayOutputListener {
    std::ostringstream heard;
    PlayerState state = PlayerState::Playing;
    PlayerState GetState() const override { return state; }
    void OnBlockPlayed(const EventBlock::Label& block) override {
        heard << "block " << block.number << '\n';
    }
    void OnPosition(int playedBar, int bar, int position, bool isLate) override {
        heard << "at " << playedBar << ' ' << bar << ' ' << position << (isLate ? " late\n" : "\n");
    }
    void OnEndOfRange() override { heard << "end\n"; }
    void OnTimeCode(int64_t time, bool) override { heard << "time " << time << '\n'; }
    void ReportTempo(float tempo) override { heard << "tempo " << tempo << '\n'; }
    void OnStaveLevel(int stave, int level) override {
        heard << "level " << stave << ' ' << level << '\n';
    }
    void OnBarStart(int32_t value) override { heard << "bar start " << value << '\n'; }
    void OnBarEnd(int32_t value) override { heard << "bar end " << value << '\n'; }
    std::string TakeHeard() {
        const std::string text = heard.str();
        heard.str("");
        return text;
    }
};

class StreamerTest : public testing::Test {
protected:
    // Can be called again within a test for a fresh start: it sets the clock back and replaces
    // both the devices and the streamer. The new devices must be in place before the streamer
    // opens them.
    void UseDevices(int count, std::vector<int> latencies = {}) {
        streamer_ = nullptr; // before its devices
        testTime = 1'000'000'000;
        // 1'000'000'000 microseconds are 1'000'000 ms, so the times in sent begin at 0.
        auto made =
            std::make_unique<FakeDevices>(count, [] { return testTime / 1000 - 1'000'000; });
        // MIDISys takes ownership below; this pointer is good until the next Set.
        devices_ = made.get();
        if (!latencies.empty())
            made->SetLatencyFinder([latencies](int port) { return latencies[port]; });
        MIDISys::Set(std::move(made));
        streamer_ = std::make_unique<MIDIDeviceStreamer>(player_, [] { return testTime; });
        std::vector<int32_t> ports(count);
        for (int i = 0; i < count; ++i)
            ports[i] = i;
        streamer_->OpenDevices(ports);
        // Covers the highest stave that a test uses, which is 39.
        for (int stave = 0; stave < 40; ++stave)
            streamer_->SetStaveMute(stave, StaveOutput::Sounds);
    }
    void TearDown() override {
        streamer_ = nullptr;
        MIDISys::Set(nullptr);
    }

    // Lets time pass as the thread would.
    void RunUntil(int64_t milliseconds) {
        const StreamTime end = 1'000'000'000 + milliseconds * 1000;
        // Tick does what is due and returns when it wants to be called again. A time that has
        // already passed must not turn the clock back, hence the max. Something due exactly at the
        // end is still done.
        for (StreamTime next = streamer_->Tick(); next <= end; next = streamer_->Tick())
            testTime = std::max(testTime, next);
        testTime = end;
    }
    std::string Deliver() {
        streamer_->GetNotifications().Deliver();
        return player_.TakeHeard();
    }
    // The order matters to the caller too: the streamer works on the block itself and empties it,
    // so the block must outlive the playing.
    void Play(EventBlock& block, int speed = 100, std::optional<uint32_t> end = {}) {
        streamer_->PrepareToPlay(true, end, speed);
        streamer_->SubmitBlock(block);
        streamer_->Start();
    }

    Player player_;
    FakeDevices* devices_ = nullptr;
    std::unique_ptr<MIDIDeviceStreamer> streamer_;
};

// A velocity of 0 makes the event that ends the note. Channels repeat after 16 staves, so staves
// 0, 16 and 32 share channel 0; the program is one above the stave's number.
MIDIEvent Note(int key, int velocity, int stave = 0, int port = 0) {
    MIDIEvent event(0, stave, PackMessage(kNoteOn | stave % 16, key, velocity));
    event.port = port;
    event.patch = {static_cast<uint8_t>(stave + 1), 0, 0};
    return event;
}

std::vector<int64_t> NoteTimes(const std::vector<FakeDevices::Sent>& sent) {
    std::vector<int64_t> times;
    for (const FakeDevices::Sent& each : sent)
        if (each.IsNoteOn()) times.push_back(each.time);
    return times;
}

} // namespace

TEST_F(StreamerTest, PlaysEventsInTheirTime) {
    // 96 of 256 ticks at 500 ms a quarter note are 187.5 ms, cut to 187; at half speed they take
    // 375.
    for (const auto& [speed, third] : {std::pair{100, 187}, {50, 375}}) {
        UseDevices(1);
        EventBlock block;
        block.AppendEvent(Note(60, 100), 0);
        block.AppendEvent(Note(64, 100), 0);
        block.AppendEvent(Note(67, 100), 96);
        block.label.number = 7;
        Play(block, speed);
        RunUntil(1000);
        EXPECT_EQ(NoteTimes(devices_->sent), (std::vector<int64_t>{0, 0, third}));
        EXPECT_NE(Deliver().find("block 7\n"), std::string::npos);
        // A block that was played comes back empty, ready to be filled again.
        EXPECT_TRUE(block.IsEmpty());
    }
}

TEST_F(StreamerTest, RoundingDoesNotAddUp) {
    UseDevices(1);
    std::array<EventBlock, 2> blocks;
    MIDIEvent tempo(0, -1, 0);
    // A quarter note of 333333 microseconds makes 64 ticks last 83.333 ms. Cutting each step to 83
    // ms would bring the last of 3000 notes a whole second early, far outside the 4 ms allowed.
    // The second block has no tempo of its own and must carry on with this one.
    tempo.SetTempo(333'333); // 180 quarter notes a minute
    blocks[0].AppendEvent(tempo, 0);
    for (int i = 0; i < 3000; ++i)
        blocks[i / 1500].AppendEvent(Note(60, 100), 64);
    Play(blocks[0]);
    streamer_->SubmitBlock(blocks[1]);
    RunUntil(260'000);
    EXPECT_NEAR(static_cast<double>(NoteTimes(devices_->sent).back()), 250'000, 4);
}

TEST_F(StreamerTest, DevicesSoundTogether) {
    // The slower device needs 60 ms and the other 20, so the slower one is sent its note at 0 and
    // the other at 40. Both are then heard at 60.
    UseDevices(2, {20, 60});
    EventBlock block;
    block.AppendEvent(Note(60, 100, 3, 0), 0);
    block.AppendEvent(Note(62, 100, 4, 1), 0);
    Play(block);
    RunUntil(50);
    ASSERT_EQ(devices_->sent.size(), 8u);
    // Both halves of the bank and the program go before the first note on a channel. Program 5
    // comes from stave 4 in Note.
    const ShortMessage wanted[] = {PackMessage(0xb4, 0), PackMessage(0xb4, 32),
                                   PackMessage(0xc4, 5), PackMessage(0x94, 62, 100)};
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(devices_->sent[i].time, 0);
        EXPECT_EQ(devices_->sent[i].device, 1);
        EXPECT_EQ(devices_->sent[i].message, wanted[i]);
        EXPECT_EQ(devices_->sent[i + 4].time, 40);
        EXPECT_EQ(devices_->sent[i + 4].device, 0);
    }
    EXPECT_EQ(Deliver().find("level"), std::string::npos); // not heard yet
    RunUntil(60);
    const std::string heard = Deliver();
    // The player hears of position and levels when the sound comes out, not when it is sent. A
    // velocity of 100 gives 78, since 100 * 100 / 127 is 78.7.
    EXPECT_EQ(heard, "at 0 0 0\nlevel 3 78\nlevel 4 78\n");
}

// Forty staves on two devices, and somebody who pauses, mutes and stops at odd times.
TEST_F(StreamerTest, EveryNoteEndsAndEveryPedalComesUp) {
    // A fixed seed, so a failing round comes back in the next run.
    std::mt19937 random(5);
    for (int round = 0; round < 60; ++round) {
        UseDevices(2, {20, 60});
        std::array<EventBlock, 10> blocks;
        streamer_->PrepareToPlay(true, {}, 100);
        for (EventBlock& block : blocks) {
            for (int step = 0; step < 8; ++step)
                for (int stave = 0; stave < 40; ++stave) {
                    // Steps 4 to 7 repeat the keys of steps 0 to 3, so each note that begins in a
                    // block also ends in it. The same goes for the pedal, down in step 1 and up in
                    // step 5.
                    const int key = 40 + step % 4 * 2 + stave;
                    MIDIEvent pedal = Note(kPedalController, step == 1 ? 127 : 0, stave, stave % 2);
                    // Changes the kind of message and leaves channel, controller and value as Note
                    // packed them.
                    pedal.message += kControlChange - kNoteOn;
                    if (step % 4 == 1) block.AppendEvent(pedal, 0);
                    // Just stave 0 moves time on, so all staves play a step together. A block
                    // lasts 8 * 13 = 104 ticks, about 203 ms, and the ten together about two
                    // seconds.
                    if (step >= 4)
                        block.AppendEvent(Note(key, 0, stave, stave % 2), stave ? 0 : 13);
                    else
                        block.AppendEvent(Note(key, 90, stave, stave % 2), stave ? 0 : 13);
                }
            streamer_->SubmitBlock(block);
        }
        streamer_->Start();
        int64_t time = 0;
        for (int i = 0; i < 12; ++i) {
            // At most 119 ms a turn, so the last action comes before 1.5 seconds, while music is
            // normally still left.
            RunUntil(time += random() % 120);
            const int stave = random() % 40;
            switch (random() % 5) {
            case 0:
                streamer_->Pause();
                break;
            case 1:
                streamer_->Start();
                break;
            case 2:
                streamer_->SetStaveMute(stave, StaveOutput::Silent);
                break;
            case 3:
                streamer_->SetStaveMute(stave, StaveOutput::Sounds);
                break;
            case 4:
                streamer_->SetSpeed(50 + random() % 100);
                break;
            }
        }
        // Half of the rounds are cut short; the others go on from a possible pause and play to the
        // end. At the slowest speed of 50 the music needs about four seconds, so 20 are plenty.
        if (round % 2)
            streamer_->Stop(true);
        else
            streamer_->Start();
        RunUntil(time + 20'000);
        // Holds the last known state for each device, channel and key. Keys of pedals keep the
        // whole status byte and those of notes just the channel, so the two cannot be mixed up.
        std::map<std::pair<int, ShortMessage>, bool> isSounding;
        int notes = 0;
        for (const FakeDevices::Sent& each : devices_->sent) {
            const ShortMessage key = (each.message & 0xff00) | (each.message & 15);
            if (each.IsNoteOn() || each.IsNoteOff())
                isSounding[{each.device, key}] = each.IsNoteOn();
            if (IsPedal(each.message))
                isSounding[{each.device, each.message & 0xffff}] = each.message >> 16 > 0;
            notes += each.IsNoteOn();
        }
        // Without this a round that played nothing would pass.
        EXPECT_GT(notes, 40);
        for (const auto& [key, sounds] : isSounding)
            ASSERT_FALSE(sounds) << "round " << round << ", device " << key.first << ", key "
                                 << (key.second >> 8);
    }
}

// A minim of one hand, and a crotchet of the other on the same key.
TEST_F(StreamerTest, NotesThatShareAKeyEndTogether) {
    // Plays both notes with one stave muted, or none, and returns the times of the note ends. The
    // mute comes before Start, so the muted note never begins.
    const auto findEnds = [&](std::optional<int> muted) {
        UseDevices(1);
        EventBlock block;
        const auto add = [&](int stave, int velocity, int delta) {
            MIDIEvent event(0, stave, PackMessage(kNoteOn, 60, velocity));
            event.isExpressive = true;
            block.AppendEvent(event, delta);
        };
        add(0, 90, 0);
        add(1, 90, 0);
        add(1, 0, 256);
        add(0, 0, 256);
        streamer_->PrepareToPlay(true, {}, 100);
        streamer_->SubmitBlock(block);
        if (muted) streamer_->SetStaveMute(*muted, StaveOutput::Silent);
        streamer_->Start();
        RunUntil(2000);
        std::vector<int64_t> ends;
        for (const FakeDevices::Sent& each : devices_->sent)
            if (each.IsNoteOff()) ends.push_back(each.time);
        return ends;
    };
    // The crotchet is over at 500 ms, but ending it then would cut off the minim on the same key.
    // Its end waits until 1000.
    EXPECT_EQ(findEnds({}), (std::vector<int64_t>{1000, 1000}));
    EXPECT_EQ(findEnds(0), (std::vector<int64_t>{500})); // a hand that is silent holds no key
    EXPECT_EQ(findEnds(1), (std::vector<int64_t>{1000}));
}

TEST_F(StreamerTest, GoesOnAfterAPauseAndAtAnotherSpeed) {
    UseDevices(1);
    EventBlock block;
    for (int i = 0; i < 4; ++i)
        block.AppendEvent(Note(60, 100), i ? 256 : 0);
    Play(block);
    RunUntil(400);
    // 400 ms at 500 ms for 256 ticks are 204.8 ticks.
    const int32_t ticks = streamer_->TicksAt(PreciseTime());
    EXPECT_NEAR(ticks, 205, 3);
    streamer_->Pause();
    RunUntil(1000);
    streamer_->Start(); // 100 ms before the second note
    RunUntil(1350);     // and 250 before the third
    streamer_->SetSpeed(50);
    RunUntil(9000);
    // The second note was due at 500, 100 ms after the pause began, so it comes at 1100. At 1350
    // the third is 250 ms away, which half speed stretches to 500, hence 1850. The last follows
    // after a doubled quarter note of 1000 ms.
    EXPECT_EQ(NoteTimes(devices_->sent), (std::vector<int64_t>{0, 1100, 1850, 2850}));
    EXPECT_NE(Deliver().find("tempo 60\n"), std::string::npos);
}

TEST_F(StreamerTest, PedalsDoNotHoldNotesThroughAPause) {
    UseDevices(1);
    EventBlock block;
    MIDIEvent pedal(0, 0, PackMessage(kControlChange, 64, 127));
    block.AppendEvent(pedal, 0);
    block.AppendEvent(Note(60, 100), 0);
    block.AppendEvent(Note(60, 0), 256);
    Play(block);
    RunUntil(100);
    // Clears the list, so that the front message below is the first one that Pause sends; the same
    // trick serves for Start.
    devices_->TakeSent();
    streamer_->Pause();
    EXPECT_EQ(devices_->TakeSent().front().message, PackMessage(kControlChange, 64, 0));
    streamer_->Start();
    // The written pedal is still down at this point of the music, so it has to be pressed again
    // before the notes go on.
    EXPECT_EQ(devices_->TakeSent().front().message, PackMessage(kControlChange, 64, 127));
}

// The right hand goes on, on the same channel, and the left hand's pedal comes up in its time.
TEST_F(StreamerTest, AStaveThatFallsSilentEndsWhatIsItsOwn) {
    UseDevices(1);
    EventBlock block;
    const auto add = [&](int stave, ShortMessage message, int delta) {
        MIDIEvent event(0, stave, message);
        event.isExpressive = true;
        block.AppendEvent(event, delta);
    };
    add(1, PackMessage(kControlChange, 64, 127), 0);
    add(0, PackMessage(kNoteOn, 72, 90), 0);
    add(1, PackMessage(kNoteOn, 48, 90), 0);
    // At 500 ms the pedal comes up and goes down again at once. By then stave 1 is silent, so just
    // the first of the two may be sent.
    add(1, PackMessage(kControlChange, 64, 0), 256);
    add(1, PackMessage(kControlChange, 64, 127), 0);
    add(0, PackMessage(kNoteOff, 72), 0);
    Play(block);
    RunUntil(100);
    devices_->TakeSent();
    streamer_->SetStaveMute(1, StaveOutput::Silent);
    streamer_->SetStaveMute(1, StaveOutput::Silent); // as each move of a fader does
    const std::vector<FakeDevices::Sent> atOnce = devices_->TakeSent();
    // Just the note of stave 1 ends. The pedal stays down because stave 0 still sounds on the
    // channel, and the second mute has nothing left to end.
    ASSERT_EQ(atOnce.size(), 1u);
    EXPECT_EQ(atOnce[0].message, PackMessage(kNoteOff, 48));
    RunUntil(1000);
    const std::vector<FakeDevices::Sent> later = devices_->TakeSent();
    ASSERT_EQ(later.size(), 2u);
    EXPECT_EQ(later[0].message, PackMessage(kControlChange, 64, 0));
    EXPECT_EQ(later[1].message, PackMessage(kNoteOff, 72));
}

TEST_F(StreamerTest, OthersPlayOnWhenADeviceGoes) {
    UseDevices(2);
    EventBlock block;
    for (int i = 0; i < 6; ++i)
        block.AppendEvent(Note(60 + i, 100, i % 2, i % 2), 64);
    Play(block);
    RunUntil(200);
    devices_->errors[0] = InterruptMIDIException::kDeviceHasGone;
    RunUntil(2000);
    // Notes are due every 125 ms, in turn on device 0 and 1. Device 0 fails after its first, so
    // those at 375 and 625 are missing.
    EXPECT_EQ(NoteTimes(devices_->sent), (std::vector<int64_t>{125, 250, 500, 750}));
    EXPECT_EQ(Deliver().find("end"), std::string::npos);
    // The streamer lets go of the first block before another set of devices comes.
    streamer_->Stop(true);
    streamer_->CloseDevices();

    // Any other failure ends the music.
    UseDevices(1);
    EventBlock next;
    next.AppendEvent(Note(60, 100), 0);
    devices_->errors[0] = InterruptMIDIException::kCallFailed;
    Play(next);
    RunUntil(10);
    EXPECT_NE(Deliver().find("end\n"), std::string::npos);
    streamer_->Stop(true);
    // Stop gives the block back empty even when the music broke off.
    EXPECT_TRUE(next.IsEmpty());
}

TEST_F(StreamerTest, TellsThePlayerWhatIsHeard) {
    UseDevices(1);
    EventBlock block;
    // Stave -1 marks events that belong to no stave.
    MIDIEvent bar(0, -1, 0), meter(0, -1, 0), code(0, -1, 0), end(0, -1, 0);
    bar.SetMarker(MetaType::BarStart, 3);
    Meter sixEight;
    sixEight.numerator = 6;
    sixEight.denominator = 8;
    meter.SetTimeSignature(sixEight);
    code.SetTimeCode(700'000'000'000);
    end.SetMarker(MetaType::BarEnd, 3);
    MIDIEvent note = Note(60, 100, 2);
    note.playedBar = 3;
    // The played bar and the written bar are told apart in the report, so they differ here.
    note.bar = 2;
    note.position = 128;
    MIDIEvent together = note;
    together.position = 129;
    for (const MIDIEvent& event : {bar, meter, code, note, together})
        block.AppendEvent(event, 0);
    block.AppendEvent(end, 10);
    // The tempo is told in beats of the meter: 120 quarter notes are 80 dotted ones in 6/8. The
    // second note is at the same moment as the first, so its position 129 is not reported.
    Play(block, 100, 900);
    RunUntil(30);
    EXPECT_EQ(Deliver(),
              "bar start 3\ntempo 80\ntime 700000000000\nat 3 2 128\nbar end 3\nblock 0\n"
              "level 2 78\n");

    // Late levels are of no use; a late position is told as such. The range ends in time.
    streamer_->SubmitBlock(block);
    // The block was submitted empty and is filled before the next Tick, which works because the
    // streamer uses the same object.
    block.AppendEvent(note, 10);
    for (int i = 0; i < 3; ++i)
        block.AppendEvent(note, 200);
    RunUntil(200);
    // The note sounded at about 39 ms, and the player is not told until 260.
    testTime += 60'000;
    EXPECT_EQ(Deliver(), "at 3 2 128 late\n");
    RunUntil(3000);
    // Two notes come from the first block. The four new ones would fall at about 39, 430, 820 and
    // 1211 ms, and the last lies beyond the range.
    EXPECT_EQ(NoteTimes(devices_->TakeSent()).size(), 5u);
    EXPECT_NE(Deliver().find("end\n"), std::string::npos);
}

TEST_F(StreamerTest, TellsWhichBarBeginsWhileAllRest) {
    UseDevices(1);
    EventBlock block;
    for (int bar = 0; bar < 4; ++bar) {
        MIDIEvent begin(0, -1, 0);
        begin.SetMarker(MetaType::Position, 0);
        begin.playedBar = begin.bar = bar;
        // Bars 0 and 1 begin at the same moment, so just bar 1 is reported. The others follow 5
        // ticks apart, about 10 ms.
        block.AppendEvent(begin, bar > 1 ? 5 : 0);
    }
    Play(block, 100, 900);
    RunUntil(30);
    EXPECT_EQ(Deliver(), "at 1 1 0\nat 2 2 0\nat 3 3 0\nblock 0\n");
}

TEST_F(StreamerTest, TakesBlocksBack) {
    UseDevices(1);
    std::array<EventBlock, 4> blocks;
    for (EventBlock& block : blocks)
        for (int i = 0; i < 2; ++i)
            block.AppendEvent(Note(60, 100), 64);
    Play(blocks[0]);
    for (int i = 1; i < 4; ++i)
        streamer_->SubmitBlock(blocks[i]);
    // The first note, due at 125, has sounded, so the first block is in use and the other three
    // are waiting.
    RunUntil(130);
    const PlayOutput::TakenBack taken = streamer_->TakeBackBlocks();
    EXPECT_EQ(taken.current, &blocks[0]);
    EXPECT_EQ(taken.count, 3);
    RunUntil(3000);
    // The block in use plays on to its end, which gives its second note at 250; the three that
    // were taken back stay silent.
    EXPECT_EQ(NoteTimes(devices_->sent).size(), 2u);
}

TEST_F(StreamerTest, ChoosesSoundsOnce) {
    UseDevices(1);
    const auto send = [&](ShortMessage message) { streamer_->SendToPort(message, 0); };
    for (const ShortMessage message :
         {PackMessage(0xb0, 0, 3), PackMessage(0xb0, 32, 1), PackMessage(0xc0, 5),
          PackMessage(0xb0, 0, 3), PackMessage(0xc0, 5), PackMessage(0xb0, 0, 255)})
        send(message);
    // Bank and program are sent once; repeating the same values sends nothing, and neither does
    // the last bank of 255, which is above the MIDI limit of 127.
    EXPECT_EQ(devices_->TakeSent().size(), 3u);
    for (const ShortMessage message :
         {PackMessage(0xb0, 0, 4), PackMessage(0xb0, 32, 1), PackMessage(0xc0, 5)})
        send(message); // the new bank needs them again
    // Values 1 and 5 are the same as before, but a device applies them to the bank chosen last, so
    // a new bank makes the streamer forget them.
    EXPECT_EQ(devices_->TakeSent().size(), 3u);

    // The mixer's sound goes before the written one, with the written bank.
    EventBlock block;
    block.AppendEvent(Note(60, 100, 0), 0);
    streamer_->PrepareToPlay(true, {}, 100);
    // Has a program but no bank, so the bank 0 of the note's own patch is used.
    streamer_->SetStaveSound(0, {40, MIDIPatch::kNoBank, MIDIPatch::kNoBank});
    streamer_->SetStaveMute(0, StaveOutput::Dimmed);
    streamer_->SubmitBlock(block);
    streamer_->Start();
    RunUntil(1);
    ASSERT_EQ(devices_->sent.size(), 4u);
    EXPECT_EQ(devices_->sent[0].message, PackMessage(0xb0, 0, 0));
    EXPECT_EQ(devices_->sent[2].message, PackMessage(0xc0, 40));
    // A dimmed stave plays at half the velocity, 50 in place of 100.
    EXPECT_EQ(devices_->sent[3].message, PackMessage(0x90, 60, 50));
}

TEST_F(StreamerTest, AuditionsEndByThemselves) {
    UseDevices(1);
    PlayOutput::AuditionNotes notes;
    notes.keys = {60, 64};
    notes.patch = {73, 0, 0};
    streamer_->Audition({0, 2}, notes);
    RunUntil(199);
    // Two messages for the bank, one for the program and two notes.
    EXPECT_EQ(devices_->TakeSent().size(), 5u); // bank, program, notes
    RunUntil(1000);
    ASSERT_EQ(devices_->sent.size(), 2u);
    EXPECT_EQ(devices_->sent[0].time, 200);
    EXPECT_TRUE(devices_->sent[0].IsNoteOff());

    // A device that finds sounds itself is told which one, also when the note ends.
    devices_->TakeSent();
    devices_->wantNotesWithSound = true;
    notes.staveIndex = 9;
    streamer_->Audition({0, 2}, notes);
    RunUntil(2000);
    // Two starts and two ends. No bank or program goes out, since the sound travels with each
    // note.
    ASSERT_EQ(devices_->sent.size(), 4u);
    for (const FakeDevices::Sent& each : devices_->sent)
        EXPECT_EQ(each.sound, (SoundRequest{2, 9, notes.patch}));
}

// Several staves can be on one channel of a device that finds sounds itself.
TEST_F(StreamerTest, FadersBelongToTheirStave) {
    constexpr int kStave = 9;
    UseDevices(1);
    for (const bool findsSounds : {false, true}) {
        devices_->wantNotesWithSound = findsSounds;
        streamer_->SetStaveVolume(kStave, 80, {0, 2});
        streamer_->SetStavePan(kStave, 127, {0, 2});
        const std::vector<FakeDevices::Sent> sent = devices_->TakeSent();
        ASSERT_EQ(sent.size(), 2u);
        // Controller 7 is the volume and 10 the pan. The second pass sends the same values again,
        // so faders are not held back as repeated banks are.
        EXPECT_EQ(sent[0].message, PackMessage(0xb2, 7, 80));
        EXPECT_EQ(sent[1].message, PackMessage(0xb2, 10, 127));
        // Checks both ways: a device that does not find sounds must get the plain message, with no
        // stave attached.
        for (const FakeDevices::Sent& each : sent)
            EXPECT_EQ(each.sound ? each.sound->staveIndex : -1, findsSounds ? kStave : -1);
    }
}

TEST_F(StreamerTest, LevelsFollowTheFaderOfTheStave) {
    for (const bool findsSounds : {false, true}) {
        UseDevices(1);
        devices_->wantNotesWithSound = findsSounds;
        constexpr int kStave = 2;
        constexpr int kHalf = 64;
        streamer_->SetStaveVolume(kStave, kHalf, {0, kStave});
        EventBlock block;
        block.AppendEvent(Note(60, 100, kStave), 0);
        Play(block);
        RunUntil(30);
        // 100 * 64 / 127 is 50.4, against 78 for the same note in the other tests.
        EXPECT_NE(Deliver().find("level 2 50\n"), std::string::npos) << findsSounds;
    }
}

TEST_F(StreamerTest, EndsNotesThatOthersBegan) {
    UseDevices(2);
    devices_->errors[0] = InterruptMIDIException::kDeviceHasGone;
    streamer_->ResetSounds();
    const auto isEnd = [](const FakeDevices::Sent& each) { return each.IsNoteOff(); };
    // Nobody played a note here, so the streamer sends an end for each of the 128 keys on all 16
    // channels, whatever it knows of. The device that has gone adds nothing and does not stop the
    // other.
    EXPECT_EQ(std::ranges::count_if(devices_->sent, isEnd), 16 * 128);
}

TEST_F(StreamerTest, TestsADevice) {
    UseDevices(1);
    // One bit for each channel, with bit 9 off, the drum channel of General MIDI.
    constexpr uint16_t kAllButDrums = 0xfdff;
    streamer_->TestDevice(0, {0, MIDIPatch::kNoBank, MIDIPatch::kNoBank}, kAllButDrums);
    int lowest = 127, highest = 0;
    std::map<int, int> channels;
    for (const FakeDevices::Sent& each : devices_->sent) {
        if (!each.IsNoteOn()) continue;
        lowest = std::min(lowest, static_cast<int>(each.message >> 8 & 127));
        highest = std::max(highest, static_cast<int>(each.message >> 8 & 127));
        ++channels[each.message & 15];
    }
    EXPECT_EQ(lowest, 60);
    EXPECT_EQ(highest, 72);
    EXPECT_EQ(channels.size(), 15u);
    EXPECT_FALSE(channels.contains(9));
    // The test leaves the streamer ready to play.
    EXPECT_TRUE(streamer_->AreDevicesOpen());
    EXPECT_THROW(streamer_->TestDevice(1, {}, 0), MIDIException);
}

TEST_F(StreamerTest, NotesFollowTheirDeviceToAnotherPlace) {
    UseDevices(2);
    SystemEquipment machine;
    EquipmentList& equipment = GetEquipment();
    const auto play = [&] {
        // Opens just the audible outputs by their ids, then finds out which device the note
        // reaches. Messages sent on opening are dropped first, so the note is the first in the
        // list.
        std::vector<int32_t> ports;
        for (const auto& output : equipment.GetOutputs())
            if (output->isAudible) ports.push_back(output->portId);
        streamer_->RebuildDeviceTable();
        streamer_->OpenDevices(ports);
        devices_->TakeSent();
        streamer_->SendToPort(PackMessage(kNoteOn, 60, 100), equipment.FindFirstAudible()->portId);
        return devices_->sent.at(0).device;
    };
    devices_->SetNames({u"A", u"B"});
    // The equipment is shared by the whole program, so it is emptied here and again at the end.
    equipment.Clear();
    equipment.Refresh(machine);
    equipment.GetOutputs()[1]->isAudible = true;
    EXPECT_EQ(play(), 1);
    devices_->SetNames({u"B", u"A"});
    // B has moved from place 1 to place 0, and its audible mark must move with it.
    equipment.CheckAgainstDevices(machine);
    EXPECT_EQ(play(), 0);
    equipment.Clear();
}
