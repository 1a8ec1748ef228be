#pragma once

#include "score/staves/stave_units.h"

#include <climits>
#include <cstdint>

class NoteRest;
class StaveSigns;

// What slurs have to know about a chord or rest that was drawn. x is the page's, y counts from the
// middle of the stave upwards, in 1/32 spaces.
struct SlurAnchor {
    const NoteRest* noteRest = nullptr;
    int32_t position = 0; // in the score
    int headCentre = 0;   // x of its heads
    int left = 0;         // and of their edges, where ties end and start
    int right = 0;
    int startOfSigns = 0; // left of its accidentals
    int stem = 0;         // x of the stem, if it has one
    int highestHead = 0;  // y of the outermost heads' middles
    int lowestHead = 0;
    int top = 0; // of everything: heads, stem, articulations
    int bottom = 0;
    int pausesAbove = 0; // their share of it: they stand outside a slur that begins or ends here
    int pausesBelow = 0;
    int stemEnd = 0;
    int halfBeam = 0; // what the beam adds to the stem
    bool hasStem = false;
    bool stemUp = false;         // of semibreves: as if they had one
    bool sharesStave = false;    // with another voice, which decides about the stem
    bool isElsewhere = false;    // on the stave beside
    bool meetsOtherHand = false; // visitors and hosts keep to the side of their stems
    int middleThere = 0;         // y of that stave's, and who places its signs
    int spaceThere = kSpace;     // of one of its spaces: one of the two staves can be small
    StaveSigns* signsThere = nullptr;
    bool isOnTablature = false;
    bool hasFlagOrBeam = false;
    int topOfSigns = INT_MIN; // of its accidentals, if it has any
    int bottomOfSigns = INT_MAX;
    // Set by LinesInProgress.
    bool hasTieAbove = false;
    bool hasTieBelow = false;
    int tieMiddle = 0; // of the ties that begin here: x, and how far they curve
    int tieTop = INT_MIN;
    int tieBottom = INT_MAX;
    int tupletTop = INT_MIN; // of a number or bracket that slurs lead over
    int tupletBottom = INT_MAX;

    bool HasSigns() const { return topOfSigns > INT_MIN; }
};
