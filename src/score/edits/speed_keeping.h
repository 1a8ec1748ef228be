#pragma once

class EditContext;
class Music;

// The bars from the first to the last one have come to be written in half of their note values, or
// in twice as long ones: they sound as fast as before, and so does what stands behind them.
// Metronome marks name the new notes. What they can't say, hidden marks do.
void KeepSpeed(Music& music, int firstBar, int lastBar, bool areHalved, const EditContext& edit);
