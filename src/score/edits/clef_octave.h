#pragma once

#include "score/signatures/transposition.h"

class Clef;
class ClefStyle;
class EditContext;

// A guitar sounds an octave lower than a treble clef says, and has it with an 8 below or without.
// Where the clef tells the octave, the instrument does not transpose, so that its notes stand where
// players expect them, and sound as before. Such clefs bring a transposition with them.

// For a clef that has come to its place, where another one was in force.
void AddOctaveOf(const Clef& clef, const ClefStyle* before, const PartSelection& part,
                 const EditContext& edit);
// Null for a clef that brought none.
Transposition* FindOctaveOf(const Clef& clef);
// The notes from the next clef on stay where they are when this transposition goes.
void KeepOctaveBehind(const Clef& clef, const Transposition& going, const EditContext& edit);
