#pragma once

class ScoreView;

// Commands of a view that begin with a dialog. False when the command is none of them.
bool DoDialogCommand(ScoreView& view, int command);
bool IsDialogCommand(int command);
