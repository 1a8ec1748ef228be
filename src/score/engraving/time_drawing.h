#pragma once

class MusicPainter;
class SystemStaveState;

// The time over the first of a system's bars, or over each, and the hit points of a film; behind
// the last bar of the score, how long it lasts. Only for painters that know the times.
void DrawTimesOfBar(int bar, MusicPainter& painter, const SystemStaveState& state);
