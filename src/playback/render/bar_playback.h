#pragma once

class Bar;
class MeterPlayState;
class MIDIRenderer;
class StavePlayState;
struct PlayedSpan;

// Walks the items of a bar in their order. Each is performed through the effects that it makes;
// those before the start of the span are only followed.
void PlayRange(const Bar& bar, MeterPlayState& state, MIDIRenderer& renderer,
               const PlayedSpan& span);
void PlayRange(const Bar& bar, StavePlayState& state, MIDIRenderer& renderer,
               const PlayedSpan& span);

// Plays the state's stave in the span's bar. The next bar's first grace notes take their time from
// this one. A stave that lacks the bar is silent.
void PlayStaveBar(StavePlayState& state, MIDIRenderer& renderer, const PlayedSpan& span,
                  int nextBar);
