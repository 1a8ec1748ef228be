// Playing a score of 40 staves and 2,000 bars of quavers.
#include "playback/order/performance_order.h"
#include "playback/render/midi_renderer.h"
#include "playback/render/tempo_changes.h"
#include "playback/states/traced_bars.h"
#include "support/test_score.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kStaves = 40;
constexpr int kBars = 2000;
constexpr int kBarLength = 1024;
constexpr int kQuaver = 128;

const Music& BigMusic() {
    static const std::unique_ptr<Music> big = [] {
        auto music = std::make_unique<Music>();
        BuildEmptyScore(*music, kStaves, kBars);
        for (const auto& stave : music->Staves()) {
            for (int bar = 1; bar <= kBars; ++bar) {
                Bar& filled = *stave->GetBarAt(bar);
                filled.DetachItem(*filled.Items().At(0), EditContext());
                for (int position = 0; position < kBarLength; position += kQuaver)
                    filled.AddItem(
                        MakeChord(position, {35 + (position / kQuaver + bar) % 8}, kQuaver));
            }
        }
        return music;
    }();
    return *big;
}

const PerformanceOrder& BigOrder() {
    static const PerformanceOrder order(BigMusic(), true);
    return order;
}

// At most 2 ms.
void RenderABar(benchmark::State& state) {
    const StaveOutputs outputs;
    MIDIRenderer renderer(BigMusic(), outputs, MIDIRenderer::Purpose::Playing);
    TracedBars traces(BigMusic());
    traces.Update();
    renderer.BeginRender(BigOrder().Entries());
    renderer.PrepareStart(1, kBarStart, traces);
    for (auto _ : state) {
        renderer.GetPending().clear();
        renderer.AdvanceTime(renderer.RenderBar());
        renderer.AdvanceEntry();
        if (renderer.IsAtEnd()) state.SkipWithError("the score is too short");
    }
}
BENCHMARK(RenderABar)->Unit(benchmark::kMicrosecond)->Iterations(1500);

// From Play to the first bar, wherever it is: at most 150 ms.
void StartAtBar(benchmark::State& state) {
    const StaveOutputs outputs;
    TracedBars traces(BigMusic());
    traces.Update();
    for (auto _ : state) {
        MIDIRenderer renderer(BigMusic(), outputs, MIDIRenderer::Purpose::Playing);
        renderer.BeginRender(BigOrder().Entries());
        renderer.PrepareStart(static_cast<int>(state.range(0)), kBarStart, traces);
        renderer.RenderBar();
    }
}
BENCHMARK(StartAtBar)->Arg(1)->Arg(1990)->Unit(benchmark::kMillisecond);

void FindTraces(benchmark::State& state) {
    for (auto _ : state) {
        TracedBars traces(BigMusic());
        traces.Update();
    }
}
BENCHMARK(FindTraces)->Unit(benchmark::kMillisecond);

// The time map after an edit: at most 30 ms.
void FindTempi(benchmark::State& state) {
    for (auto _ : state) {
        TracedBars holds(BigMusic(), ChangesTempo);
        holds.Update();
        benchmark::DoNotOptimize(FindTempoChanges(BigMusic(), BigOrder().Entries(), holds));
    }
}
BENCHMARK(FindTempi)->Unit(benchmark::kMillisecond);

} // namespace
