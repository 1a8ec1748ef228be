#pragma once

#include "score/engraving/chord_layout.h"

#include <vector>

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
// the bar too, those of one side share their stem as long as they move together.
bool NeedTwoStems(const ChordLayout& chord, const ChordLayout& other, const Bar& bar);

// Whether heads of one chord are as high as dots of the other one, which then go behind them.
bool HidesDots(const ChordLayout& heads, const ChordLayout& dotted);

// The chords that show at the same place of the stave, whichever they live on; none for a grace
// note and for a chord that is hidden. The bar is its own: previews stand in none.
std::vector<const NoteRest*> FindChordsBeside(const NoteRest& noteRest, const Bar* bar,
                                              const PartSelection& part);
// All of these, the chord first, where visitors are among them; else none.
std::vector<const NoteRest*> FindBeatWithVisitors(const NoteRest& noteRest, const Bar* bar,
                                                  const PartSelection& part);
// How far a chord moves right to keep clear of them. The state has to be at the chord.
int GetVoiceOffset(const NoteRest& noteRest, const StaveState& state,
                   const EngravingStyles& styles);
// How far its dots go on from there, behind the heads of the others.
int GetDotShift(const NoteRest& noteRest, const StaveState& state, const EngravingStyles& styles);
