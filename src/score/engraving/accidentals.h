#pragma once

#include "score/engraving/chord_layout.h"

#include <cstdint>
#include <span>
#include <vector>

class NoteRest;
class StaveState;

// An accidental that a note shows. Positions are half spaces up from the middle of the stave.
struct Accidental {
    const NoteRest* noteRest = nullptr;
    const Symbol* symbol = nullptr;
    int16_t note = 0; // index in its chord
    int16_t position = 0;
    int16_t bottom = 0; // the lowest and highest position that the sign covers
    int16_t top = 0;
    int16_t offset = 0; // by the user
    bool isHidden = false;
    uint8_t size = 0; // SizeBits, where chords of several sizes are placed together
    int x = 0;        // once stacked: of the symbol, from the left edge of the chord's heads
};
using AccidentalList = std::vector<Accidental>;

// The signs of a chord under the accidentals in force, from its lowest note on. The state has to be
// at the chord, and not to have taken it in. Signs that the list holds already are left out.
void CollectAccidentals(const NoteRest& noteRest, const StaveState& state,
                        const EngravingStyles& styles, AccidentalList& accidentals);

// What the signs have to keep clear of.
struct AccidentalObstacles {
    int highest = -128; // position of the chord's notes, where they have ledger lines
    int lowest = 127;
    int reversedTop = -128; // of heads on the left of the stem
    int reversedBottom = 127;
    int headWidth = 0;
    int left = 0; // of the heads; the stack stands before it

    void AddChord(const ChordLayout& chord);
};
// Puts the signs in columns, none over another. Answers the left end of the stack.
int StackAccidentals(std::span<Accidental> accidentals, const AccidentalObstacles& obstacles,
                     const EngravingStyles& styles);
// The visible ones first: hidden signs stand left of them and move none.
int StackVisibleAndHidden(AccidentalList& accidentals, const AccidentalObstacles& obstacles,
                          const EngravingStyles& styles);
