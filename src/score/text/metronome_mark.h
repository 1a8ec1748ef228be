#pragma once

#include "core/text/text.h"

class StyledString;

// "Andante q = 76" as users type it: the letter of a note before the equals sign, or on both sides
// of it, becomes a sign of the score's music font. Answers the text with its codes.
String WithNotesInMark(const StyledString& typed);
