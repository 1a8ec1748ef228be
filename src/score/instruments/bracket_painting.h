#pragma once

class MusicPainter;
class SystemStaveState;

// At the left of a system, or where it begins anew after a gap: the barline that joins its staves,
// and the brackets before it. x is where the stave lines begin.
void DrawSystemicBarline(int x, MusicPainter& painter, const SystemStaveState& state);
void DrawBrackets(int x, MusicPainter& painter, const SystemStaveState& state);
