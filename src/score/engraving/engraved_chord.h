#pragma once

#include "score/engraving/accidentals.h"
#include "score/engraving/articulations.h"
#include "score/engraving/chord_layout.h"

#include <cstdint>

class Bar;
class StaveType;

// A chord or rest on the page. Unless told otherwise, x counts from the left edge of its heads, at
// full size, and y from the middle of the stave upwards, in 1/32 spaces.
struct EngravedChord {
    ChordLayout layout;
    AccidentalList accidentals;
    ArticulationLayout articulations;
    const Bar* bar = nullptr;
    const StaveType* staveType = nullptr;
    int x = 0;        // of the page
    uint8_t size = 0; // SizeBits, without that of the stave
    int offset = 0;   // to the right, to keep clear of another voice
    int shift = 0;    // up, to the stave of the same instrument that it is written on
    int dotsX = 0;
    int guestsEnd = 0; // of heads from neighbour staves that its dots have to pass, from x
    int highest = 0;   // the middles of the outermost heads, or the edges of a rest
    int lowest = 0;
    bool hasStem = false;
    bool isBeamed = false;
    bool isBeamBetweenStaves = false;
    bool hasSlash = false;    // through the stem
    bool endsTremolo = false; // that began at the chord before
    int stemStart = 0;
    int stemEnd = 0;
    int innerBeams = 0; // how far the stem goes on, to beams behind the first
    int beamSide = 0;   // of a rest: 1 when a beam goes over it, -1 when one goes under it

    const NoteRest& Item() const { return *layout.noteRest; }
    int PageX(int fromHeads, const EngravingStyles& styles, uint8_t staveSize) const {
        return x + styles.Scale(offset + fromHeads, size | staveSize);
    }
};
