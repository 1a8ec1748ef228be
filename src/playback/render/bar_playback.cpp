#include "playback/render/bar_playback.h"

#include "playback/items/item_playback.h"
#include "playback/items/neighbour_dynamics.h"
#include "playback/render/midi_renderer.h"
#include "score/bar.h"
#include "score/item.h"
#include "score/stave.h"

#include <algorithm>

namespace {

int EndOf(const PerformanceOrderEntry& span) {
    return span.end == kBarEnd ? kPastBarEnd : span.end;
}

template <typename State>
void PlayItem(const Item& item, State& state, MIDIRenderer& renderer,
              const PerformanceOrderEntry& span, BarPlayback playback) {
    const bool sounds =
        playback == BarPlayback::Sounding && IsInPlayRange(item, state, renderer, span);
    state.ExpireEffects(renderer, sounds);
    if (!item.PlaysOnPass(span.pass)) return;
    PlaySet effects;
    MakePlaybackEvents(item, state, renderer, effects);
    if (!effects.IsEmpty()) state.ProcessEffects(std::move(effects), renderer, sounds);
}

} // namespace

void PlayRange(const Bar& bar, MeterPlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback) {
    state.SetBar(&bar);
    state.BeginBar(std::max<int>(span.start, 0));
    state.SetPosition(span.start);
    state.ExpireEffects(renderer, true);
    for (const Item* item : bar.Items()) {
        if (item->Position() >= EndOf(span)) break;
        state.SetPosition(item->Position());
        state.ApplyTempoSlopes(renderer, state.GetTime().position);
        PlayItem(*item, state, renderer, span, playback);
    }
    state.SetPosition(span.end);
    state.ApplyTempoSlopes(renderer, state.GetTime().position);
}

void PlayRange(const Bar& bar, StavePlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback) {
    state.SetBar(&bar);
    state.SetPosition(span.start);
    state.ExpireEffects(renderer, true);
    const auto play = [&](const Item& item) {
        if (playback == BarPlayback::FollowedWithoutNotes && item.IsRhythmic()) return;
        state.SetPosition(item.Position());
        PlayItem(item, state, renderer, span, playback);
    };

    const std::vector<const Item*> others =
        FindNeighbourDynamics(state.GetStave(), span.bar, renderer);
    auto other = others.begin();
    for (const Item* item : bar.Items()) {
        if (item->Position() >= EndOf(span)) break;
        for (; other != others.end() && (*other)->Position() <= item->Position(); ++other)
            play(**other);
        play(*item);
    }
    for (; other != others.end() && (*other)->Position() < EndOf(span); ++other)
        play(**other);
    state.SetPosition(span.end);
    state.ExpireEffects(renderer, true);
}

void PlayStaveBar(StavePlayState& state, MIDIRenderer& renderer, const PerformanceOrderEntry& span,
                  int nextBar, BarPlayback playback) {
    const Stave& stave = state.GetStave();
    const Bar* const bar = stave.GetBarAt(span.bar);
    if (!bar) return;

    state.ClearGraceNotes();
    if (playback == BarPlayback::Sounding) {
        state.GatherGraceNotes(*bar, kBarStart, kBarEnd, 0);
        const Bar* const next = span.end == kBarEnd ? stave.GetBarAt(nextBar) : nullptr;
        if (next) state.GatherGraceNotes(*next, kBarStart, 1, bar->GetLength());
    }
    PlayRange(*bar, state, renderer, span, playback);
}
