/*
 * Decides, for fonts that draw whole words behind single characters, whether a character means its
 * word or itself. The word around it is judged first: in one that can be no chord, the characters
 * stand for themselves. Within a chord the neighbours decide. Reading and drawing ask the same
 * question, so that the text that is read agrees with the one that is seen.
 */
#include "score/text/chord_letters.h"

#include "core/text/chars.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr WChar kPlainCharacters = 0xE000; // + a character: where the fonts have it as itself

struct ChordLetter {
    WChar character;
    const WChar* meaning;
};
// Characters are listed without the symbol page, which FindLetter takes off before it compares.
constexpr ChordLetter kChordLetters[] = {
    {u'%', u"6/9"},  {u'&', u"+"},    {u'\'', u"add"}, {u',', u"ma"}, {u'.', u"mi"},
    {u':', u"OMIT"}, {u';', u"omit"}, {u'<', u"MA"},   {u'>', u"MI"}, {u'@', u"ADD"},
    {u'[', u"("},    {u']', u")"},    {0xB5, u"N.C."},
};

// Small letters that can follow the root of a chord.
constexpr const WChar* kQualities[] = {u"add", u"alt", u"aug",  u"b",  u"dim",
                                       u"m",   u"no",  u"omit", u"sus"};
// Capitals: "CAPO" is none.
constexpr const WChar* kCapitalQualities[] = {u"ADD", u"AUG", u"DIM", u"M", u"OMIT", u"SUS"};

bool IsCapital(WChar character) {
    return character >= u'A' && character <= u'Z';
}

bool IsSmallLetter(WChar character) {
    return character >= u'a' && character <= u'z' && character != u'b'; // that is a flat
}

bool IsAccidental(WChar character) {
    return character == u'b' || character == u'#';
}

// Expects a character that FindLetter knows; for others the answer means nothing. The word is cut
// from the run at the spaces on both sides of the index.
bool StandsForItself(const String& run, int index, WChar before) {
    int start = index;
    while (start > 0 && !IsSpaceChar(run.At(start - 1)))
        --start;
    int end = index;
    while (end < run.Length() && !IsSpaceChar(run.At(end)))
        ++end;
    // When the run starts in the middle of a word, its beginning is in another font or style and
    // not known here. IsChord would judge a mere tail, so the neighbours alone decide.
    const bool isWholeWord = start > 0 || before == 0 || IsSpaceChar(before);
    if (isWholeWord && !IsChord(run.Mid(start, end - start))) return true;

    const WChar previous = index > 0 ? run.At(index - 1) : before;
    const WChar next = run.At(index + 1);
    switch (run.At(index)) {
    case u',':
    case u'.':
    case u'<':
    case u'>':
        // A comma between numbers separates them: in "7(b9,#5)" it follows the 9 and stays a
        // comma.
        if (IsDigitChar(previous)) return true;
        return IsSmallLetter(previous) && !IsDigitChar(next); // "Cm,7", but "C7sus."
    case u'\'':
    case u':':
    case u';':
    case u'@':
        // These words need a degree behind them: "C'9" is read as Cadd9 and "C;5" as Comit5, but
        // the colon of "C7:" stays.
        return !IsDigitChar(next) && !IsAccidental(next);
    default:
        return false;
    }
}

// Characters of symbol fonts stand from U+F000 on.
WChar WithoutSymbolPage(WChar character) {
    return character >> 8 == 0xF0 ? character & 0xFF : character;
}

const ChordLetter* FindLetter(WChar character) {
    const auto* const letter =
        std::ranges::find(kChordLetters, WithoutSymbolPage(character), &ChordLetter::character);
    return letter == std::end(kChordLetters) ? nullptr : letter;
}

} // namespace

bool IsChord(const String& word) {
    int at = 0;
    while (word.At(at) == u'(' || word.At(at) == u'[')
        ++at;
    const WChar root = word.At(at);
    // Digits, accidentals and other signs can go on with a chord begun elsewhere, as "7(b9)" does.
    // A single one of them is no chord. A small b counts as a flat here.
    if (!IsCapital(root) && !IsSmallLetter(root)) return word.Length() > 1;
    if (root < u'A' || root > u'G') return false;
    // Steps over the root, then over all of its accidentals, so that the quality of "Bbm7" begins
    // at "m7".
    do
        ++at;
    while (IsAccidental(word.At(at)));
    if (word.At(at) == u'.' && IsCapital(word.At(at + 1))) return false; // "D.C."
    const String quality = word.Mid(at);
    const auto begins = [&](const WChar* each) { return quality.StartsWith(each); };
    if (IsCapital(word.At(at))) return std::ranges::any_of(kCapitalQualities, begins);
    // One small letter alone is taken for a sign, two in a row have to begin a known quality:
    // "Cadd9" passes, "Bass" does not.
    const bool isSign = !IsSmallLetter(word.At(at)) || !IsSmallLetter(word.At(at + 1)); // "Co7"
    return isSign || std::ranges::any_of(kQualities, begins);
}

bool HasChordLetters(const String& fontName) {
    return fontName == u"Orlan Chords" || fontName == u"Orlan PlainChords" ||
           fontName == u"Scrivet2 Chords";
}

String ReadChordLetters(const String& run, WChar before) {
    String text;
    for (int i = 0; i < run.Length(); ++i) {
        const ChordLetter* const letter = FindLetter(run.At(i));
        if (letter && !StandsForItself(run, i, before))
            text += letter->meaning;
        else
            text += WithoutSymbolPage(run.At(i));
    }
    return text;
}

String DrawnChordLetters(const String& run, WChar before) {
    String text;
    for (int i = 0; i < run.Length(); ++i) {
        const bool isPlain = FindLetter(run.At(i)) && StandsForItself(run, i, before);
        // A comma that means itself, 0x2C, becomes 0xE02C; the others keep their code, whose glyph
        // is the word. The result is as long as the run.
        text += static_cast<WChar>(run.At(i) + (isPlain ? kPlainCharacters : 0));
    }
    return text;
}
