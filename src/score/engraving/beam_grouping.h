#pragma once

#include "score/engraving/engraved_chord.h"

#include <span>
#include <vector>

// Chords and rests under one beam, in order. There are at least two chords. A tremolo between two
// notes is a group too.
using BeamGroup = std::vector<EngravedChord*>;

// Finds the groups by the beam settings of the note-rests. Voices, and grace notes beside the notes
// that they belong to, have beams of their own.
enum class BeamsOverRests : bool { End, GoOn };
std::vector<BeamGroup> FindBeamGroups(std::span<EngravedChord> chords,
                                      BeamsOverRests overRests = BeamsOverRests::GoOn);
// All stems of a group point the same way, unless its notes stand on two staves.
void ChooseDirection(const BeamGroup& group);

const EngravedChord& FirstChord(const BeamGroup& group);
const EngravedChord& LastChord(const BeamGroup& group);
// Notes of one group can stand on two staves: the beam goes between them. Rests have no say in it.
bool SpansStaves(const BeamGroup& group);
bool StartsTremolo(const EngravedChord& chord);
// How many beams the chord has, the strokes of a tremolo among them.
int CountBeams(const BeamGroup& group, const EngravedChord& chord);
// The most of its chords.
int CountLevels(const BeamGroup& group);
