#pragma once

#include "score/engraving/engraving_styles.h"

class NoteRest;
class StaveState;

// How many flags or beams a duration has.
int CountFlags(const NoteRest& noteRest);
// Strokes of a tremolo, or the z of a buzz roll.
int CountStemMarks(const NoteRest& noteRest);

// What the rules add to the room that a flag takes, or take from it.
int ExtraFlagWidth(const MusicOptions& rules);

// How near the stems of notes beyond the stave come to its middle line, counted like their ends:
// those of small notes end before it.
int NearestToMiddle(int size);

// Where the stem of a chord ends, in 1/32 spaces from the middle of the stave in the direction of
// the stem. `position`: of the head farthest out in that direction, in half spaces and counted the
// same way.
int StemEnd(const NoteRest& noteRest, int position, const EngravingStyles& styles);
// The same for the nearest that a beam may come to the chord.
int BeamedStemEnd(const NoteRest& noteRest, int position, const EngravingStyles& styles);
