/*
 * Cuts a word after its first vowels and up to two consonants that follow, and puts a full stop
 * there.
 */
#include "score/instruments/shorten_word.h"

#include "core/text/chars.h"

String ShortenWord(const String& word) {
    constexpr int kShortEnough = 5;
    constexpr int kMostConsonants = 2;
    const auto isVowel = [&](int i) {
        return String(u"aeiouy").FindFirst(ToLowerChar(word.At(i))) >= 0;
    };
    int end = 0;
    while (end < word.Length() && !isVowel(end))
        ++end;
    while (end < word.Length() && isVowel(end))
        ++end;
    for (int i = 0; i < kMostConsonants && end < word.Length() && !isVowel(end); ++i)
        ++end;
    // At least two letters must go, since the stop takes up the room of one.
    const bool isWorthIt = word.Length() > kShortEnough && end + 1 < word.Length();
    return isWorthIt ? word.First(end) + u'.' : word;
}
