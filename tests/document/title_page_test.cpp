/*
 * Checks what a title page added before the music does to the score: where the name of a part
 * appears, and that the music behind it still begins with its stave types and with bar number 1,
 * also after bars there are inserted or removed.
 */
#include "document/title_page.h"

#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/title_page_bar.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(TitlePageTest, HasTheNameOfThePart) {
    const EditContext edit;
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 1, 4);
    music.GetParts().Add({&music.GetStaveAt(0)}, edit);
    ASSERT_TRUE(AddTitlePage(score, edit));
    // Name texts are items of the system stave, so counting there is enough.
    const auto countNames = [&](int bar) {
        return std::ranges::count_if(
            music.GetSystemStave().GetBarAt(bar)->Items(),
            [](const Item* item) { return MusicParts::IsNameText(*item); });
    };
    EXPECT_EQ(countNames(1), 2) << "the other one is over the next pages";
    EXPECT_EQ(countNames(2), 0);
}

// Bars before the music, or without its first ones, begin it as it did.
TEST(TitlePageTest, TheMusicBehindItBeginsWithItsSigns) {
    const EditContext edit;
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 2, 4);
    for (const auto& stave : music.Staves())
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    ASSERT_TRUE(AddTitlePage(score, edit));
    // Bar 1 is the title page, so the music begins at bar 2 whatever happens behind it.
    const auto expectStart = [&](int bars) {
        EXPECT_TRUE(IsTitlePage(music, 1));
        EXPECT_EQ(music.GetNumBars(), bars);
        for (const auto& stave : music.Staves())
            EXPECT_EQ(stave->GetStaveTypeAt(2, 0, PartSelection())->StaveLines, 5);
        EXPECT_EQ(music.GetSystemStave().GetBarNumber(2), 1);
    };
    expectStart(5);
    // Inserts right behind the title page, so a new bar becomes the first of the music and has to
    // take over its signs: 5 + 2 = 7 bars. Removing that bar hands them on once more and leaves 6.
    InsertWholeBars(music, 2, 2, 1024, edit);
    expectStart(7);
    RemoveWholeBars(music, 2, 1, edit);
    expectStart(6);
}
