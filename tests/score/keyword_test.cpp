#include "score/playback/keyword.h"

#include <gtest/gtest.h>

TEST(Keyword, FindsWords) {
    const struct {
        const WChar* word;
        bool endOfWord;
        bool isCaseSensitive;
        const WChar* text;
        bool matches;
    } cases[] = {
        {u"cresc", true, true, u"cresc. poco", true}, {u"cresc", true, true, u"crescendo", false},
        {u"cresc", false, true, u"crescendo", true},  {u"Solo", false, true, u"solo", false},
        {u"Solo", false, false, u"sOLO", true},       {u"solo", true, true, u"sol", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Keyword(c.word, c.endOfWord, false, c.isCaseSensitive).MatchesAt(c.text, 0),
                  c.matches);
}

TEST(Keyword, FindsPatterns) {
    EXPECT_TRUE(Keyword(u"pizz", false, true, true).MatchesRegExp(u"più pi~zz.", true));
    EXPECT_FALSE(Keyword(u"pizz", false, true, true).MatchesRegExp(u"pi~zz", false));
    EXPECT_TRUE(Keyword(u"^a\\.? ?2$", false, true, false).MatchesRegExp(u"A 2", false));
    EXPECT_FALSE(Keyword(u"pizz", false, false, true).MatchesRegExp(u"pizz", false));
    EXPECT_FALSE(Keyword(u"(", false, true, true).MatchesRegExp(u"(", false)); // no pattern
}
