#pragma once

class ScoreView;

// Commands that place one object, at the selection or with the next click: barlines, brackets,
// texts, lines, clefs, stave types, rehearsal marks, bars ... False for all others.
bool DoToolCommand(ScoreView& view, int command);
bool IsToolCommand(int command);
