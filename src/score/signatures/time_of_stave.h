#pragma once

class Bar;
class MusicPainter;
class SystemStaveState;
class Text;
struct DrawnStave;

// The time signature that a stave has for itself at the start of a bar; null where it has none.
Text* FindTimeOfStave(const Bar& bar);
// Whether the stave has that time in the bar without the sign, from before or with all others.
bool IsTimeInForce(const Text& time, const Bar& bar);
// At the end of the system before its own: the players see it coming. x: of the sign's place.
void DrawCautionaryTime(const Text& time, int x, const DrawnStave& stave, MusicPainter& painter,
                        const SystemStaveState& state);
