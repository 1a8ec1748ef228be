/*
 * Splits a short text into what stands before its first number, the number and what follows, and
 * accepts it as a duration only if both outer parts are in the lists of known words.
 */
#include "score/playback/seconds_text.h"

#include "core/text/chars.h"
#include "core/text/text.h"

#include <algorithm>

namespace {

constexpr const WChar* kBefore[] = {u"", u"ca", u"c", u"circa"};
constexpr const WChar* kUnits[] = {u"''",  u"\"",   u"\u2033", u"\u201D",  u"\u2019\u2019",
                                   u"sec", u"secs", u"s",      u"seconds", u"sek"};

// Without brackets, spaces and the dot of an abbreviation.
bool IsOneOf(const String& text, auto& words) {
    // The brackets go before the trimming and the dot last, so "(ca. " becomes "ca". Only one dot
    // is removed.
    String plain = text.RemoveChar(u'(').RemoveChar(u')').Trimmed();
    if (plain.EndsWith(u".")) plain = plain.First(plain.Length() - 1);
    return std::ranges::any_of(words, [&](const WChar* word) { return plain == word; });
}

} // namespace

double ReadSeconds(const String& text) {
    constexpr int kLongest = 20; // of such a text: most others need no closer look
    if (text.Length() > kLongest) return 0;
    int start = 0;
    while (start < text.Length() && !IsDigitChar(text.At(start)))
        ++start;
    int end = start;
    while (IsDigitChar(text.At(end)) || text.At(end) == u'.' || text.At(end) == u',')
        ++end;
    if (end == start) return 0;
    const bool isTime =
        IsOneOf(text.First(start).ToLower(), kBefore) && IsOneOf(text.Mid(end).ToLower(), kUnits);
    // "ca. 5 sec." splits into "ca. ", "5" and " sec.", and gives 5. A comma is read as a decimal
    // point: "7,5''" gives 7.5.
    return isTime ? text.Mid(start, end - start).Replace(u',', u'.').ToFloat() : 0;
}
