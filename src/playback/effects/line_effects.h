/*
 * Two effects that last as long as a line in the score: one sends pedal messages where it begins
 * and ends, the other moves the pitches of the chords it meets.
 */
#pragma once

#include "playback/effects/play_effect.h"

// Holds the pedal down.
class SustainPedalEffect : public PlayEffectOfKind<SustainPedalEffect, EffectOrder::SustainPedal,
                                                   LengthRangedPlayEffect> {
public:
    using PlayEffectOfKind::PlayEffectOfKind;
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;
    void FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;
    // Playing can begin in the middle of the line, so the pedal is pressed at the renderer's start
    // position.
    void ResumeOnStave(StavePlayState& state, MIDIRenderer& renderer) override;
};

// An octave line: its notes sound higher than they are written, or lower.
class TransposeEffect
    : public PlayEffectOfKind<TransposeEffect, EffectOrder::Transpose, LengthRangedPlayEffect> {
public:
    TransposeEffect(int length, int quarterTones)
        : PlayEffectOfKind(length), quarterTones_(quarterTones) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    // Below 0 for lower; 24 make an octave.
    int quarterTones_;
};
