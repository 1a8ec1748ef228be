#pragma once

#include "playback/effects/chord_event.h"

#include <span>

// A turn or mordent: one note of a chord goes to its neighbours in the scale and comes back.
class OrnamentEffect
    : public PlayEffectOfKind<OrnamentEffect, EffectOrder::Trill, PlacePlayEffect> {
public:
    struct Values {
        uint8_t voices = 1;
        std::span<const int8_t> steps; // 0 is the note itself, 1 the one above, -1 the one below
        int stepLength = 16;           // ticks; short notes are played faster
        int above = 0;                 // intervals to the neighbours, in quarter tones
        int below = 0;
        bool isOfTopNote = true; // else of the lowest
        bool isAtEnd = false;    // it leads to the next note
    };
    explicit OrnamentEffect(const Values& values) : values_(values) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    Values values_;
};
