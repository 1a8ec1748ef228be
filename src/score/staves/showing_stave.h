#pragma once

#include "score/staves/stave_state.h"

#include <vector>

class Bar;
class NoteRest;
class Stave;

// Notes can be shown on the next stave of their player, above or below: there they are visitors,
// and are read as all that stands there. Whoever has to know where a note stands asks here; what
// the note wishes decides nothing alone.

// The next stave on that side, ossias passed over; null where another player's follows, or none.
enum class StaveSide { Above, Below };
const Stave* FindNextStave(const Stave& stave, StaveSide side, const PartSelection& part);
bool IsAbove(const Stave& stave, const Stave& other);
// Small, and not there all along. A small right hand is none.
bool IsOssia(const Stave& stave, const PartSelection& part);

// The stave that a chord or rest visits; null when it stands at home.
const Stave* FindHost(const NoteRest& noteRest, const PartSelection& part,
                      StavesInForce staves = StavesInForce::Shown);
// The one that it would visit if it wished to go there.
const Stave* FindHostBeside(const NoteRest& noteRest, StaveSide side, const PartSelection& part,
                            StavesInForce staves = StavesInForce::Shown);
// The one that shows it: its host, or its own.
const Stave& FindShowingStave(const NoteRest& noteRest, const PartSelection& part,
                              StavesInForce staves = StavesInForce::Shown);
// What is in force for a chord where it stands.
StaveState GetStateWhereShown(const NoteRest& noteRest, const PartSelection& part,
                              StavesInForce staves = StavesInForce::Shown);

// The chords and rests that visit a bar, by position: those from above first. They are read there
// also where their own stave isn't shown.
std::vector<const NoteRest*> FindVisitors(const Bar& bar, const PartSelection& part,
                                          StavesInForce staves = StavesInForce::Shown);
// All chords and rests that stand in a bar: its own that stayed, then the visitors.
std::vector<const NoteRest*> FindStandingIn(const Bar& bar, const PartSelection& part);
// The chords and rests that stand at a position of a bar: its own that stayed, then the visitors.
std::vector<const NoteRest*> FindStandingAt(const Bar& bar, int16_t position,
                                            const PartSelection& part);
