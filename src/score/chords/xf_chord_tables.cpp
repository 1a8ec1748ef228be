/*
 * Translates between XF chord types, which are indexes into kTypes, and their names, suffixes and
 * qualities. A type can be found from a suffix, through the table of spellings or by comparing the
 * suffixes of the current style, or from a set of quality bits, by the nearest match. The names of
 * notes and accidentals come in the same two styles, Japanese or not. SimplifyXFSpelling reduces
 * multiple accidentals to spellings that GetAccidentalName can name.
 */
#include "score/chords/xf_chord_tables.h"

#include <bit>
#include <cstdlib>
#include <iterator>

namespace {

constexpr int kNotes = 7;

struct XFChordType {
    // Not unique: types 2 and 3 have the same bits, for example, and only their suffixes tell them
    // apart.
    uint32_t qualities;
    const WChar* name;
    const WChar* suffix;
    const WChar* japaneseSuffix;
    int quality; // a chord type's number
};

// The position of an entry is its type number, which kSpellings refers to, so a new entry in the
// middle would shift the meaning of those numbers.
constexpr XFChordType kTypes[] = {
    {kMajorThird, u"(maj)", u"", u"", 0},
    {kMajorThird | kSixth, u"6", u"6", u"\u02C6", 7},
    {kMajorSeventh, u"Maj7", u"<7", u"M&", 20},
    {kMajorSeventh, u"maj7(#11)", u"<7(#11)", u"M&[#!!]", 21},
    {kMajorThird | kNinth, u"9", u"<(9)", u"M[(]", 30},
    {kMajorSeventh | kNinth, u"maj7(9)", u"<7(9)", u"M&[(]", 25},
    {kMajorThird | kSixth | kNinth, u"6(9)", u"6(9)", u"\u02C6[(]", 8},
    {kAugmentedFifth, u"aug", u"aug", u"{", 37},
    {kMinorThird, u"m", u"m", u"m", 1},
    {kMinorThird | kSixth, u"m6", u"m6", u"m\u02C6", 10},
    {kMinorThird | kMinorSeventh, u"m7", u"m7", u"m&", 18},
    {kMinorThird | kMinorSeventh | kFlatFifth, u"m7b5", u"m7\u20AC5", u"m&\u201D%", 19},
    {kMinorThird | kNinth, u"m9", u"m(9)", u"m[(]", 3},
    {kMinorThird | kMinorSeventh | kNinth, u"m7(9)", u"m7(9)", u"m&[(]", 26},
    {kMinorThird | kMinorSeventh | kEleventh, u"m7(11)", u"m7(11)", u"m&[!!]", 32},
    {kMinorThird | kMajorSeventh, u"minMaj7", u"m<7", u"mM&", 2},
    {kMinorThird | kMajorSeventh | kNinth, u"minMaj7(9)", u"m<7(9)", u"mM&[(]", 28},
    {kDiminished, u"dim", u"dim", u"}", 47},
    {kDiminished | kMinorSeventh, u"dim7", u"dim7", u"}&", 48},
    {kMinorSeventh, u"7", u"7", u"&", 12},
    {kMinorSeventh | kSuspendedFourth, u"7sus4", u"7sus4", u"&|$", 22},
    {kMinorSeventh | kFlatFifth, u"7b5", u"7\u20AC5", u"&\u201D%", 13},
    {kMinorSeventh | kNinth, u"7(9)", u"7(9)", u"&[(]", 23},
    {kMinorSeventh, u"7(#11)", u"7(#11)", u"&[#!!]", 17},
    {kMinorSeventh | kThirteenth, u"7(13)", u"7(13)", u"&[!\u00A3]", 33},
    {kMinorSeventh, u"7(b9)", u"7(b9)", u"&[*(]", 14},
    {kMinorSeventh | kFlatThirteenth, u"7(b13)", u"7(b13)", u"&[*!\u00A3]", 62},
    {kMinorSeventh | kSharpNinth, u"7(#9)", u"7(#9)", u"&[#(]", 15},
    {kMajorSeventh | kAugmentedFifth, u"maj aug7", u"<7aug", u"M&{", 49},
    {kMinorSeventh | kAugmentedFifth, u"aug7", u"7aug", u"&{", 38},
    {0, u"1+8", u"1&8", u"!\u201C'", 0},
    {0, u"1+5", u"1&5", u"!\u201C%", 4},
    {kSuspendedFourth, u"sus4", u"sus4", u"|4", 6},
    {kAddedSecond, u"1+2+5", u"1&2&5", u"!\u201C\"\u201C%", 5},
    {kNoChord, u"N.C.", u"cc", u"cc", 0},
};
constexpr int kTypeCount = std::size(kTypes);

// Spellings whose bits would be too many, too few or those of another type.
struct SuffixSpelling {
    const WChar* suffix;
    int type;
};

// The numbers are positions in kTypes. The suffix 9 leads to type 22, which has the minor seventh,
// and not to type 4, which is named 9 but has only the third and the ninth; add9 leads there.
constexpr SuffixSpelling kSpellings[] = {
    {u"maj7", 2},      {u",7", 2},       {u"maj13", 2},    {u",13", 2},      {u"ma7", 2},
    {u"maj7(#11)", 3}, {u",7(#11)", 3},  {u"maj7#11", 3},  {u",7#11", 3},    {u"sus#4", 3},
    {u"add9", 4},      {u"(add9)", 4},   {u"add2", 4},     {u"(add2)", 4},   {u"[add2]", 4},
    {u"'9", 4},        {u"maj9", 5},     {u",9", 5},       {u"ma9", 5},      {u"6/9", 6},
    {u"%", 6},         {u"madd11", 8},   {u"m6/9", 9},     {u"m%", 9},       {u"m13", 10},
    {u"m(add9)", 12},  {u"m[add9]", 12}, {u"madd9", 12},   {u"m(add2)", 12}, {u"m[add2]", 12},
    {u"madd2", 12},    {u"m('9)", 12},   {u"m'9", 12},     {u"m9", 13},      {u"m11", 14},
    {u"m7(11)", 14},   {u"m7[11]", 14},  {u"m'11", 14},    {u"m(maj7)", 15}, {u"m[maj7]", 15},
    {u"m9[maj7]", 16}, {u"m[maj9]", 16}, {u"m(maj9)", 16}, {u"m9b5", 17},    {u"0", 17},
    {u"O", 17},        {u"11", 19},      {u"13sus4", 20},  {u"9sus4", 20},   {u"9(b5)", 21},
    {u"9[b5]", 21},    {u"9b5", 21},     {u"9", 22},       {u"7(#11)", 23},  {u"7#11", 23},
    {u"9(#11)", 23},   {u"13", 24},      {u"7b9", 25},     {u"13(b9)", 25},  {u"13[b9]", 25},
    {u"13b9", 25},     {u"aug9", 26},    {u"ma(7#5)", 28}, {u"5", 31},       {u"5(omit3)", 31},
    {u"_5", 31},       {u"5(;3)", 31},
};

const XFChordType* FindType(int type) {
    return type >= 0 && type < kTypeCount ? &kTypes[type] : nullptr;
}

// Notes count from 1 for C to 7 for B, and others give an empty name. The array's size is part of
// the parameter's type, so a list with more or fewer than seven letters does not compile.
String NameOfNote(int note, const WChar (&letters)[kNotes + 1]) {
    return note >= 1 && note <= kNotes ? String(letters[note - 1]) : String();
}

} // namespace

String XFChordTables::GetTypeSuffix(int type) const {
    const XFChordType* const found = FindType(type);
    if (!found) return {};
    return isJapanese_ ? found->japaneseSuffix : found->suffix;
}

String XFChordTables::GetRootName(int note) const {
    return NameOfNote(note, u"CDEFGAB");
}

String XFChordTables::GetBassName(int note) const {
    return isJapanese_ ? NameOfNote(note, u"cdefgab") : GetRootName(note);
}

// Only a single flat or sharp has a sign; a multiple one gives the same as a natural.
String XFChordTables::GetAccidentalName(int accidental) const {
    if (accidental == kXFFlat) return isJapanese_ ? u"*" : u"b";
    return accidental == kXFSharp ? u"#" : u"";
}

// Compares with the suffixes of the current style only, so the same text can give another result
// when isJapanese_ differs.
int XFChordTables::FindTypeOfSuffix(const String& suffix) const {
    for (int type = 0; type < kTypeCount; ++type)
        if (GetTypeSuffix(type) == suffix) return type;
    return -1;
}

// Counts the bits in which two sets differ and takes the type with the fewest. On a tie the lower
// number stays, as only a smaller count replaces it: the bits of a plain minor seventh give type
// 19, and not 23 or 25, which have the same ones.
int XFChordTables::NearestType(uint32_t qualities) {
    int nearest = 0;
    for (int type = 1; type < kTypeCount; ++type)
        if (std::popcount(kTypes[type].qualities ^ qualities) <
            std::popcount(kTypes[nearest].qualities ^ qualities))
            nearest = type;
    return nearest;
}

// Knows only the spellings listed above: m7, for example, gives -1 although kTypes has it.
int XFChordTables::TypeOfSuffix(const String& suffix) {
    for (const SuffixSpelling& spelling : kSpellings)
        if (suffix.Equals(spelling.suffix)) return spelling.type;
    return -1;
}

String XFChordTypeName(int type) {
    const XFChordType* const found = FindType(type);
    return found ? found->name : u"chord not handled";
}

int XFChordTypeToQuality(int type) {
    const XFChordType* const found = FindType(type);
    return found ? found->quality : 0;
}

// Changes both arguments in place, for up to three flats or sharps; a natural or a single
// accidental stays as it is. C with two sharps becomes D, and with three D sharp.
void SimplifyXFSpelling(int& accidental, int& note) {
    constexpr int kE = 3;
    constexpr int kF = 4;
    constexpr int kC = 1;
    constexpr int kB = 7;
    int semitones = accidental - kXFNatural;
    if (std::abs(semitones) <= 1) return;

    // Past the half steps of the scale, E to F and B to C, a note is a step further away.
    const bool isBelowHalfStep = semitones > 0 && (note == kE || note == kB);
    const bool isAboveHalfStep = semitones < 0 && (note == kF || note == kC);
    if (isBelowHalfStep || isAboveHalfStep) {
        const int direction = semitones > 0 ? 1 : -1;
        // Two semitones from E go past F to F sharp, one letter on with one sharp left; three
        // reach G, two letters on with none left.
        note += std::abs(semitones) == 3 ? 2 * direction : direction;
        semitones = std::abs(semitones) == 3 ? 0 : direction;
    } else {
        note += semitones / 2;
        // The remainder keeps its sign in C++, so three flats leave one flat: -3 % 2 is -1.
        semitones %= 2;
    }
    // Brings the note back to 1 to 7. Adding kNotes first keeps the remainder from being negative:
    // C with three flats arrives as -1 and becomes 6, A.
    note = (note - 1 + kNotes) % kNotes + 1;
    accidental = kXFNatural + semitones;
}
