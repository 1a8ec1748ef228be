#pragma once

class Bar;
class Text;

// The time signature that a stave has for itself at the start of a bar; null where it has none.
Text* FindTimeOfStave(const Bar& bar);
// Whether the stave has that time in the bar without the sign, from before or with all others.
bool IsTimeInForce(const Text& time, const Bar& bar);
