#pragma once

class ScoreView;

// Digits that were typed for a number: they add notes at an interval, or choose the fret of notes
// on tablature. False when the command is no digit.
bool EnterNumberByCommand(ScoreView& view, int command);
bool IsNumberCommand(int command);
