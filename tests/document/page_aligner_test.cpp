/*
 * Checks that aligning pages moves their staves either to the heights of a model page or out to
 * the margins. The fixture builds four staves of 300 bars and widens one gap on the first page, so
 * that this page and the next start out unlike. A test takes the stave heights, aligns within an
 * edit of its own and then takes the heights again from the new layout.
 */
#include "document/page_aligner.h"

#include "document/score.h"
#include "layout/page.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

class PageAlignerTest : public testing::Test {
protected:
    PageAlignerTest() {
        BuildEmptyScore(music, 4, 300);
        for (const auto& stave : music.Staves())
            stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        // The first page has more room under its first stave.
        const ScopedEdit edit(music, String());
        const Page& first = *pages.GetPage(kScore, 0);
        for (int bar = first.GetFirstBar(); bar < first.GetSystem(0).GetEndBar(); ++bar)
            music.GetStaveAt(0).GetBarAt(bar)->SetGapBelowStave(400, edit);
    }
    // Runs from the top system down, so front() is the top stave of the page and back() the bottom
    // one.
    std::vector<int> Heights(int page) {
        std::vector<int> heights;
        const Page& laidOut = *pages.GetPage(kScore, page);
        for (int i = 0; i < laidOut.GetSystemCount(); ++i)
            for (const StaveLayout& stave : laidOut.GetSystem(i).GetStaves())
                heights.push_back(stave.y);
        return heights;
    }
    // The edit closes on return, so a single Undo takes back the whole alignment.
    void Align(int first, int last, const PageAligner::Wishes& wishes) {
        const ScopedEdit edit(music, String());
        PageAligner(score, edit).Align(first, last, wishes);
    }

    Score score;
    Music& music = score.GetMusic();
    PageLayouts& pages = score.GetPages();
};

TEST_F(PageAlignerTest, StavesStandAsOnTheModel) {
    const std::vector<int> model = Heights(0);
    const std::vector<int> before = Heights(1);
    // If the pages were alike from the start, the checks below would pass without any alignment.
    ASSERT_NE(model, before);
    Align(0, 2, {});
    EXPECT_EQ(Heights(0), model);
    EXPECT_EQ(Heights(1), model);
    EXPECT_EQ(Heights(2), model);
    music.GetHistory().Undo();
    EXPECT_EQ(Heights(1), before);

    // Page 2 is a left one, page 3 its neighbour.
    Align(0, 2, {PageAligner::Wishes::Model::LeftPages});
    // The first page with its wide gap must not serve as the model here, so both pages show the
    // heights that index 1 had before.
    EXPECT_EQ(Heights(1), before);
    EXPECT_EQ(Heights(2), before);
}

TEST_F(PageAlignerTest, StavesReachTheMargins) {
    const std::vector<int> before = Heights(1);
    {
        const ScopedEdit edit(music, String());
        const Page& page = *pages.GetPage(kScore, 1);
        for (int bar = page.GetFirstBar(); bar < page.GetSystem(0).GetEndBar(); ++bar)
            music.GetSystemStave().GetBarAt(bar)->SetGapBelowStave(700, edit);
    }
    // Heights count upwards: the wider gap under the system stave pushes the top stave down, to a
    // smaller y.
    ASSERT_LT(Heights(1).front(), before.front());
    Align(1, 1, {PageAligner::Wishes::Model::None, true, true});
    EXPECT_EQ(Heights(1).front(), before.front());
    // One unit of rounding is allowed at the bottom, none at the top.
    EXPECT_NEAR(Heights(1).back(), before.back(), 1);
}

} // namespace
