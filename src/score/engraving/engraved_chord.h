#pragma once

#include "score/engraving/accidentals.h"
#include "score/engraving/articulations.h"
#include "score/engraving/chord_layout.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

class Bar;
class StaveBase;
class StaveSigns;
class StaveType;
struct EngravedChord;

// What stands on a stave, by place: its own chords and rests, and visitors from the staves beside.
using StandingChords = std::vector<EngravedChord*>;

// A chord or rest on the page. Unless told otherwise, x counts from the left edge of its heads, at
// full size, and y from the middle of the stave that it stands on, upwards, in 1/32 spaces.
struct EngravedChord {
    ChordLayout layout;
    AccidentalList accidentals;
    ArticulationLayout articulations;
    const Bar* bar = nullptr;         // where it lives
    const StaveBase* stave = nullptr; // where it stands
    const StaveType* staveType = nullptr;
    int x = 0;             // of the page
    uint8_t size = 0;      // SizeBits, without that of the stave
    uint8_t staveSize = 0; // that of the stave
    int offset = 0;        // to the right, to keep clear of another voice
    int dotsX = 0;
    int highest = 0; // the middles of the outermost heads, or the edges of a rest
    int lowest = 0;
    bool hasStem = false;
    bool isBeamed = false;
    bool isBeamBetweenStaves = false;
    bool hasSlash = false; // through the stem
    bool isHidden = false;
    bool isBehindGap = false;    // nobody shows the note before it: no beam leads here
    bool meetsOtherHand = false; // on its own stave: visitors decide about its stem
    int stemStart = 0;
    int stemEnd = 0;
    int innerBeams = 0; // how far the stem goes on, to beams behind the first
    int beamSide = 0;   // of a rest: 1 when a beam goes over it, -1 when one goes under it

    // Of a visitor: up from its own stave, on the page; the size of that stave, and the signs of
    // the one that it stands on.
    int shift = 0;
    uint8_t homeSize = 0;
    StaveSigns* signsThere = nullptr;
    const StandingChords* standing = nullptr; // what shares its stave, itself among it

    // Two voices of one side at one stem, which the first of them draws.
    EngravedChord* sharesStemOf = nullptr;
    EngravedChord* stemSharer = nullptr;

    const NoteRest& Item() const { return *layout.noteRest; }
    bool IsVisitor() const;
    // Of the head nearest to the end of the stem, in half spaces.
    int GetStemSidePosition() const;
    int PageX(int fromHeads, const EngravingStyles& styles) const {
        return x + styles.Scale(offset + fromHeads, size | staveSize);
    }
    // Beams, ties and slurs belong to the voice: they count from the middle of its own stave.
    int ToHome(int y, const EngravingStyles& styles) const {
        return !IsVisitor() ? y : styles.Unscale(styles.Scale(y, staveSize) + shift, homeSize);
    }
    int FromHome(int y, const EngravingStyles& styles) const {
        return !IsVisitor() ? y : styles.Unscale(styles.Scale(y, homeSize) - shift, staveSize);
    }
};

// With its accidentals, not yet placed among others. The state is that of the stave where it
// stands, before the chord.
EngravedChord EngraveChord(const NoteRest& noteRest, const StaveState& state,
                           const EngravingStyles& styles, const ChordSurroundings& around);
// By which they stand in order: the bar, and the position in it.
std::pair<int, int> GetPlace(const EngravedChord* chord);
// All that have one place, the chord among them.
std::span<EngravedChord* const> FindBeat(const StandingChords& standing,
                                         const EngravedChord& chord);
