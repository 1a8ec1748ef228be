#pragma once

#include "core/text.h"

class StyledString;

// The text of a chord symbol, with its root and bass moved by stave steps and quarter tones:
// "Am7/G" up a tone is "Bm7/A". Other words stay.
String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones);
