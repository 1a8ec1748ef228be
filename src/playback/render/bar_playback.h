#pragma once

class Bar;
class MeterPlayState;
class MIDIRenderer;
class StavePlayState;
struct PerformanceOrderEntry;

// How a bar is gone through. The items before the start of the span are followed in any case: their
// effects are performed, but nothing sounds.
enum class BarPlayback {
    Sounding,
    Followed,
    FollowedWithoutNotes, // only what later bars have to know
};

// Goes through the items of a bar in their order. Each is performed through the effects that it
// makes.
void PlayRange(const Bar& bar, MeterPlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback);
void PlayRange(const Bar& bar, StavePlayState& state, MIDIRenderer& renderer,
               const PerformanceOrderEntry& span, BarPlayback playback);

// Plays the state's stave in the span's bar. The next bar's first grace notes take their time from
// this one. A stave that lacks the bar is silent.
void PlayStaveBar(StavePlayState& state, MIDIRenderer& renderer, const PerformanceOrderEntry& span,
                  int nextBar, BarPlayback playback);

// The music has come to the span by a jump: octave lines, pedals, slurs and trills hold there that
// stand over the place in the score, whether their start was played or not.
void TakeLinesInForce(StavePlayState& state, MIDIRenderer& renderer,
                      const PerformanceOrderEntry& span);

// Of a bar that has nothing else for the state to remember.
void FollowLibraryMessages(StavePlayState& state, const MIDIRenderer& renderer,
                           const PerformanceOrderEntry& span);
