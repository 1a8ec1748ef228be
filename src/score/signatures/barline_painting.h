#pragma once

class MusicPainter;
class SpecialBarline;
class SystemStaveState;

// Draws a barline of a system: joined within groups of staves, where its type allows that. Without
// a special barline it is an ordinary one, as the engraving rules have it.
void DrawBarline(int x, MusicPainter& painter, const SystemStaveState& state,
                 const SpecialBarline* barline);
