#pragma once

class Music;
class MusicOptions;
struct PartSelection;

// What a time signature and a repeat take of the start of an empty bar, whose music would begin
// behind them. In 1/32 spaces.
int GetRoomOfStartSigns(const Music& music, const PartSelection& part, int bar);

// Where key signatures stand at the start of a system, behind the clef. Both x are the page's.
int GetStartOfKey(const MusicOptions& rules, int staveLeft, int startOfBars);
