/*
 * Puts lyrics at chosen heights into a score of one stave and two bars, converts them, and checks
 * the styles they end up with, the report and the undoing. The fixture owns the score and keeps
 * references into it; a test adds its lyrics first and then calls Convert, which hands back the
 * report.
 */
#include "document/lyric_style_converter.h"

#include "document/score.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class LyricStyles : public testing::Test {
protected:
    static Music& Build(Score& score) {
        BuildEmptyScore(score.GetMusic(), 1, 2);
        return score.GetMusic();
    }
    TextStyle& GetStyle(const StyleId& id) {
        return *music.GetHouseStyle().TextStyles().Find(id);
    }
    LyricItem& Add(int bar, int dy, TextStyle& style) {
        Bar& target = *music.GetStaveAt(0).GetBarAt(bar);
        return static_cast<LyricItem&>(*target.AddItem(std::make_shared<LyricItem>(
            int16_t{0}, StyledString(u"la", &style), 0, nullptr, static_cast<int16_t>(dy))));
    }
    String Convert() {
        String report;
        ConvertLyricsStyles(score, PartSelection(), report);
        return report;
    }

    Score score;
    // Build runs while the members are initialised, so score has to be declared before music, and
    // music before the styles looked up through it.
    Music& music = Build(score);
    TextStyle& verse1 = GetStyle(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    TextStyle& verse2 = GetStyle(StyleIds::TextStaffSpaceHypenLyricsVerse2);
};

TEST_F(LyricStyles, LinesOfLyricsGetTheStylesOfTheirVerses) {
    // Height decides the verse, across the barline: -40 and -58 form the upper line and become
    // verse 1, -75 and -74 the lower one and become verse 2.
    const LyricItem& lowest = Add(1, -75, verse1);
    const LyricItem& middle = Add(1, -58, verse2);
    const LyricItem& upper = Add(2, -40, verse2);
    const LyricItem& right = Add(2, -74, verse2);
    EXPECT_EQ(Convert(), u"Lyrics changed in bars: 1 2 ");
    EXPECT_EQ(upper.GetTextStyle(), &verse1);
    EXPECT_EQ(middle.GetTextStyle(), &verse1);
    EXPECT_EQ(lowest.GetTextStyle(), &verse2);
    EXPECT_EQ(right.GetTextStyle(), &verse2);
    EXPECT_TRUE(music.GetHouseStyle().TextStyles().FindByName(u"Lyrics verse 1"));
    EXPECT_EQ(Convert(), u"No change");

    // The run that changed nothing left no step behind, so one Undo takes back the styles and the
    // new name together.
    music.GetHistory().Undo();
    EXPECT_EQ(lowest.GetTextStyle(), &verse1);
    EXPECT_EQ(upper.GetTextStyle(), &verse2);
    EXPECT_FALSE(music.GetHouseStyle().TextStyles().FindByName(u"Lyrics verse 1"));
}

TEST_F(LyricStyles, SystemsWithFurtherVersesStay) {
    TextStyle& verse3 = GetStyle(StyleIds::TextStaffSpaceHypenLyricsVerse3);
    verse3.SetName(u"Lyrics verse 3");
    Add(1, -75, verse3);
    // One lyric of a third verse is enough to leave its whole system alone, this lyric included.
    const LyricItem& other = Add(1, -40, verse1);
    EXPECT_EQ(Convert(),
              u" Found Lyrics Verse 3 style on page 1 system 1 - ignoring\nNo change");
    EXPECT_EQ(other.GetTextStyle(), &verse1);
}

} // namespace
