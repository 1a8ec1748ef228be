#pragma once

#include "score/engraving/engraved_chord.h"
#include "score/lines/lines_in_progress.h"

#include <vector>

// The tie of one note, in the coordinates of its chord: the end counts from the next chord's heads.
struct PlacedTie {
    int note = 0;
    int start = 0;
    int endGap = 0;
    int y = 0;
    bool above = false;
};

// Where the ties of a chord go: those of its upper notes curve up, those of the lower ones down.
// The outermost stand over the heads, the others between them.
std::vector<PlacedTie> PlaceTies(const EngravedChord& chord, const EngravingStyles& styles);
