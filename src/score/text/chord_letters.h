#pragma once

#include "core/text/text.h"

// The fonts of chord symbols have whole words behind some characters: "C,7" is read as Cma7. Where
// no quality of a chord can stand, people mean the character itself: "N.C.", "7(b9,#5)", "Solo:".
bool HasChordLetters(const String& fontName);

// Whether a word beside chords can be one, or a part of one: "Bm7", but neither "Bass" nor "D.C."
bool IsChord(const String& word);

// A run of text in such a font as it is read, and with the characters that draw it. `before` is the
// character before the run in its line, 0 for none.
String ReadChordLetters(const String& run, WChar before);
String DrawnChordLetters(const String& run, WChar before);
