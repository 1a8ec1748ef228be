#pragma once

#include "core/text/text.h"

#include <optional>

class StyledString;

// The text of a chord symbol, with its root and bass moved by stave steps and quarter tones:
// "Am7/G" up a tone is "Bm7/A". Other words stay. The sharps are those of the key in which the new
// text is read: "B7" in E flat major means C flat, so that it is "Db7" in F major, not "C#7".
String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones,
                            std::optional<int> sharps = {});
// The same by steps of a key, which tells the accidentals: "E7" up a step is "F7" in C major.
String MoveChordSymbolWithinKey(const StyledString& chord, int steps, int sharps);
