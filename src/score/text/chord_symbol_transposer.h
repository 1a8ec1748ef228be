#pragma once

#include "core/text/text.h"

class StyledString;

// The text of a chord symbol, with its root and bass moved by stave steps and quarter tones:
// "Am7/G" up a tone is "Bm7/A". Other words stay.
String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones);
// The same by steps of a key, which tells the accidentals: "E7" up a step is "F7" in C major.
String MoveChordSymbolWithinKey(const StyledString& chord, int steps, int sharps);
