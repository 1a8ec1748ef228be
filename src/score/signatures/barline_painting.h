#pragma once

class Editable;
class MusicPainter;
class SystemStaveState;

// Draws a barline of a system: joined within groups of staves, where its type allows that. It
// belongs to a special barline, or is the ordinary one of a bar (its BarSpacing). `goesOn`: another
// bar of the system follows it.
void DrawBarline(int x, MusicPainter& painter, const SystemStaveState& state, const Editable& owner,
                 bool goesOn);
