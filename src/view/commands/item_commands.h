#pragma once

class ScoreView;

// Commands of the keypad and of the tools: what is selected changes, or what is entered next.
void DoItemCommand(ScoreView& view, int command);
