#pragma once

#include "score/parts/part_selection.h"

#include <cstdint>

class BarEditContext;
class Line;
class Stave;

// An arpeggio can go on to the chord of the next stave when one player reads both. Its far end is
// stored as if the staves stood at an ordinary distance, and drawn where that chord is.

constexpr int kOrdinaryStaveDistance = 320; // between the middles, in 1/32 spaces
constexpr int kBeyondArpeggio = 24;         // what an arpeggio adds to the outermost heads

// Whether it goes so far. Both heights count away from the stave: of its end, and of the outermost
// head of its own chord on that side.
bool ReachesNextStave(int end, int ownHead);

// The outermost heads of all chords that begin at a place.
struct HeadSpan {
    int lowest = 0;
    int highest = 0;
    bool isEmpty = true;
};
HeadSpan FindHeadSpan(const Stave& stave, int bar, int16_t position, const PartSelection& part);

// Such an end can be moved away from the chord there: it keeps how far. Arpeggios are never broken
// between systems, so this is stored where other lines have the offsets of their break.
int GetOffsetOnNextStave(const Line& arpeggio, bool isRightEnd, const PartSelection& part);
// Moves an end up, wherever it stands.
void MoveArpeggioEnd(Line& arpeggio, bool isRightEnd, int dy, const BarEditContext& context);
