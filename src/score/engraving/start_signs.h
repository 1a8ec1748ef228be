#pragma once

class Music;
struct PartSelection;

// What a time signature and a repeat take of the start of an empty bar, whose music would begin
// behind them. In 1/32 spaces.
int GetRoomOfStartSigns(const Music& music, const PartSelection& part, int bar);
