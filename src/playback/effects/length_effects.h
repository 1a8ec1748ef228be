#pragma once

#include "playback/effects/play_effect.h"

#include <set>
#include <utility>

// The voices go on with notes of so many percent of their length.
class VoiceNoteLengthEffect
    : public PlayEffectOfKind<VoiceNoteLengthEffect, EffectOrder::VoiceNoteLength> {
public:
    VoiceNoteLengthEffect(int percent, uint8_t voices) : percent_(percent), voices_(voices) {}
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    int percent_;
    uint8_t voices_;
};

// A slur: its notes have another length than those outside it, its last one is let go early. No
// note changes by more than a time.
class NoteLengthEffect
    : public PlayEffectOfKind<NoteLengthEffect, EffectOrder::NoteLength, LengthRangedPlayEffect> {
public:
    struct Lengths {
        int inside = 100; // percent
        int last = 80;
        float mostSeconds = 0;
    };
    // The last note begins where the slur ends.
    NoteLengthEffect(int length, const Lengths& lengths, uint8_t voices)
        : PlayEffectOfKind(length + 1), lengths_(lengths), voices_(voices) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    Lengths lengths_;
    uint8_t voices_;
};

// A breath behind a chord: it is let go so many ticks early.
class BreathEffect
    : public PlayEffectOfKind<BreathEffect, EffectOrder::NoteLength, PlacePlayEffect> {
public:
    BreathEffect(int ticks, uint8_t voices) : ticks_(ticks), voices_(voices) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    int ticks_;
    uint8_t voices_;
};

// Spreads the notes of a chord, or of several that are rolled as one.
class ArpeggioEffect
    : public PlayEffectOfKind<ArpeggioEffect, EffectOrder::Arpeggio, PlacePlayEffect> {
public:
    // The time between two notes, in seconds, at most; the written pitches of all notes.
    ArpeggioEffect(bool isDownwards, float time, std::set<int> pitches)
        : isDownwards_(isDownwards), time_(time), pitches_(std::move(pitches)) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    bool isDownwards_;
    float time_;
    std::set<int> pitches_;
};
