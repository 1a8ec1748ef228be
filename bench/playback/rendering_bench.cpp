// Playing the big score.
#include "playback/libraries/library_playback.h"
#include "playback/order/performance_order.h"
#include "playback/playback_preferences.h"
#include "playback/render/midi_renderer.h"
#include "playback/render/tempo_changes.h"
#include "playback/states/traced_bars.h"
#include "sounds/midi_device_type.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

namespace {

const Music& BigMusic() {
    return big_score::Shared().GetMusic();
}

// Worked out at the first call and kept, so later calls cost next to nothing. It refers to the
// shared score and is not renewed after an edit.
const PerformanceOrder& BigOrder() {
    static const PerformanceOrder order(BigMusic(), true);
    return order;
}

// Gives every stave the same device type, whatever its channel, with a single strings patch that
// uses key switches and takes its volume from the modulation wheel. The pointer handed out is to a
// member, so this object must outlive whatever uses it.
class LibraryOutputs : public StaveOutputs {
public:
    LibraryOutputs() : type_(u"Library") {
        type_.library = SoundLibrary::GPO;
        auto strings = std::make_unique<MIDINamedPatch>(MIDIPatch{}, u"Strings");
        strings->keySwitchType = KeySwitchType::GPOEnsembleStrings;
        strings->volumeType = VolumeType::ModWheelExceptPizz;
        type_.EditPatches().push_back(std::move(strings));
    }
    const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

private:
    MIDIDeviceType type_;
};

// At most 2 ms.
void RenderABar(benchmark::State& state) {
    const StaveOutputs outputs;
    // One renderer goes on through the score, so each pass renders the next bar, not the same one
    // again.
    MIDIRenderer renderer(BigMusic(), outputs, MIDIRenderer::Purpose::Playing);
    TracedBars traces(BigMusic());
    traces.Update();
    renderer.BeginRender(BigOrder().Entries());
    renderer.PrepareStart(1, kBarStart, traces);
    for (auto _ : state) {
        // Emptied in each pass, or the events of 1,500 bars would pile up and their cost would
        // creep into the timing.
        renderer.GetPending().clear();
        // The time moves on by what RenderBar returns, and then the renderer steps to the next
        // entry, ready for the following pass.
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
    // Brought up to date before the loop, so this cost is left out here. FindTraces measures it by
    // itself.
    traces.Update();
    for (auto _ : state) {
        // A new renderer each time, since a start from Play has nothing prepared to build on.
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
        // Built anew in each pass, as the map would be after an edit, so finding the holds is part
        // of the figure.
        TracedBars holds(BigMusic(), ChangesTempo);
        holds.Update();
        benchmark::DoNotOptimize(FindTempoChanges(BigMusic(), BigOrder().Entries(), holds));
    }
}
BENCHMARK(FindTempi)->Unit(benchmark::kMillisecond);

// The same when all staves play with a sample library, which has to be told about every note.
void StartLibrariesAtBar(benchmark::State& state) {
    const LibraryOutputs outputs;
    const PlaybackPreferences preferences;
    const LibraryPlayback libraries(preferences);
    TracedBars traces(BigMusic());
    traces.Update();
    for (auto _ : state) {
        // Timed as part of starting. It is declared before the renderer, which is given a plain
        // pointer to it, so it is destroyed after the renderer.
        const auto prepared = libraries.Prepare(BigMusic(), outputs, BigOrder());
        MIDIRenderer renderer(BigMusic(), outputs, MIDIRenderer::Purpose::Playing);
        // The libraries are set before rendering begins, so that PrepareStart and RenderBar
        // already work with them.
        renderer.SetLibraries(prepared.get());
        renderer.BeginRender(BigOrder().Entries());
        renderer.PrepareStart(static_cast<int>(state.range(0)), kBarStart, traces);
        renderer.RenderBar();
    }
}
BENCHMARK(StartLibrariesAtBar)->Arg(1)->Arg(1990)->Unit(benchmark::kMillisecond);

} // namespace
