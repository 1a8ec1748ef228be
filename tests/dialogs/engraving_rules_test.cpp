/*
 * Edits engraving rules through the pages of their property sheet and checks what arrives in the
 * score and its undo history. The fixture gives a test a new score, and Visit stands for one
 * opening of the sheet: Show creates a page and returns it, the test fills in controls by number,
 * and Accept applies the pages that were created. Tests that look at the history end their Visit
 * first.
 */
#include "dialogs/engraving/house_style_sheet_context.h"
#include "document/score.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/list_property_sheet.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/text_style.h"
#include "score/options/music_options.h"
#include "score/staves/system_stave.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Places in the list that MakePages returns, counted from 0. A page put in or taken out moves
// those behind it, and these numbers with them.
enum Page {
    BarNumbers = 2,
    Beams = 5,
    Notes = 11,
    Slurs = 14,
    Staves = 15,
    Ties = 17,
    TiePlacement = 18,
    TimeSignatures = 19
};

class EngravingRules : public testing::Test {
protected:
    EngravingRules() {
        StartGuiFramework();
        UseProgramResources();
        BuildEmptyScore(score.GetMusic(), 2, 4);
    }

    // The sheet without its loop: OK stores the pages that were shown.
    class Visit {
    public:
        // The sheet is given the list while it is still empty, because the pages need the sheet to
        // be made. The list therefore has to be filled before Create.
        explicit Visit(Score& score, int32_t part = kFullScore)
            : context(nullptr, score, PartSelection(part)), sheet(nullptr, u"Rules", shown),
              pages(context.MakePages(&sheet)) {
            for (const auto& page : pages)
                shown.push_back(page.get());
            sheet.Create();
        }
        PropertySheetPage& Show(int page) {
            sheet.SelectPage(page);
            return *pages[static_cast<size_t>(page)];
        }
        void Accept() {
            // A page that was never shown has no controls to read from.
            for (const auto& page : pages)
                if (page->IsCreated()) page->Apply();
        }

        // The order matters: the sheet is built with the context's score and the list, and the
        // pages with the sheet. Being last, the pages are destroyed first, while the sheet still
        // exists.
        HouseStyleSheetContext context;
        PropertySheetPageList shown;
        ListPropertySheet sheet;
        std::vector<std::unique_ptr<PropertySheetPage>> pages;
    };

    MusicOptions& Rules() { return score.GetMusic().GetEngravingRules(); }
    int Steps() { return score.GetMusic().GetHistory().UndoSteps().GetCount(); }

    Score score;
};

} // namespace

TEST_F(EngravingRules, LookingAtAllPagesChangesNothing) {
    {
        Visit visit(score);
        ASSERT_EQ(visit.pages.size(), 21u);
        for (int page = 0; page < 21; ++page)
            visit.Show(page);
        // Applying turns the text of the controls back into numbers. Where nobody typed, that must
        // not count as a change.
        visit.Accept();
    }
    EXPECT_EQ(Steps(), 0);
    EXPECT_FALSE(score.IsModified());
}

TEST_F(EngravingRules, OneVisitIsOneStep) {
    {
        Visit visit(score);
        visit.Show(Slurs).SetControlText(283, u"20"); // percent
        visit.Show(Staves).SetControlText(546, u"7.5");
        visit.Show(Staves).SetControlText(156, u"0.25");
        visit.Show(Beams).SetControlText(439, u"0.12");
        visit.Show(Beams).SetControlText(442, u"0.1");
        visit.Show(TiePlacement).SetControlText(238, u"300");
        visit.Accept();
    }
    const PenStyle& pen = *score.GetMusic().GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    // 20 percent is stored as 1638, a fifth of 8192 without the fraction. The 6144 that comes back
    // with Undo is 75 percent.
    EXPECT_EQ(Rules().GetSlurShoulder(), 1638);
    // The pen width of 0.25 is stored as 8, so 1 in the dialog is 32 in the score. The gap of 7.5
    // makes 240, and 128 is added to it.
    EXPECT_EQ(score.GetScoreOptions().GetDefaultStaveGap(kFullScore), 368);
    EXPECT_EQ(pen.Width, 8);
    EXPECT_EQ(Rules().GetBeamSlant2nd(), 8);
    EXPECT_EQ(Rules().GetBeamSlant3rd(), 0);
    // The 300 that was typed is cut to 255.
    EXPECT_EQ(Rules().GetTiesMaxShiftHead(), 255);
    // Six values on four pages make a single step, so one Undo brings them all back.
    ASSERT_EQ(Steps(), 1);
    score.GetMusic().GetHistory().Undo();
    EXPECT_EQ(Rules().GetSlurShoulder(), 6144);
    EXPECT_EQ(score.GetScoreOptions().GetDefaultStaveGap(kFullScore), 304);
    EXPECT_LT(pen.Width, 8);
}

// A gap of its own above the first system is room for the title. More room between systems doesn't
// take it away.
TEST_F(EngravingRules, FirstSystemKeepsItsPlaceUnderTheTitle) {
    Music& music = score.GetMusic();
    music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(500, EditContext());
    // Asked anew after each change, since the layout may have moved.
    const auto top = [&] {
        return score.GetPages().GetPage(PartSelection(), 0)->GetSystem(0).GetStaves()[0].y;
    };
    const int before = top();
    {
        Visit visit(score);
        visit.Show(Staves).SetControlText(547, u"20");
        visit.Accept();
    }
    // Shows that the wider gap did arrive; otherwise the unchanged position would prove nothing.
    EXPECT_GT(score.GetScoreOptions().GetDefaultSystemGap(kFullScore), 120);
    EXPECT_EQ(top(), before);
    music.GetHistory().Undo();
    // Undo takes back the visit and leaves the gap that was set before it.
    EXPECT_EQ(music.GetSystemStave().GetBarAt(1)->GapBelowStave().Get(PartSelection()).size, 500);
    EXPECT_EQ(top(), before);
}

// A part changes its own notes, not those of the score.
TEST_F(EngravingRules, PartsHaveTheirOwn) {
    constexpr int32_t part = 3;
    {
        // The part goes to the context, which makes the pages read and write that part's values.
        // The full score keeps its 75.
        Visit visit(score, part);
        visit.Show(Notes).SetControlText(143, u"60");
        visit.Accept();
    }
    EXPECT_EQ(Rules().GetCueNoteScale(part), 60);
    EXPECT_EQ(Rules().GetCueNoteScale(kFullScore), 75);
}

TEST_F(EngravingRules, ControlsThatDependOnOthersFollowThem) {
    constexpr int noBarNumbers = 4;
    // These are set before the visit, because the pages take their first state from the rules.
    Rules().SetBarNumberFreq(noBarNumbers, EditContext());
    Rules().SetMultiRestBarNumberStyle(1, EditContext());
    Rules().SetTimeSignatureTextStyle(StyleId(u"gone"), EditContext());
    Visit visit(score);
    // Shown before the ties page, so that the change made there has to reach a page that already
    // exists.
    PropertySheetPage& placement = visit.Show(TiePlacement);
    EXPECT_TRUE(placement.IsEnabled(418));
    PropertySheetPage& ties = visit.Show(Ties);
    // The two buttons are switched by hand, one off and one on; the command then lets the page
    // react.
    ties.CheckButton(404, false);
    ties.CheckButton(402, true);
    ties.OnCommand(402, 0, nullptr);
    EXPECT_FALSE(placement.IsEnabled(418)); // of the other page

    PropertySheetPage& beams = visit.Show(Beams);
    beams.CheckButton(543, false);
    beams.OnCommand(543, 0, nullptr);
    EXPECT_FALSE(beams.IsEnabled(439));
    beams.CheckButton(543, true);
    beams.OnCommand(543, 0, nullptr);
    EXPECT_TRUE(beams.IsEnabled(439));
    EXPECT_EQ(beams.GetControlText(222), u"0.0938");

    PropertySheetPage& numbers = visit.Show(BarNumbers);
    constexpr int belowMultirests = 329, editTextStyle = 325, editTimeStyle = 502;
    // With bar numbers turned off this control has nothing to act on, but the text style can still
    // be edited.
    EXPECT_FALSE(numbers.IsEnabled(belowMultirests));
    EXPECT_TRUE(numbers.IsEnabled(editTextStyle));
    EXPECT_TRUE(visit.Show(TimeSignatures).IsEnabled(editTimeStyle)); // one can be chosen
}
