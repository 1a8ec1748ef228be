#pragma once

class ScoreView;

// Commands that keep one kind of object selected: lyrics, slurs, one voice, the top notes of chords
// ... False for another command.
bool DoFilterCommand(ScoreView& view, int command);
bool IsFilterCommand(int command);
