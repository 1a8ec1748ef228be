/*
 * Cuts lyrics into syllables and reads the voice numbers in a verse's name. TakeSyllable works on
 * the same text call after call: each one takes a syllable off the front and tells whether a word
 * break, a hyphen or the end of the text stopped it.
 */
#include "score/lyrics/syllables.h"

#include "core/text/text.h"

#include <algorithm>

namespace {

bool IsDigit(WChar unit) {
    return unit >= u'0' && unit <= u'9';
}

bool IsWordBreak(WChar unit) {
    return unit <= 0x20 || unit == 0x2028 || unit == 0x2029 || unit == 0x3000;
}

// The range leaves out 0x2011, the hyphen that does not break, so that it reaches Shown.
bool IsHyphen(WChar unit) {
    return unit == u'-' || unit == 0xAD || unit == 0x2010 || (unit >= 0x2012 && unit <= 0x2015) ||
           unit == 0x2212;
}

// Spaces and hyphens that do not break stand in the syllable as ordinary ones.
WChar Shown(WChar unit) {
    constexpr WChar wideNoBreakSpace = 0xA0;
    constexpr WChar narrowNoBreakSpace = 0x202F;
    constexpr WChar noBreakHyphen = 0x2011;
    if (unit == wideNoBreakSpace || unit == narrowNoBreakSpace) return u' ';
    return unit == noBreakHyphen ? u'-' : unit;
}

// "2." as before the first word of a verse.
bool IsVerseNumber(const String& word) {
    const WChar* const end = std::find_if_not(word.begin(), word.end(), IsDigit);
    // The length is tested before *end is read, so digits alone, as in "12", do not lead past the
    // word.
    return end != word.begin() && end + 1 == word.end() && (*end == u'.' || *end == u')');
}

} // namespace

std::vector<int> ParseVoiceNumbers(const String& name) {
    std::vector<int> numbers;
    int last = 0;
    bool isPending = false;
    bool isRange = false;
    const auto addPending = [&] {
        if (isPending) numbers.push_back(last);
        isPending = false;
    };
    const WChar* const first = std::find_if(name.begin(), name.end(), IsDigit);
    for (const WChar* unit = first; unit != name.end(); ++unit) {
        if (IsDigit(*unit)) {
            const int number = *unit - u'0';
            // In "1-3" the 1 is still pending; the loop adds 1, 2 and 3, and clearing isPending
            // keeps 1 from coming twice.
            if (isRange)
                for (int i = last; i <= number; ++i)
                    numbers.push_back(i);
            isPending = !isRange;
            isRange = false;
            last = number;
        } else if (*unit == u'-') {
            isRange = true;
        } else {
            isRange = false;
            addPending();
        }
    }
    addPending();
    return numbers;
}

SyllableEnd TakeSyllable(String& text, String& syllable) {
    syllable = String();
    bool isBehindNumber = false;
    for (int i = 0; i < text.Length(); ++i) {
        const WChar unit = text.Chars()[i];
        if (!IsWordBreak(unit) && !IsHyphen(unit)) {
            if (isBehindNumber) syllable += u' ';
            isBehindNumber = false;
            syllable += Shown(unit);
        } else if (IsWordBreak(unit) && IsVerseNumber(syllable)) {
            // "2. Glo-ria" gives "2. Glo" with Hyphen and leaves "ria".
            isBehindNumber = true; // it has no note of its own
        } else if (syllable.IsNotEmpty()) {
            text = text.Mid(i + 1);
            return IsWordBreak(unit) ? SyllableEnd::Word : SyllableEnd::Hyphen;
        }
    }
    // The text is not shortened here, so Text is the sign to stop calling.
    return SyllableEnd::Text;
}
