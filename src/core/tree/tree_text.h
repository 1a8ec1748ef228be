#pragma once

#include "core/text/chars.h"

// What the reader and the writer of the text form share.
//
//   node = [label] ["value"] [{ nodes }], at least one of the three
//
// A label runs to a quote, a brace or the line's end, without the blanks around it. Its value
// stands on the same line; its block may open on a later one. In a value "" is one quote, and
// everything else, line breaks and backslashes included, is literal. A unit that would not survive
// in a label is written as % and four hexadecimal digits.

constexpr bool IsTreeBlank(WChar unit) {
    return unit == u' ' || unit == u'\t';
}
constexpr bool IsTreeLineEnd(WChar unit) {
    return unit == u'\r' || unit == u'\n';
}
constexpr bool EndsTreeLabel(WChar unit) {
    return unit == u'"' || unit == u'{' || unit == u'}' || IsTreeLineEnd(unit);
}

// The value of four hexadecimal digits, -1 when one of them is none.
constexpr int ReadFourHexDigits(const WChar* digits) {
    int value = 0;
    for (int i = 0; i < 4; ++i) {
        const int unit = digits[i];
        const int letter = unit | 0x20;
        if (unit >= '0' && unit <= '9')
            value = value * 16 + unit - '0';
        else if (letter >= 'a' && letter <= 'f')
            value = value * 16 + letter - 'a' + 10;
        else
            return -1;
    }
    return value;
}
