/*
 * Plays the whole order through a renderer that is made for tempo alone, then turns its pending
 * events into ticks and tempos.
 */
#include "playback/render/tempo_changes.h"

#include "playback/render/midi_renderer.h"

std::vector<PlayedTempo> FindTempoChanges(const Music& music,
                                          const std::vector<PerformanceOrderEntry>& order,
                                          const TracedBars& holds) {
    const StaveOutputs outputs;
    MIDIRenderer renderer(music, outputs, MIDIRenderer::Purpose::Tempo);
    renderer.BeginRender(order);
    // What RenderBar returns moves the time on before the next entry is taken, so ticks run on
    // from bar to bar.
    for (renderer.PrepareStart(0, kBarStart, holds); !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());

    std::vector<PlayedTempo> changes;
    for (const MIDIEvent& event : renderer.GetPending())
        changes.push_back({event.time, static_cast<int32_t>(event.GetValue())});
    return changes;
}
