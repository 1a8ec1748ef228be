#pragma once

#include "gui/key_code.h"

class ScoreView;

// Runs a command by its number in the table of commands: the view does it itself, or hands it to
// the main window. True when it was done.
bool DoViewCommand(ScoreView& view, int command, int argument = 0);
bool IsViewCommand(int command); // whether views do it themselves

// A key of the view. False: it ran a command, and nobody else gets it.
bool HandleViewKeyDown(ScoreView& view, KeyCode key, int repeat);
// In a field, where keys are text: one that runs a command all the same, as Ctrl+S does.
bool IsShortcutWhileTyping(const ScoreView& view, KeyCode key);
bool HandleViewKeyUp(ScoreView& view, KeyCode key);
// A media or editing key of the keyboard.
bool HandleViewAppCommand(ScoreView& view, int appCommand);
