#pragma once

class ScoreView;

// Commands that keep one kind of object selected: lyrics, slurs, one voice, the top notes of chords
// ...
bool IsFilterCommand(int command);
void DoFilterCommand(ScoreView& view, int command);
