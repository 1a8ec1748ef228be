#pragma once

#include "score/engraving/chord_layout.h"

// How far two chords of one position move right so that their heads do not run into each other.
struct VoiceOffsets {
    int upper = 0;
    int lower = 0;
    bool sharesHead = false; // one head with two stems
};

// `upper` is the chord of the smaller voice number.
VoiceOffsets SeparateVoices(const ChordLayout& upper, const ChordLayout& lower);
