#pragma once

class Editable;
class MusicPainter;
class SystemStaveState;

// Draws a barline of a system: joined within groups of staves, where its type allows that. It
// belongs to a special barline, or is the ordinary one of a bar (its BarSpacing).
void DrawBarline(int x, MusicPainter& painter, const SystemStaveState& state,
                 const Editable& owner);
