/*
 * Translates between style identifiers and plain numbers, in both directions. Pens and clefs are
 * numbered by their place in the lists of StyleIds; lines and text styles have tables, as their
 * numbers have gaps. From number to identifier there is an answer for any number, since unknown
 * ones are clamped or get a default style. From identifier to number, the search helpers leave the
 * caller's variable alone when they find nothing, and the functions that answer a default are
 * built on that.
 */
#include "score/housestyle/legacy_style_numbers.h"

#include <algorithm>

namespace {

// Holds the address of the identifier and not a copy, so the tables don't depend on the
// identifiers being initialised before them.
struct Numbered {
    int32_t number;
    const StyleId* id;
};

// The number is part of the entry because it isn't the index: after 26 comes 39, so the entry at
// index 27 has number 39. Each number and each identifier occurs once, which keeps the two
// directions consistent.
const Numbered kLines[] = {
    {0, &StyleIds::LineStaffOctavaPlus8},
    {1, &StyleIds::LineStaffOctavaMinus8},
    {2, &StyleIds::LineStaffOctavaPlus15},
    {3, &StyleIds::LineStaffOctavaMinus15},
    {4, &StyleIds::LineStaffPedal},
    {5, &StyleIds::LineSystemRepeat1st},
    {6, &StyleIds::LineSystemRepeat2nd},
    {7, &StyleIds::LineSystemRepeatOpen},
    {8, &StyleIds::LineSystemRepeatClosed},
    {9, &StyleIds::LineStaffTrill},
    {10, &StyleIds::LineStaffGlissWavy},
    {11, &StyleIds::LineStaffSlurUp},
    {12, &StyleIds::LineStaffSlurDown},
    {13, &StyleIds::LineStaffTie},
    {14, &StyleIds::LineStaffHairpinCrescendo},
    {15, &StyleIds::LineStaffHairpinDiminuendo},
    {16, &StyleIds::LineStaffArpeggio},
    {17, &StyleIds::LineStaffTuplet},
    {18, &StyleIds::LineStaffBend},
    {19, &StyleIds::LineStaffPlain},
    {20, &StyleIds::LineStaffLyric},
    {21, &StyleIds::LineStaffArpeggioUp},
    {22, &StyleIds::LineStaffArpeggioDown},
    {23, &StyleIds::LineStaffGlissStraight},
    {24, &StyleIds::LineStaffArrow},
    {25, &StyleIds::LineStaffBox},
    {26, &StyleIds::LineStaffBeam},
    {39, &StyleIds::LineSystemRepeat1stN2nd},
    {40, &StyleIds::LineSystemRepeat2ndClosed},
    {41, &StyleIds::LineSystemRepeat3rd},
    {42, &StyleIds::LineSystemDashed},
    {43, &StyleIds::LineSystemDashedWide},
    {44, &StyleIds::LineSystemTempoArrowright},
    {45, &StyleIds::LineSystemTempoRit},
    {46, &StyleIds::LineSystemTempoRall},
    {47, &StyleIds::LineSystemTempoAccel},
    {48, &StyleIds::LineSystemTempoRitTextonly},
    {49, &StyleIds::LineSystemTempoRallTextonly},
    {50, &StyleIds::LineSystemTempoAccelTextonly},
    {51, &StyleIds::LineSystemTempoRitPoco},
    {52, &StyleIds::LineSystemTempoRallPoco},
    {53, &StyleIds::LineSystemTempoAccelPoco},
    {54, &StyleIds::LineSystemTempoRitPocoTextonly},
    {55, &StyleIds::LineSystemTempoRallPocoTextonly},
    {56, &StyleIds::LineSystemTempoAccelPocoTextonly},
    {57, &StyleIds::LineSystemTempoRitMolto},
    {58, &StyleIds::LineSystemTempoRallMolto},
    {59, &StyleIds::LineSystemTempoAccelMolto},
    {60, &StyleIds::LineSystemTempoRitMoltoTextonly},
    {61, &StyleIds::LineSystemTempoRallMoltoTextonly},
    {62, &StyleIds::LineSystemTempoAccelMoltoTextonly},
    {63, &StyleIds::LineSystemTempoRitItalic},
    {64, &StyleIds::LineSystemTempoRallItalic},
    {65, &StyleIds::LineSystemTempoAccelItalic},
    {66, &StyleIds::LineSystemTempoRitItalicTextonly},
    {67, &StyleIds::LineSystemTempoRallItalicTextonly},
    {68, &StyleIds::LineSystemTempoAccelItalicTextonly},
};

// Here 48 and 53 are left out. Up to 47 index and number agree, but the entry at index 48 has
// number 49.
const Numbered kTexts[] = {
    {0, &StyleIds::TextStaffSymbolCommon},
    {1, &StyleIds::TextStaffSymbolNoteheadsSpecial},
    {2, &StyleIds::TextStaffSymbolSpecial},
    {3, &StyleIds::TextSystemPageAlignedTitle},
    {4, &StyleIds::TextSystemPageAlignedSubtitle},
    {5, &StyleIds::TextSystemPageAlignedDedication},
    {6, &StyleIds::TextSystemPageAlignedComposer},
    {7, &StyleIds::TextSystemPageAlignedLyricist},
    {8, &StyleIds::TextSystemPageAlignedCopyright},
    {9, &StyleIds::TextSystemPageAlignedHeader},
    {10, &StyleIds::TextSystemPageAlignedHeaderNotp1},
    {11, &StyleIds::TextSystemPageAlignedFooterOutside},
    {12, &StyleIds::TextSystemPageAlignedFooterInside},
    {13, &StyleIds::TextSystemTempo},
    {14, &StyleIds::TextSystemMetronome},
    {15, &StyleIds::TextStaffExpression},
    {16, &StyleIds::TextStaffTechnique},
    {17, &StyleIds::TextStaffSpaceHypenLyricsVerse1},
    {18, &StyleIds::TextStaffSpaceHypenLyricsVerse2},
    {19, &StyleIds::TextStaffSpaceChordsymbol},
    {20, &StyleIds::TextSystemPageAlignedPagenumber},
    {21, &StyleIds::TextSystemBarnumber},
    {22, &StyleIds::TextSystemTimesigNormal},
    {23, &StyleIds::TextStaff1stN2ndEndings},
    {24, &StyleIds::TextInstrumentname},
    {25, &StyleIds::TextStaffTuplets},
    {26, &StyleIds::TextSystemRehearsalmarks},
    {27, &StyleIds::TextSystemTimesigLarge},
    {28, &StyleIds::TextSystemTimesigHuge},
    {29, &StyleIds::TextStaffSymbolPercussion},
    {30, &StyleIds::TextStaffSpaceFretnumbers},
    {31, &StyleIds::TextStaffTabNumbers},
    {32, &StyleIds::TextStaffTabLetters},
    {33, &StyleIds::TextSystemMultirestnumbers},
    {34, &StyleIds::TextSystemPageAlignedInstrnametopleft},
    {35, &StyleIds::TextStaffPlain},
    {36, &StyleIds::TextStaffSpaceHypenLyricsVerse3},
    {37, &StyleIds::TextStaffSpaceHypenLyricsVerse4},
    {38, &StyleIds::TextStaffSpaceHypenLyricsVerse5},
    {39, &StyleIds::TextStaffSpaceFiguredbass},
    {40, &StyleIds::TextStaffSpaceFingering},
    {41, &StyleIds::TextStaffBoxed},
    {42, &StyleIds::TextStaffSmall},
    {43, &StyleIds::TextStaffSpaceHypenLyricsAbove},
    {44, &StyleIds::TextStaffSpaceNashvillechords},
    {45, &StyleIds::TextStaffFootnote},
    {46, &StyleIds::TextStaffSymbolNoteflags},
    {47, &StyleIds::TextSystemRepeat},
    {49, &StyleIds::TextStaffSpaceHypenLyricsChorus},
    {50, &StyleIds::TextStaffLyricsBlock},
    {51, &StyleIds::TextSystemPageAlignedTitleOntitlepage},
    {52, &StyleIds::TextSystemPageAlignedComposerOntitlepage},
    {54, &StyleIds::TextStaffTimesigOnestaffonly},
};

// The number of LineStaffPlain in kLines. It has to agree with the style that LineLegacyId falls
// back to.
constexpr int32_t kPlainLine = 19;
// Likewise the number of TextStaffExpression in kTexts, the fallback of TextLegacyId.
constexpr int32_t kExpressionText = 15;
// The first number after the unbroken run from 0 to 26. It has no entry itself; the later ones
// begin at 39.
constexpr uint32_t kFirstLaterLine = 27;
// Unlike 27 for lines, 35 does have an entry. Both limits are unsigned to suit the comparisons
// below.
constexpr uint32_t kFirstLaterText = 35;
// The last two pens have no number.
constexpr int32_t kPenCount = 30;

// Null for a number without an entry. The search doesn't rely on the order of the table.
template <size_t N>
const Numbered* FindNumber(const Numbered (&table)[N], int32_t number) {
    const Numbered* const entry = std::find_if(
        std::begin(table), std::end(table), [&](const Numbered& n) { return n.number == number; });
    return entry == std::end(table) ? nullptr : entry;
}

// Compares the identifiers themselves, not their addresses. `number` is written only on success,
// so a default that the caller has put there survives.
template <size_t N>
bool FindId(const Numbered (&table)[N], const StyleId& id, int32_t& number) {
    const Numbered* const entry = std::find_if(std::begin(table), std::end(table),
                                               [&](const Numbered& n) { return *n.id == id; });
    if (entry == std::end(table)) return false;
    number = entry->number;
    return true;
}

// The number is the distance from the start, so the first identifier has 0. As in FindId, `number`
// stays untouched on failure.
bool FindPlace(std::span<const StyleId> ids, const StyleId& id, int32_t& number) {
    const auto place = std::find(ids.begin(), ids.end(), id);
    if (place == ids.end()) return false;
    number = static_cast<int32_t>(place - ids.begin());
    return true;
}

} // namespace

// Numbers out of range go to the nearest end: -3 gives the first pen and 30 the one with number
// 29.
StyleId PenLegacyId(int32_t number) {
    return StyleIds::Pens()[std::clamp(number, 0, kPenCount - 1)];
}

// Searches only the numbered pens, so the last two are answered with false. The list must have at
// least kPenCount entries, as `first` requires.
bool PenHasLegacyIndex(const StyleId& id, int32_t& number) {
    return FindPlace(StyleIds::Pens().first(kPenCount), id, number);
}

// A number past the end gives the last clef. The type for `min` is spelled out because the two
// arguments differ in type. The list must not be empty, or the subtraction would wrap around.
StyleId ClefLegacyId(uint8_t number) {
    const auto clefs = StyleIds::Clefs();
    return clefs[std::min<size_t>(number, clefs.size() - 1)];
}

// The result of the search is ignored on purpose: an unknown clef leaves the 0, which is also the
// number of the first clef. Use ClefHasLegacyIndex to tell the two apart.
uint8_t ClefLegacyIndex(const StyleId& id) {
    int32_t number = 0;
    ClefHasLegacyIndex(id, number);
    return static_cast<uint8_t>(number);
}

bool ClefHasLegacyIndex(const StyleId& id, int32_t& number) {
    return FindPlace(StyleIds::Clefs(), id, number);
}

// Numbers in the gap, such as 30, and negative ones give the plain line.
StyleId LineLegacyId(int32_t number) {
    const Numbered* const entry = FindNumber(kLines, number);
    return entry ? *entry->id : StyleIds::LineStaffPlain;
}

// True for later numbers too: 39 has an entry, 30 has none. IsTextLegacyIndex differs in this.
bool IsLineLegacyIndex(int32_t number) {
    return FindNumber(kLines, number);
}

// Tells only the range, not whether there is an entry: 27 is a later number without one. The cast
// makes negative numbers very large, so -1 counts as later too.
bool IsLaterLineLegacyIndex(int32_t number) {
    return static_cast<uint32_t>(number) >= kFirstLaterLine;
}

// The default is set first and stays if the identifier isn't found: 19 with `useDefault`,
// otherwise -1. With the default, an unknown line can't be told from the plain one.
int32_t LineLegacyIndex(const StyleId& id, bool useDefault) {
    int32_t number = useDefault ? kPlainLine : -1;
    FindId(kLines, id, number);
    return number;
}

bool LineHasLegacyIndex(const StyleId& id, int32_t& number) {
    return FindId(kLines, id, number);
}

// A gap such as 48 gives the expression style.
StyleId TextLegacyId(int32_t number) {
    const Numbered* const entry = FindNumber(kTexts, number);
    return entry ? *entry->id : StyleIds::TextStaffExpression;
}

// Only 0 to 34 pass. 49 has an entry but is a later number, so the answer is false, although
// TextLegacyId knows it.
bool IsTextLegacyIndex(int32_t number) {
    return !IsLaterTextLegacyIndex(number) && FindNumber(kTexts, number);
}

// 34 is not a later number, 35 is. As with lines, negative numbers count as later, and so do gaps
// such as 48.
bool IsLaterTextLegacyIndex(int32_t number) {
    return static_cast<uint32_t>(number) >= kFirstLaterText;
}

// Works like LineLegacyIndex, with 15 as the default. An unknown style and the expression style
// then give the same number.
int32_t TextLegacyIndex(const StyleId& id, bool useDefault) {
    int32_t number = useDefault ? kExpressionText : -1;
    FindId(kTexts, id, number);
    return number;
}

// When this answers false, `number` still has the caller's value.
bool TextHasLegacyIndex(const StyleId& id, int32_t& number) {
    return FindId(kTexts, id, number);
}
