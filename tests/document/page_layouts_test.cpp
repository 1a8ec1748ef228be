/*
 * Checks where pages lie beside each other, how far they are laid out on request, and what
 * listeners hear after an edit. The tests share a score of four staves and 300 bars, and ask its
 * PageLayouts by page index, by bar or by x. Indexes count from 0 while bars count from 1, and a
 * page without bars has 0 as its first bar. An edit reaches the pages and listeners when its
 * ScopedEdit closes, which is why the edits stand in blocks.
 */
#include "document/blank_score.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/changed_bars.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

class PageLayoutsTest : public testing::Test {
protected:
    PageLayoutsTest() {
        BuildEmptyScore(music, 4, 300);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    }

    Score score;
    Music& music = score.GetMusic();
    PageLayouts& pages = score.GetPages();
};

TEST_F(PageLayoutsTest, ArePlacedInSpreads) {
    const EditContext edit;
    music.GetEngravingRules().SetPageWmm(54.6875F, edit);
    // The x values below hold for a page of exactly 1000 units, which 54.6875 mm comes to.
    ASSERT_EQ(music.GetEngravingRules().GetPageW(kScore), 1000);
    const struct {
        int firstPage;
        std::vector<int> x;
    } cases[] = {{1, {160, 1416, 2416, 3672}}, {2, {256, 1256, 2512, 3512}}};
    // Pages of one spread touch, and 256 units lie between spreads. With first page number 1 the
    // first page stands alone on the right, so the second starts at 160 + 1000 + 256 = 1416 and
    // the third directly at 2416.
    for (const auto& c : cases) {
        score.GetScoreOptions().SetFirstPageNumber(c.firstPage, edit);
        for (int i = 0; i < 4; ++i) {
            int dx = 0;
            EXPECT_EQ(pages.GetPageX(kScore, i), c.x[i]);
            EXPECT_EQ(pages.GetPageAtX(kScore, c.x[i] + 5, dx), i);
            EXPECT_EQ(dx, 5);
        }
    }
    int dx = 0;
    score.GetScoreOptions().SetFirstPageNumber(1, edit);
    // 1300 lies between two pages: 140 past the end of the first (1160) and 116 before the second
    // (1416). The nearer one is given, with a negative distance.
    EXPECT_EQ(pages.GetPageAtX(kScore, 1300, dx), 1);
    EXPECT_EQ(dx, -116);
}

TEST_F(PageLayoutsTest, AreMadeAsFarAsTheyAreAskedFor) {
    ASSERT_TRUE(pages.GetPage(kScore, 0));
    EXPECT_EQ(pages.CountLaidOutPages(kScore), 1);
    // Layout goes on until a page contains bar 150 and stops there, so that page is the last one
    // laid out.
    Page* const page = pages.GetPageForBar(kScore, 150);
    ASSERT_TRUE(page);
    EXPECT_TRUE(page->Contains(150));
    EXPECT_EQ(pages.GetPage(kScore, pages.CountLaidOutPages(kScore) - 1), page);
    // The count needs the layout of the whole score. Bar 301 is the end behind the last bar, so it
    // belongs to no page.
    const int count = pages.GetPageCount(kScore);
    EXPECT_EQ(pages.GetPage(kScore, count), nullptr);
    EXPECT_EQ(pages.GetPageForBar(kScore, 301), nullptr);
    EXPECT_EQ(pages.GetPage(kScore, count - 1)->GetEndBar(), 301);

    Score blank;
    EXPECT_EQ(blank.GetPages().GetPage(kScore, 0)->GetFirstBar(), 0);
}

TEST_F(PageLayoutsTest, OfAPartWithoutStavesIsOneBlankPage) {
    Stave& stave = music.GetStaveAt(0);
    const PartSelection part(music.GetParts().Add({&stave}, EditContext()));
    EXPECT_EQ(pages.GetPage(part, 0)->GetFirstBar(), 1);
    // The temporary ScopedEdit lives until the end of this statement, so the edit is closed before
    // the pages are asked for again.
    music.RemoveStave(stave, ScopedEdit(music, u"Delete"_s));
    EXPECT_EQ(pages.GetPage(part, 0)->GetFirstBar(), 0);
    EXPECT_EQ(pages.GetPageCount(part), 1);
}

// Listens as a view does.
class Listener : public ScoreCallback {
public:
    // Keeps just the latest message; an earlier one is overwritten.
    void PagesChanged(int32_t, const PageChanges& change) override { pages = change; }
    void RedrawSuspended(bool on) override { isSuspended = on; }
    PageChanges pages;
    bool isSuspended = false;
};

TEST_F(PageLayoutsTest, TheScoreTellsWhichPagesChanged) {
    Listener listener;
    score.AddListener(listener);
    ASSERT_GT(pages.GetPageCount(kScore), 4);
    const Page& third = *pages.GetPage(kScore, 2);
    const int middle = (third.GetFirstBar() + third.GetEndBar()) / 2;
    // Bar numbers are taken before the edits, because the relayout below drops the pages from
    // index 2 on.
    const int last = pages.GetPage(kScore, 3)->GetFirstBar();
    {
        // In mid-page, so neither its first nor its end bar changes.
        ScopedEdit edit(music, u"Redraw");
        edit.Changes().AddRecoloured(middle);
    }
    // Recolouring moves nothing, so there is no page to lay out and just index 2 to draw again.
    EXPECT_EQ(listener.pages, (PageChanges{PageChanges::kNone, 2, 2}));

    {
        ScopedEdit edit(music, u"Relayout");
        edit.Changes().AddRedrawStave(last + 2);
    }
    // The changed bar is on page index 3, but layout starts again one page earlier, which leaves
    // indexes 0 and 1.
    EXPECT_EQ(listener.pages.firstLayout, 2);
    EXPECT_EQ(pages.CountLaidOutPages(kScore), 2);

    // What others miss while a script holds the score, they learn at its end.
    listener.pages = {};
    score.TakeHold(score.GetNullListener());
    EXPECT_TRUE(listener.isSuspended);
    for (int bar : {middle, 1}) {
        ScopedEdit edit(music, u"Redraw");
        edit.Changes().AddRedrawStave(bar);
    }
    // Both edits are closed by now, yet nothing has arrived while the score is held.
    EXPECT_EQ(listener.pages, PageChanges{});
    score.ReleaseHold(score.GetNullListener());
    EXPECT_FALSE(listener.isSuspended);
    // The held changes come as one, beginning at the lowest page, that of bar 1.
    EXPECT_EQ(listener.pages.firstRedraw, 0);
}

} // namespace
