#pragma once

#include "score/engraving/chord_layout.h"

class Bar;

// How far two chords of one position move right so that their heads do not run into each other.
struct VoiceOffsets {
    int upper = 0;
    int lower = 0;
};

// Whether a chord is the upper one of two: its stem is up, or both point the same way and its voice
// comes first.
bool IsUpper(const ChordLayout& chord, const ChordLayout& other);
VoiceOffsets SeparateVoices(const ChordLayout& upper, const ChordLayout& lower);

// Whether two chords need a stem each though both point the same way. Where other voices sound in
// the bar too, those of one side share their stem as long as they move together: a stem has one
// end, one beam or flag, and one set of strokes.
bool NeedTwoStems(const ChordLayout& chord, const ChordLayout& other, const Bar& bar);

// Whether a head is as high as dots of another chord, which then go behind it.
bool HidesDots(const ChordHead& head, const ChordLayout& dotted);
