#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

// Chord names as XF MIDI files store them: a root and a bass, each a note with an accidental, and
// one of 35 types of chord.

enum XFAccidental { kXFFlat = 2, kXFNatural = 3, kXFSharp = 4 }; // double and triple ones beyond
constexpr int kXFNoChord = 34;                                   // the type of "N.C."

// What a suffix can say about a chord, as bits.
enum ChordQuality : uint32_t {
    kMajorThird = 0x1,
    kMinorThird = 0x2,
    kMinorSeventh = 0x4,
    kSixth = 0x8,
    kNinth = 0x10,
    kSuspendedFourth = 0x20,
    kDiminished = 0x40,
    kAugmentedFifth = 0x200,
    kFlatFifth = 0x400,
    kSharpNinth = 0x800,
    kAddedSecond = 0x1000,
    kEleventh = 0x2000,
    kThirteenth = 0x4000,
    kMajorSeventh = 0x8000,
    kNoChord = 0x10000,
    kFlatThirteenth = 0x20000,
};

// The texts that stand for XF chords, in the characters of the chord fonts. Japanese chord fonts
// have their own.
class XFChordTables {
public:
    explicit XFChordTables(bool japaneseSpelling = false) : isJapanese_(japaneseSpelling) {}

    // Empty for a type, note or accidental that no chord symbol can show. Notes are 1 for C to 7.
    String GetTypeSuffix(int type) const;
    String GetRootName(int note) const;
    String GetBassName(int note) const;
    String GetAccidentalName(int accidental) const;

    static constexpr const WChar* kJapaneseFont = u"Orlan Japanese Chords";

    // The type that the text stands for in this spelling; -1 for none.
    int FindTypeOfSuffix(const String& suffix) const;
    // The first type that differs in the fewest bits.
    static int NearestType(uint32_t qualities);
    // The type of a suffix that is written in just this way; -1 when bits have to tell it.
    static int TypeOfSuffix(const String& suffix);

private:
    bool isJapanese_;
};

String XFChordTypeName(int type);
// The number of the chord type (chord_type_table.h) that shows an XF type.
int XFChordTypeToQuality(int type);
// Names a note with a double or triple accidental by one that has a single accidental at most.
void SimplifyXFSpelling(int& accidental, int& note);
