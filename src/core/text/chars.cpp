/*
 * Classifies, maps and compares text by single units. Letters and case are settled by arithmetic
 * for ASCII and by the C library, under one fixed locale, above it. Spaces and East Asian scripts
 * come from range tables that share one lookup.
 */
#include "core/text/chars.h"

#include <locale.h>
#include <wctype.h>

namespace {

// Both ends belong to the range.
struct UnitRange {
    WChar first, last;
};

// Wider than the C library's own class, which leaves out the no-break spaces.
constexpr UnitRange kSpaces[] = {
    {0x0009, 0x000D}, {0x0020, 0x0020}, {0x0085, 0x0085}, {0x00A0, 0x00A0}, {0x1680, 0x1680},
    {0x2000, 0x200A}, {0x2028, 0x2029}, {0x202F, 0x202F}, {0x205F, 0x205F}, {0x3000, 0x3000}};

constexpr UnitRange kEastAsian[] = {{0x1100, 0x11FF}, {0x2E80, 0x2FDF}, {0x2FF0, 0x4DBF},
                                    {0x4E00, 0xA4CF}, {0xAC00, 0xD7A3}, {0xF900, 0xFAFF},
                                    {0xFE30, 0xFE4F}, {0xFF00, 0xFFEF}};

template <int N>
bool IsInRanges(const UnitRange (&ranges)[N], WChar unit) {
    for (const UnitRange& range : ranges) {
        // The ranges must ascend without overlap, since the first one that does not end below the
        // unit decides. 0x0041 passes 0x0020, stops at 0x0085 and lies before it, so it is no
        // space.
        if (unit <= range.last) return unit >= range.first;
    }
    return false;
}

// Never the user's locale: Turkish rules would make ".TIF" and ".tif" differ.
locale_t NeutralLocale() {
    static const locale_t locale = [] {
        const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        return unicode ? unicode : newlocale(LC_CTYPE_MASK, "C", nullptr);
    }();
    return locale;
}

bool IsAscii(WChar unit) {
    return unit < 0x80;
}

} // namespace

bool IsSpaceChar(WChar unit) {
    return IsInRanges(kSpaces, unit);
}

bool IsLetterChar(WChar unit) {
    // Setting bit 0x20 makes capitals small: "A", 0x41, becomes 0x61, while "@", 0x40, becomes
    // 0x60 and stays just outside.
    if (IsAscii(unit)) return (unit | 0x20) >= u'a' && (unit | 0x20) <= u'z';
    return iswalpha_l(unit, NeutralLocale());
}

bool IsDigitChar(WChar unit) {
    // ASCII digits alone, so a caller may subtract u'0' to get the value.
    return unit >= u'0' && unit <= u'9';
}

bool IsEastAsianWide(WChar unit) {
    return IsInRanges(kEastAsian, unit);
}

WChar ToLowerChar(WChar unit) {
    if (IsAscii(unit)) return unit >= u'A' && unit <= u'Z' ? unit + 0x20 : unit;
    return static_cast<WChar>(towlower_l(unit, NeutralLocale()));
}

WChar ToUpperChar(WChar unit) {
    if (IsAscii(unit)) return unit >= u'a' && unit <= u'z' ? unit - 0x20 : unit;
    return static_cast<WChar>(towupper_l(unit, NeutralLocale()));
}

int WStrLength(const WChar* text) {
    if (!text) return 0;
    const WChar* end = text;
    while (*end)
        ++end;
    return static_cast<int>(end - text);
}

int WStrCompare(const WChar* a, const WChar* b) {
    // If b ends first, its zero differs from the unit in a and stops the loop. Neither pointer may
    // be null.
    while (*a && *a == *b) {
        ++a;
        ++b;
    }
    return *a - *b;
}

int WStrCompare(const WChar* a, int aLength, const WChar* b, int bLength) {
    const int common = aLength < bLength ? aLength : bLength;
    // Lengths rule here, so a zero unit is compared like any other.
    for (int i = 0; i < common; ++i) {
        if (a[i] != b[i]) return a[i] - b[i];
    }
    return aLength - bLength;
}
