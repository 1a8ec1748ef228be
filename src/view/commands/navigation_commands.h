#pragma once

class ScoreView;

// Keys that take the selection, the caret or the view through the score. `repeat`: how often a held
// key was pressed.
bool IsNavigationCommand(int command);
void DoNavigationCommand(ScoreView& view, int command, int repeat);
