/*
 * Measures how the streamer sends a block of dense notes to fake devices, in two ways.
 * SendSemiquaver moves a clock of its own from one due time to the next and times the Tick calls
 * alone. PlayInTime uses the real clock, loads the processor with other threads and compares the
 * times recorded by the device with an even grid. Both go through Prepare, which fills the block,
 * opens the device and starts the streamer.
 */
#include <benchmark/benchmark.h>

#include "gui/application/gui_timer.h"
#include "midi/fake_devices.h"
#include "midi/streamer/midi_device_streamer.h"
#include "support/idle_player.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <thread>

namespace {

constexpr int kStaves = 40;
constexpr int kSteps = 192;          // semiquavers
constexpr uint32_t kTempo = 333'333; // 180 crotchets a minute

// Claims to be playing throughout. The flag is atomic, so it may be set on one thread while
// PlayInTime waits for it on another.
struct Player : IdlePlayer {
    std::atomic<bool> isOver = false;
    PlayerState GetState() const override { return PlayerState::Playing; }
    void OnBlockPlayed(const EventBlock::Label&) override { isOver = true; }
};

// Every stave ends a note and begins the next with each semiquaver.
void FillBlock(EventBlock& block) {
    MIDIEvent tempo(0, -1, 0);
    tempo.SetTempo(kTempo);
    block.AppendEvent(tempo, 0);
    for (int step = 0; step < kSteps; ++step)
        for (int stave = 0; stave < kStaves; ++stave)
            for (const int velocity : {0, 90}) {
                // Velocity 0 ends the key that the step before began: step 0 begins 41, step 1
                // ends 41 and begins 42. After twelve steps the keys come round again.
                const int key = 40 + (step + (velocity > 0)) % 12;
                MIDIEvent note(0, stave, PackMessage(kNoteOn | stave % 16, key, velocity));
                note.patch = {static_cast<uint8_t>(stave % 16), 0, 0};
                // Times are counted from the event before, so just the first event of a step moves
                // on, by 64. The other 79 fall at the same moment.
                block.AppendEvent(note, stave == 0 && velocity == 0 ? 64 : 0);
            }
}

void Prepare(MIDIDeviceStreamer& streamer, EventBlock& block) {
    FillBlock(block);
    streamer.OpenDevices({0});
    for (int stave = 0; stave < kStaves; ++stave)
        streamer.SetStaveMute(stave, StaveOutput::Sounds);
    streamer.PrepareToPlay(true, {}, 100);
    streamer.SubmitBlock(block);
    streamer.Start();
}

// The clock that both the fake device and the streamer read in SendSemiquaver, which alone moves
// it.
StreamTime testTime = 0;

// All that forty staves of semiquavers send at a time.
void SendSemiquaver(benchmark::State& state) {
    MIDISys::Set(std::make_unique<FakeDevices>(1, [] { return testTime; }));
    Player player;
    MIDIDeviceStreamer streamer(player, [] { return testTime; });
    EventBlock block;
    StreamTime next = 0;
    int left = 0;
    for (auto _ : state) {
        // Zero at first, so the first pass prepares a block. Each block then serves 192 passes,
        // one for each step, before it is started again outside the timing.
        if (left-- == 0) {
            state.PauseTiming();
            streamer.Stop(false);
            Prepare(streamer, block);
            next = streamer.Tick();
            left = kSteps - 1;
            state.ResumeTiming();
        }
        // Jumps straight to the time at which Tick asked to be called again, so nothing waits.
        testTime = next;
        next = streamer.Tick();
    }
}
BENCHMARK(SendSemiquaver)->Unit(benchmark::kMicrosecond);

// How late messages leave while other threads are busy, as when the score scrolls.
void PlayInTime(benchmark::State& state) {
    std::vector<double> lateness; // ms
    for (auto _ : state) {
        auto made = std::make_unique<FakeDevices>(1, PlaybackThread::Now);
        // MIDISys takes ownership below, so a reference is kept for reading what was sent.
        FakeDevices& devices = *made;
        // Room for 23,040 messages, more than the 15,360 notes in the block, so that the list need
        // not grow while it plays.
        devices.sent.reserve(kStaves * kSteps * 3);
        MIDISys::Set(std::move(made));
        Player player;
        MIDIDeviceStreamer streamer(player);
        EventBlock block;
        const StreamTime start = PlaybackThread::Now();
        Prepare(streamer, block);
        std::vector<std::jthread> painters;
        for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
            painters.emplace_back([](const std::stop_token& stop) {
                for (int i = 0; !stop.stop_requested(); ++i)
                    benchmark::DoNotOptimize(i);
            });
        // The block lasts 192 steps of about 83 ms, so this takes some 16 s.
        while (!player.isOver) {
            SleepMs(16);
            streamer.GetNotifications().Deliver();
        }
        // Destroying a jthread asks it to stop and joins it, so the painters are gone before the
        // results are read.
        painters.clear();
        StreamTime first = 0;
        for (const FakeDevices::Sent& each : devices.sent) {
            if (!each.IsNoteOn() && !each.IsNoteOff()) continue;
            constexpr double kStep = kTempo / 4.0;
            if (!first) first = start + static_cast<StreamTime>(kStep);
            const double late = each.time - first;
            // Takes off the whole steps that have passed: 170,000 µs is 2.04 steps, which leaves
            // 3.3 ms. The 0.1 lets a message up to a tenth of a step early count as slightly
            // early, not as nearly a whole step late.
            lateness.push_back((late - std::floor(late / kStep + 0.1) * kStep) / 1000);
        }
        streamer.Stop(false);
    }
    // The percentiles and the worst value are read by position, so the list has to be in order.
    std::ranges::sort(lateness);
    state.counters["p50_ms"] = lateness[lateness.size() / 2];
    state.counters["p99_ms"] = lateness[lateness.size() * 99 / 100];
    state.counters["worst_ms"] = lateness.back();
}
BENCHMARK(PlayInTime)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
