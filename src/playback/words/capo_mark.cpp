/*
 * Reads the fret of a capo from free text by cutting it into lower-case words and looking just
 * behind the word for a capo. Fret 0 and no value are different answers: the one takes a capo off,
 * the other says nothing of it.
 */
#include "playback/words/capo_mark.h"

#include "core/text/string_list.h"
#include "core/text/text_functions.h"

#include <algorithm>
#include <iterator>

static int ReadFret(const String& word) {
    constexpr const WChar* numerals[] = {u"i",   u"ii",   u"iii", u"iv", u"v",  u"vi",
                                         u"vii", u"viii", u"ix",  u"x",  u"xi", u"xii"};
    constexpr int highest = std::size(numerals);
    // A number above 12 gives 0, which is no fret, and ReadCapo goes on to the next word.
    if (const int number = word.ToInt(); number > 0) return number <= highest ? number : 0; // "3rd"
    const auto found =
        std::ranges::find_if(numerals, [&](const WChar* numeral) { return word == numeral; });
    return found == std::end(numerals) ? 0 : static_cast<int>(found - numerals) + 1;
}

std::optional<int> ReadCapo(const String& text) {
    constexpr int farthest = 3; // words, as in "capo on the 3rd fret"
    StringList words;
    SplitText(text.ToLower(), u" .,:()=\n", words, true);
    for (int i = 0; i < words.Count(); ++i) {
        if (words[i] != u"capo" && words[i] != u"capotasto") continue;
        if (i > 0 && (words[i - 1] == u"no" || words[i - 1] == u"senza")) return 0;
        if (i > 0 && (words[i - 1] == u"da" || words[i - 1] == u"al")) continue;
        // In "capo on the 3rd fret" the capo is word 0 and "3rd" word 3, the last one tried.
        for (int k = i + 1; k < words.Count() && k <= i + farthest; ++k)
            if (const int fret = ReadFret(words[k])) return fret;
    }
    return std::nullopt;
}
