#pragma once

class ScoreView;

// Commands that place one object, at the selection or with the next click: barlines, brackets,
// texts, lines, clefs, stave types, rehearsal marks, bars ...
bool IsToolCommand(int command);
void DoToolCommand(ScoreView& view, int command);
