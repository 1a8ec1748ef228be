#pragma once

// Where installed fonts come from, for those who put fonts into files of their own.

#include "platform/types.h"

#include <string>

// CID-keyed ones, as those for East Asia often are, have glyphs without names.
enum class FontOutlines { Unknown, TrueType, Cff, CidKeyedCff, Type1 };

struct FontFileInfo {
    FontOutlines outlines = FontOutlines::Unknown;
    std::u16string path;
    std::string postScriptName; // empty when it has none
    // The family has no such face: another one is drawn bolder or slanted.
    bool isMadeBold = false;
    bool isMadeItalic = false;
};

// Of the font that is selected.
FontFileInfo GetFontFileInfo(HDC dc);
// The installed family that shows a character which the selected font lacks. Empty when the font
// has it, and when nobody does.
std::u16string FindSubstituteFamily(HDC dc, WCHAR character);
// Of the face that shows the character, which can be a substitute. Unknown when nobody does.
FontOutlines GetOutlinesFor(HDC dc, WCHAR character);
// Characters that were to be drawn since the last call and that no font has; each is told once.
std::u32string TakeMissingCharacters();
