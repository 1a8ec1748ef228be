/*
 * Turns characters into one-byte codes and those codes into PostScript glyph names. CodeOf sorts a
 * character into printable ASCII, Latin-1 from 0xA0 or the scattered characters of 128 to 159, and
 * for the latter two goes by way of the position in code page 1252. That position is the index
 * into a table of codes, and GlyphNameOf takes the code as the index into the names. The tables
 * hang together by position alone, so an entry moved in one of them changes which glyph is shown.
 * Nothing here has state, so calls can come in any order.
 */
#include "graphics/postscript/latin_encoding.h"

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace {

// clang-format off
constexpr const char* kGlyphNames[] = {
    ".notdef", ".notdef", "Euro", "Scaron", "guilsinglleft", "Zcaron", "scaron",
    "guilsinglright", "zcaron", "brokenbar", "overscore", "twosuperior", "threesuperior",
    "onesuperior", "onequarter", "onehalf", "threequarters", "Eth", "multiply", "Yacute",
    "Thorn", "eth", "yacute", "thorn", ".notdef", ".notdef", ".notdef", ".notdef", ".notdef",
    ".notdef", ".notdef", ".notdef", "space", "exclam", "quotedbl", "numbersign", "dollar",
    "percent", "ampersand", "quotesingle", "parenleft", "parenright", "asterisk", "plus",
    "comma", "hyphen", "period", "slash", "zero", "one", "two", "three", "four", "five", "six",
    "seven", "eight", "nine", "colon", "semicolon", "less", "equal", "greater", "question", "at",
    "A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "O", "P", "Q", "R",
    "S", "T", "U", "V", "W", "X", "Y", "Z", "bracketleft", "backslash", "bracketright",
    "asciicircum", "underscore", "grave", "a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k",
    "l", "m", "n", "o", "p", "q", "r", "s", "t", "u", "v", "w", "x", "y", "z", "braceleft",
    "bar", "braceright", "asciitilde", ".notdef", "Adieresis", "Aring", "Ccedilla", "Eacute",
    "Ntilde", "Odieresis", "Udieresis", "aacute", "agrave", "acircumflex", "adieresis", "atilde",
    "aring", "ccedilla", "eacute", "egrave", "ecircumflex", "edieresis", "iacute", "igrave",
    "icircumflex", "idieresis", "ntilde", "oacute", "ograve", "ocircumflex", "odieresis",
    "otilde", "uacute", "ugrave", "ucircumflex", "udieresis", "dagger", "degree", "cent",
    "sterling", "section", "bullet", "paragraph", "germandbls", "registered", "copyright",
    "trademark", "acute", "dieresis", "notequal", "AE", "Oslash", "infinity", "plusminus",
    "lessequal", "greaterequal", "yen", "mu", "partialdiff", "summation", "product", "pi",
    "integral", "ordfeminine", "ordmasculine", "Omega", "ae", "oslash", "questiondown",
    "exclamdown", "logicalnot", "radical", "florin", "approxequal", "Delta", "guillemotleft",
    "guillemotright", "ellipsis", "space", "Agrave", "Atilde", "Otilde", "OE", "oe", "endash",
    "emdash", "quotedblleft", "quotedblright", "quoteleft", "quoteright", "divide", "lozenge",
    "ydieresis", "Ydieresis", "fraction", "currency", "guilsinglleft", "guilsinglright", "fi",
    "fl", "daggerdbl", "periodcentered", "quotesinglbase", "quotedblbase", "perthousand",
    "Acircumflex", "Ecircumflex", "Aacute", "Edieresis", "Egrave", "Iacute", "Icircumflex",
    "Idieresis", "Igrave", "Oacute", "Ocircumflex", "apple", "Ograve", "Uacute", "Ucircumflex",
    "Ugrave", "dotlessi", "circumflex", "tilde", "macron", "breve", "dotaccent", "ring",
    "cedilla", "hungarumlaut", "ogonek", "caron",
};

// Of the codes 128 to 255 of code page 1252. Those that the page leaves free have none.
constexpr uint8_t kCodes[] = {
    2, 1, 226, 196, 227, 201, 160, 224, 246, 228, 3, 4, 206, 1, 5, 1, 1, 212, 213, 210, 211, 165,
    208, 209, 247, 170, 6, 7, 207, 1, 8, 217, 202, 193, 162, 163, 219, 180, 9, 164, 172, 169,
    187, 199, 194, 45, 168, 248, 161, 177, 11, 12, 171, 181, 166, 225, 252, 13, 188, 200, 14, 15,
    16, 192, 203, 231, 229, 204, 128, 129, 174, 130, 233, 131, 230, 232, 237, 234, 235, 236, 17,
    132, 241, 238, 239, 205, 133, 18, 175, 244, 242, 243, 134, 19, 20, 167, 136, 135, 137, 139,
    138, 140, 190, 141, 143, 142, 144, 145, 147, 146, 148, 149, 21, 150, 152, 151, 153, 155, 154,
    214, 191, 157, 156, 158, 159, 22, 23, 216,
};

// The characters of the codes 128 to 159 of code page 1252; others are their own codes.
constexpr char16_t kFirstCharacters[] = {
    0x20AC, 0, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039,
    0x0152, 0, 0x017D, 0, 0, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC,
    0x2122, 0x0161, 0x203A, 0x0153, 0, 0x017E, 0x0178,
};
// clang-format on

static_assert(std::size(kGlyphNames) == 256 && std::size(kCodes) == 128);

// Subtracted from a position in the code page to get an index into kCodes, whose first entry
// belongs to 128.
constexpr int kFirstCode = 128; // that isn't that of ASCII
constexpr char16_t kFirstLatin1 = 0xA0;

} // namespace

// Control characters, 127 and the characters 128 to 159 come out as kMissing, since
// kFirstCharacters lists what the code page shows at those positions and not the positions
// themselves.
int LatinEncoding::CodeOf(char16_t character) {
    if (character >= u' ' && character <= u'~') return character;
    // For example, U+00E9 is 233, entry 105 has 142, and name 142 is "eacute". The no-break space
    // becomes 202, a second "space", and the soft hyphen 45, the plain hyphen.
    if (character >= kFirstLatin1 && character <= 0xFF) return kCodes[character - kFirstCode];
    const auto* const found = std::ranges::find(kFirstCharacters, character);
    // Zero marks the free positions in the table, so a null character would be found there and get
    // code 1 instead of kMissing.
    if (character == 0 || found == std::end(kFirstCharacters)) return kMissing;
    // Both tables begin with position 128, so an index into one fits the other: U+2019 is entry
    // 18, which gives 213, "quoteright".
    return kCodes[found - std::begin(kFirstCharacters)];
}

// The code must be from 0 to 255. It isn't checked, so callers have to sort out kMissing first.
const char* LatinEncoding::GlyphNameOf(int code) {
    return kGlyphNames[code];
}
