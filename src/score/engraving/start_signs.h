#pragma once

#include "score/staves/stave_state.h"

class Music;
class MusicOptions;
class Stave;

// What a time signature and a repeat take of the start of an empty bar, whose music would begin
// behind them. In 1/32 spaces.
int GetRoomOfStartSigns(const Music& music, const PartSelection& part, int bar);

// With the clef and the key that a system begins with on a stave. Changes that nobody sees before
// the first note that is shown there hold already, as behind a cue in another clef.
StaveState GetStateAtSystemStart(const Stave& stave, int firstBar, int lastBar,
                                 const PartSelection& part);

// Where key signatures stand at the start of a system, behind the clef. Both x are the page's.
int GetStartOfKey(const MusicOptions& rules, int staveLeft, int startOfBars);
