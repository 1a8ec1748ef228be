#include <benchmark/benchmark.h>

#include "platform/synth/synthesiser.h"

#include <vector>

namespace {

// A second of sound. It has to take less than half of one.
void RenderHeldNotes(benchmark::State& state) {
    constexpr int kRate = 44100, kBuffer = 512, kChannels = 16, kNotes = 320;
    platform::Synthesiser synthesiser({});
    synthesiser.LoadFont();
    for (int channel = 0; channel < kChannels; ++channel)
        synthesiser.Send(48 << 8 | 0xc0 | channel); // strings, which sound on
    for (int i = 0; i < kNotes; ++i)
        synthesiser.Send(80 << 16 | (40 + i / kChannels) << 8 | 0x90 | i % kChannels);
    std::vector<int16_t> frames(2 * kBuffer);
    for (auto _ : state)
        for (int frame = 0; frame < kRate; frame += kBuffer)
            synthesiser.Render(frames.data(), kBuffer);
    state.counters["sounds"] = synthesiser.IsSounding();
}
BENCHMARK(RenderHeldNotes)->Unit(benchmark::kMillisecond);

} // namespace
