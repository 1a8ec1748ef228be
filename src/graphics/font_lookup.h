#pragma once

#include "core/text/string_list.h"

class FontFamilyList;
class TreeNode;

// The fonts that are installed, and which stand in for those that are not.

// The installed face to use for a name; always the same answer for the same name.
String ResolveFaceName(const String& name);
FontFamilyList& InstalledFonts();
void ListInstalledFonts(); // anew, after fonts came or went

// The faces that make up one music font, in this order.
enum class MusicFontRole {
    MusicFontName,
    CommonSymbols,
    MultiRests,
    TimeSignatures,
    TimeSignaturesLarge,
    TimeSignaturesHuge,
    NoteFlags,
    SpecialSymbols,
    SpecialNoteheads,
    ChordSymbols,
    PercussionInstruments,
    Tuplets,
    MusicText,
    Count
};

StringList GetInstalledMusicFonts();
StringList GetInstalledMusicTextFonts();
// Null when there is no such music font.
const StringList* FindMusicFontGroup(const String& musicFont);

// Takes the tables of substitutes from the component "Font equivalents"; null empties them.
void LoadFontEquivalents(const TreeNode* tree);
void AddDefaultSubstitutions();
void ClearFontTables();

enum class FontQuality { Default, Plain, Smoothed };
void SetFontQuality(FontQuality quality);
FontQuality GetFontQuality();

void GetStandardFontSizes(StringList& sizes);
