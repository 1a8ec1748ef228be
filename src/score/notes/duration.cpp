/*
 * Converts durations in units to note values with dots and to text, and text back to units. A
 * value of code n lasts 2 to the power of n units, so a quarter, code 8, has 256; names and
 * letters are looked up by that code. DurationToText writes sums such as "h+e", which
 * DurationFromText can read.
 */
#include "score/notes/duration.h"

#include "core/text/text.h"
#include "score/bars/bar_position.h"

#include <algorithm>
#include <bit>

namespace {

constexpr const WChar* kNames[] = {
    u"1024th", u"512th",      u"256th",       u"128th",       u"64th",  u"32nd",
    u"16th",   u"eighth",     u"quarter",     u"half",        u"whole", u"double whole",
    u"long",   u"8 x whole?", u"16 x whole?", u"32 x whole?",
};
constexpr const WChar* kDotNames[] = {u"", u" + dot", u" + 2 dots", u" + 3 dots"};

// Letters of the values from code 5 (32 units) on.
constexpr int kFirstLetterCode = 5;
constexpr int kHighestCode = 15;
constexpr WChar kLetters[] = u"yxeqhwW";
constexpr int kLetterCount = 7;

int LetterDuration(WChar letter) {
    for (int i = 0; i < kLetterCount; ++i)
        if (kLetters[i] == letter) return 1 << (i + kFirstLetterCode);
    return 0;
}

} // namespace

int NoteValue::Duration() const {
    // 3/2, 7/4 and 15/8 of the plain value.
    const int plain = 1 << code;
    // For a dotted quarter, 3 times 256 shifted right by 1 gives 384. Short values round down, as
    // the units cannot be divided further.
    return ((2 << dots) - 1) * plain >> dots;
}

NoteValue NoteValue::FromDuration(int duration) {
    NoteValue value;
    // Duration 400 has nine binary digits, which gives code 8. Below, three dots (480) and two
    // (448) are too long, and one (384) fits. Zero and negative durations get code 0.
    value.code = std::min<int>(std::bit_width(static_cast<unsigned>(std::max(duration, 1))) - 1,
                               kHighestCode);
    // Plain values leave early: at code 0 the dotted durations round down to 1 as well, so three
    // dots would seem to fit.
    if (duration == 1 << value.code) return value;
    for (value.dots = kMaxDots; value.dots > 0; --value.dots)
        if (duration >= value.Duration()) break;
    return value;
}

String DurationName(const NoteValue& value) {
    String name(kNames[value.code]);
    name += kDotNames[value.dots];
    return name;
}

String DurationLetterCode(const NoteValue& value) {
    const int letter = value.code - kFirstLetterCode;
    if (letter < 0 || letter >= kLetterCount) return String();
    String text(kLetters[letter]);
    for (int i = 0; i < value.dots; ++i)
        text += u'.';
    return text;
}

int DurationFromText(const String& text) {
    int total = 0;
    int last = 0; // what a letter or dot has added
    for (const WChar unit : text) {
        // Each dot adds half of what came before it: "q.." adds 256, 128 and 64. A plus sign is no
        // letter, so it adds 0.
        last = unit == u'.' ? last / 2 : LetterDuration(unit);
        total += last;
    }
    return total;
}

String DurationToText(int units, DurationTextForm form) {
    String text;
    // Starts at the whole, so longer durations become sums: 2048 units give "w.+h". A remainder
    // below 32 units is dropped.
    for (int code = kFirstLetterCode + kLetterCount - 2; code >= kFirstLetterCode; --code) {
        const int plain = 1 << code;
        while (units >= plain) {
            units -= plain;
            if (text.IsNotEmpty()) text += u'+';
            text += kLetters[code - kFirstLetterCode];
            if (form == DurationTextForm::FirstLetter) return text;
            if (units >= plain / 2) {
                units -= plain / 2;
                text += u'.';
            }
            if (form == DurationTextForm::FirstLetterWithDot) return text;
        }
    }
    return text;
}
