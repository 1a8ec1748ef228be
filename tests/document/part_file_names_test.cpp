/*
 * Checks how a pattern with tokens becomes one file name for each part. A small score is built
 * from a list of part names, wrapped in an OpenScore named "Trio" and handed to MakePartFileNames,
 * whose results come in score order. The names must differ from each other and from that of the
 * score, and must hold nothing that leads out of the folder.
 */
#include "document/part_file_names.h"

#include "core/tree/tree_node.h"
#include "document/open_score.h"
#include "document/score.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

std::unique_ptr<Score> MakeTrio(std::initializer_list<const WChar*> names) {
    auto score = std::make_unique<Score>();
    Music& music = score->GetMusic();
    BuildEmptyScore(music, static_cast<int>(names.size()), 1);
    const EditContext edit;
    // The title carries style switches between backslashes; file names must show it as plain "Trio
    // no. 1".
    music.GetMusicSummary().Set(MusicSummary::Title, u"\\B\\Trio\\b\\ no. 1", edit);
    int stave = 0;
    for (const WChar* name : names) {
        const int32_t part = music.GetParts().Add({&music.GetStaveAt(stave++)}, edit);
        // The name is set in the context of the part, so it does not become one of the whole
        // score.
        music.GetMusicSummary().Set(MusicSummary::PartName, name,
                                    EditContext(PartSelection(part), edit));
    }
    return score;
}

std::vector<String> NamesOf(std::initializer_list<const WChar*> parts, const String& pattern) {
    const OpenScore open(MakeTrio(parts), nullptr, u"Trio");
    return MakePartFileNames(open, pattern, open.GetMusic().GetParts().GetPartsInScoreOrder());
}

using Names = std::vector<String>;

TEST(PartFileNames, FollowThePattern) {
    EXPECT_EQ(NamesOf({u"Flute", u"Oboe", u"Horn"}, u"%P %n of %o"),
              (Names{u"Flute 01 of 03", u"Oboe 02 of 03", u"Horn 03 of 03"}));
    // A token inside a part name is not replaced again, ":" and "?" become spaces, "%%" gives one
    // percent sign, and the unknown "%x" stays.
    EXPECT_EQ(NamesOf({u"100%p"}, u"%t: %p? 5%% %x"), Names{u"Trio no. 1  100%p  5% %x"});
    // An empty name takes the separator beside it away, while hyphens that belong to a name stay.
    EXPECT_EQ(NamesOf({u"", u"-Horn-"}, u"%t - %p"),
              (Names{u"Trio no. 1", u"Trio no. 1 - -Horn-"}));
    EXPECT_EQ(NamesOf({u""}, u"%p - %t"), Names{u"Trio no. 1"});
    // "Trio" is the name of the score itself, so even a single part called that gets a number.
    EXPECT_EQ(NamesOf({u"Trio", u"Oboe", u"Oboe"}, u"%p"),
              (Names{u"Trio 01", u"Oboe", u"Oboe 02"}));
}

TEST(PartFileNames, StayInTheirFolderAndApart) {
    // The second "A" would be "A 02", but a part has that name already, so it moves on to "A 03".
    EXPECT_EQ(NamesOf({u"../x", u"A", u"A 02", u"A"}, u"%p"),
              (Names{u"x", u"A", u"A 02", u"A 03"}));
    // Names of which nothing usable is left are replaced by the number of the part.
    EXPECT_EQ(NamesOf({u"..", u"", u"/"}, u"%p"), (Names{u"01", u"02", u"03"}));

    const String note = String::FromUtf8("\xF0\x9D\x85\x9E"); // four bytes
    String melody(u'm');
    for (int i = 0; i < 100; ++i)
        melody += note;
    const Names cut = NamesOf({melody.Chars(), melody.Chars()}, u"%p");
    // One letter and 59 whole notes of two units each make 119. A 60th note would make 121, and no
    // note may be cut in half.
    EXPECT_EQ(cut[0].Length(), 1 + 2 * 59);
    // The number is added after the cut; otherwise long names would lose it and be equal again.
    EXPECT_EQ(cut[1], cut[0] + u" 02");
}

TEST(PartFileNames, PatternsNeedAToken) {
    EXPECT_TRUE(PatternHasToken(u"%p"));
    EXPECT_FALSE(PatternHasToken(u"Parts 100%"));
}

} // namespace
