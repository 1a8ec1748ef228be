#pragma once

#include "playback/effects/play_effect.h"
#include "playback/states/other_sound.h"

#include <vector>

class NoteRest;

// One note that a chord is about to sound. Times are ticks from the chord's position.
struct NoteEvent {
    uint8_t pitch = 0; // in quarter tones
    int velocity = 0;
    int offset = 0;
    int length = 0;
    bool isTiedOn = false; // it goes on in a later chord
    bool isAudible = true;
    bool isLeadIn = false; // an effect begins it before the chord: no tie leads to it
    // What was recorded of it sounds as it is, whatever signs stand there.
    bool hasLiveVelocity = false;
    bool hasLiveStart = false;
    bool hasLiveLength = false;

    void ShapeVelocity(int value) {
        if (!hasLiveVelocity) velocity = value;
    }
    void ShapeLength(int value) {
        if (!hasLiveLength) length = value;
    }
};

// Sounds a chord, once the effects in force had their way with it. A rest has no notes, and shows
// them that the music moves on.
class ChordEvent : public PlayEffect {
public:
    explicit ChordEvent(const NoteRest& noteRest) : source(&noteRest) {}
    int SortKey() const override { return EffectOrder::Chord; }
    std::unique_ptr<PlayEffect> Clone() const override {
        return std::make_unique<ChordEvent>(*this);
    }
    bool PerformOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

    // As its notes stand, past all effects.
    void Sound(StavePlayState& state, MIDIRenderer& renderer) const;

    bool IsRest() const { return notes.empty(); }

    // A fermata stretches the last ticks before `end`. Trills and tremolos go on through it.
    void HoldUntil(int end, double seconds, double tempo);
    // The place that comes so many ticks later, at the speed of the music before it.
    double After(double place, double ticks) const;

    const NoteRest* source;
    std::vector<NoteEvent> notes;
    int voice = 0;
    int length = 0;         // as written
    double lengthScale = 1; // of notes that are under no slur; in their lengths already
    int plainVelocity = 0;  // of the voice's volume, without what shapes single notes
    int attack = 0;         // velocity of all notes, whatever the effects make of theirs; 0: none
    OtherSound sound = {};
    bool isGrace = false;
    bool endsGlissando = false; // its first notes are those of the glide
    int32_t tick = 0;           // since playing began; known once playing has reached it

private:
    double holdStart_ = 0; // from the chord's position
    double holdSpeed_ = 1; // ticks there, for one of the music before it
};
