#pragma once

#include "core/text/utf16_string.h"

// A method as its editor shows it. It is stored as "(parameters) {", a line feed, the body and "}".
// Texts of the language stand between double quotes in the editor. In the file, whose values stand
// between such quotes themselves, there are only single ones: an apostrophe is \', and a text of
// one letter is a character.
struct MethodText {
    String parameters;
    String body;
    int firstLine = 1; // of the body, in the stored text; lines count from 0

    static MethodText FromStored(const String& text);
    String ToStored() const;
    int FindLine(int storedLine) const; // of the body; the nearest for others
};
