#include "score/playback/keyword.h"

#include "score/playback/music_keyword.h"
#include "score/stream/score_in_stream.h"
#include "support/file_of_version.h"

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

// Files before 8.20 have nothing in the section of the later values, and the first ones know
// neither Unicode nor objects without a length.
TEST(Keyword, ReadsOldFilesToTheirNextValue) {
    constexpr uint8_t file[] = {
        0x0F, 'V', 'E',  'L', 'L', 'O',  'M', 'A', 'R', 0, // the mark of score files
        0,    8,   0,    19,                               // version
        0,    0,   0,    0,   0,   0,    0,   1,           // checksum, flags: lengths
        81,   0,   0,    0,   9,                           // a keyword and its length
        0,    0,   0,    3,   'p', 0xFC, 'p',              // "püp"
        1,    0,   0x5A, // end of word, an empty section, the next
    };
    ScoreInStream in(std::vector<uint8_t>(std::begin(file), std::end(file)));
    Keyword keyword;
    in.BeginObject(TypeCode::MIDIKeyword);
    keyword.Read(in);
    in.EndObject();
    EXPECT_EQ(keyword.GetText(), u"püp");
    EXPECT_TRUE(keyword.IsEndOfWord() && keyword.IsCaseSensitive());
    EXPECT_EQ(in.ReadUInt8(), 0x5A);
}

// What a word does to the order of the bars had its place before the later values once, and before
// that none.
TEST(MusicKeyword, ReadsInstructionsOfEveryVersion) {
    constexpr uint8_t behaviour = 4;
    constexpr int32_t end = 0x2B0B1E5;
    for (const uint32_t version : {FileVersion(8, 19), FileVersion(8, 20), FileVersion(8, 31),
                                   FileVersion(8, 32), FileVersion(27, 27)}) {
        SCOPED_TRACE(version & 0xFFFF);
        const bool isKnown = version >= FileVersion(8, 20);
        const bool isEarly = isKnown && version < FileVersion(8, 32);
        FileOfVersion file(version);
        Keyword(u"Fine", false, false, true).Serialize(file);
        file.WriteString(u"RepeatBehaviourKeyword");
        if (isEarly) file.WriteUInt8(behaviour);
        file.SizedSection([&] {
            if (isKnown && !isEarly) file.WriteUInt8(behaviour);
        });
        file.WriteInt32(end);
        ScoreInStream in(file.Finish());
        MusicKeyword word;
        word.Read(in);
        EXPECT_EQ(word.repeatBehaviour, isKnown ? behaviour : 0);
        EXPECT_EQ(in.ReadInt32(), end);
    }
}
