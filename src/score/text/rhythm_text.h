#pragma once

#include "core/text/text.h"

// Lengths as characters of the music text font: "q." is a dotted crotchet, "h+e" a minim and a
// quaver.
enum class RhythmTextForm { NoteValue, DottedNoteValue, Sum };

inline constexpr String kRhythmGlyphs = u"yxeqhw"_s; // from the demisemiquaver to the semibreve

// What does not fit into the form, and what is shorter than a demisemiquaver, is left out.
String RhythmicLengthToText(int length, RhythmTextForm form);
int TextToRhythmicLength(const String& text);
