#pragma once

#include "score/engraving/chord_layout.h"

#include <cstdint>
#include <vector>

class StaveType;

// An articulation of a chord or rest in its place: x from the left edge of the heads, y from the
// middle of the stave.
struct ArticulationSign {
    const Symbol* symbol = nullptr;
    int bit = 0; // of the mask of articulations
    int x = 0;
    int y = 0;
    int outerEdge = 0; // away from the chord
};

// The chord or rest that the signs stand around.
struct ArticulationAnchor {
    int headCentre = 0;
    int stemX = 0;
    int highest = 0; // the middles of the outermost heads, or the edges of a rest
    int lowest = 0;
    int stemEnd = 0; // the nearest head without a stem
    bool hasStem = false;
    uint16_t shownBefore = 0; // marks that another chord at the stem shows
};

bool IsPause(const ArticulationSign& sign);

struct ArticulationLayout {
    std::vector<ArticulationSign> signs;
    int top = 0; // of everything, the chord included
    int bottom = 0;
};

// Rests show pauses alone.
uint16_t GetShownArticulations(const NoteRest& noteRest);
// Those of them that stand above the chord.
uint16_t FindMarksAbove(const ChordLayout& chord, const StaveType* type,
                        const EngravingStyles& styles);
ArticulationLayout PlaceArticulations(const ChordLayout& chord, const ArticulationAnchor& anchor,
                                      const StaveType* type, const EngravingStyles& styles);
