#pragma once

#include <vector>

class NoteRest;
class Score;
class Slur;

// A slur that begins on one stave, which keeps it, and ends at a chord of another one.
struct SlurBetweenStaves {
    Slur* slur;
    const NoteRest* last;
};

// Moves their ends to those chords. The staves already stand where they stay.
void AimAtLastChords(Score& score, const std::vector<SlurBetweenStaves>& slurs);
