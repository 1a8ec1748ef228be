#pragma once

#include "playback/effects/chord_event.h"

// A trill over the chords of its voices, which goes on from one to the next where they are tied.
class TrillEffect
    : public PlayEffectOfKind<TrillEffect, EffectOrder::Trill, LengthRangedPlayEffect> {
public:
    struct Values {
        uint8_t voices = 1;
        int step = 16;    // ticks
        int interval = 0; // in quarter tones
        bool isStraight = false;
        bool startsAbove = false;
    };
    TrillEffect(int length, const Values& values) : PlayEffectOfKind(length), values_(values) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    // What a chord hands on to the one that it is tied to.
    struct Run {
        int count = 0;
        double start = 0;
        int velocity = 0;
        bool isCarried = false;
    };
    Run AddTrill(const ChordEvent& chord, const NoteEvent& note, std::vector<NoteEvent>& trill,
                 MIDIRenderer& renderer) const;

    Values values_;
    Run run_;
};
