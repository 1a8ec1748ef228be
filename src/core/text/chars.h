#pragma once

// One unit of the program's text: UTF-16, so a character outside the basic plane takes two.
using WChar = char16_t;

// Character classes and case mapping work unit by unit and are the same in every locale.
bool IsSpaceChar(WChar unit);
bool IsLetterChar(WChar unit);
bool IsDigitChar(WChar unit);
// Scripts that are set without word spaces and need an East Asian font.
bool IsEastAsianWide(WChar unit);
inline bool IsLetter(WChar unit) {
    return IsLetterChar(unit);
}
inline bool IsEastAsianChar(WChar unit) {
    return IsEastAsianWide(unit);
}

WChar ToLowerChar(WChar unit);
WChar ToUpperChar(WChar unit);

// The number of units before the zero; 0 for a null pointer.
int WStrLength(const WChar* text);
// Compares by unit value; a text sorts after its own beginnings. Negative, 0 or positive.
int WStrCompare(const WChar* a, const WChar* b);
int WStrCompare(const WChar* a, int aLength, const WChar* b, int bLength);

inline bool IsHighSurrogate(WChar unit) {
    return (unit & 0xFC00) == 0xD800;
}
inline bool IsLowSurrogate(WChar unit) {
    return (unit & 0xFC00) == 0xDC00;
}
