#include "playback/render/bar_playback.h"

#include "playback/items/item_playback.h"
#include "playback/render/midi_renderer.h"
#include "score/bar.h"
#include "score/item.h"
#include "score/stave.h"

namespace {

template <typename State>
void WalkItems(const Bar& bar, State& state, MIDIRenderer& renderer, const PlayedSpan& span) {
    const int end = span.end == kBarEnd ? kPastBarEnd : span.end;
    for (const Item* item : bar.Items()) {
        if (item->Position() >= end) break;
        state.SetPosition(item->Position());
        const bool sounds = IsInPlayRange(*item, state, renderer, span);
        state.ExpireEffects(renderer, sounds);
        if (!item->PlaysOnPass(span.pass)) continue;
        PlaySet effects;
        MakePlaybackEvents(*item, state, renderer, effects);
        if (!effects.IsEmpty()) state.ProcessEffects(std::move(effects), renderer, sounds);
    }
}

} // namespace

void PlayRange(const Bar& bar, MeterPlayState& state, MIDIRenderer& renderer,
               const PlayedSpan& span) {
    state.SetBar(&bar);
    state.SetPosition(kBarStart);
    state.ExpireEffects(renderer, true);
    WalkItems(bar, state, renderer, span);
    state.ApplyActiveEffects(renderer, span.start, span.end);
}

void PlayRange(const Bar& bar, StavePlayState& state, MIDIRenderer& renderer,
               const PlayedSpan& span) {
    state.SetBar(&bar);
    state.SetPosition(kBarStart);
    state.ExpireEffects(renderer, true);
    WalkItems(bar, state, renderer, span);
    state.ApplyActiveEffects(renderer, span.start, span.end);
}

void PlayStaveBar(StavePlayState& state, MIDIRenderer& renderer, const PlayedSpan& span,
                  int nextBar) {
    const Stave& stave = state.GetStave();
    const Bar* const bar = stave.GetBarAt(span.bar);
    if (!bar) return;

    state.ClearGraceNotes();
    state.GatherGraceNotes(*bar, kBarStart, kBarEnd, 0);
    const Bar* const next = stave.GetBarAt(nextBar);
    if (span.end == kBarEnd && next) state.GatherGraceNotes(*next, kBarStart, 1, bar->GetLength());
    PlayRange(*bar, state, renderer, span);
}
