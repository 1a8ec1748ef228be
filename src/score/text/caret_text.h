#pragma once

#include "core/text/text.h"

// Names and values that users type in dialogs mark musical signs with a caret: ^b is the character
// b of the score's font for signs in texts, ^^ a caret, ^^^ a caret in that font. Line breaks are
// kept, and so are codes of styled text.
String CaretTextToStyled(const String& signFont, const String& text);
// Without fonts and codes, in one line.
String CaretTextToPlain(const String& text);
