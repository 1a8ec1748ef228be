#pragma once

#include "playback/effects/chord_event.h"

#include <optional>

// Repeats the notes of a chord.
class TremoloEffect
    : public PlayEffectOfKind<TremoloEffect, EffectOrder::Tremolo, PlacePlayEffect> {
public:
    TremoloEffect(const NoteRest& chord, int strokes) : source_(&chord), strokes_(strokes) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;

private:
    const NoteRest* source_;
    int strokes_;
};

// Alternates between a chord and the next one of its voice. The second one plays them both.
class DoubleTremoloEffect
    : public PlayEffectOfKind<DoubleTremoloEffect, EffectOrder::DoubleTremolo> {
public:
    DoubleTremoloEffect(const NoteRest& chord, int strokes) : source_(&chord), strokes_(strokes) {}
    bool ProcessChord(ChordEvent& chord, StavePlayState& state, MIDIRenderer& renderer,
                      bool sounds) override;
    bool IsExpired(const PlayTime& now) const override;
    // Without a second chord, the first one is played as it stands.
    void FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool sounds) override;

private:
    void Alternate(ChordEvent& second, MIDIRenderer& renderer) const;

    const NoteRest* source_;
    int strokes_;
    std::optional<ChordEvent> first_;
    bool isDone_ = false;
};
