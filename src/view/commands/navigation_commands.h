#pragma once

class ScoreView;

// Keys that take the selection, the caret or the view through the score. `repeat`: how often a held
// key was pressed. False when the command is none of them.
bool DoNavigationCommand(ScoreView& view, int command, int repeat);
bool IsNavigationCommand(int command);
