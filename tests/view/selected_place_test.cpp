/*
 * Checks which stave and bar a new clef, note or barline goes to when the selection belongs to all
 * staves or to a part. Each test makes a selection by a command, a key or a click, then uses a
 * tool or types, and reads the music of the staves. The typed text N5C starts note input, chooses
 * a quarter and enters a C.
 */
#include "commands/command.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/music_parts.h"
#include "score/options/score_options.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"
#include "view/tools/clef_tool.h"
#include "view/tools/tool_use.h"

namespace {

// What belongs to all staves is on none: new objects and notes go to a stave that is seen.
class SelectedPlaceTest : public EditingTest {
protected:
    static constexpr int32_t kPart = 3;

    SelectedPlaceTest() : EditingTest(3) {}
    // Makes a part of one stave and paints it, so that what follows sees the layout of the part
    // and not that of the score.
    void ShowPartOf(int stave) {
        view->GetScore().GetScoreOptions().MakeOverridesForPart(kPart);
        music.GetParts().StorePartStaves(kPart, {&music.GetStaveAt(stave)});
        view->ShowPart(PartSelection(kPart));
        Paint();
    }
    void UseClef() {
        UseTool(*view,
                std::make_unique<ClefTool>(view->GetPart(), owner, StyleIds::ClefBass, true));
    }
    // A clef before a bar is stored at the end of the bar before it. For bar 1 that is bar 0,
    // which also holds what stands at the head of the score.
    bool HasClefBefore(int bar, int stave) {
        return music.GetStaveAt(stave).GetBarAt(bar - 1)->FindItem(TypeCode::Clef, kBarEnd,
                                                                   kBarEnd);
    }
};

TEST_F(SelectedPlaceTest, WhatIsCreatedInAPartGoesToItsOwnStave) {
    ShowPartOf(1);
    view->GoToBar(3);
    DoViewCommand(*view, Command::RehearsalMark);
    view->GoToBar(3); // begins with the mark
    UseClef();
    EXPECT_TRUE(HasClefBefore(3, 1));
    EXPECT_FALSE(HasClefBefore(3, 0));
    view->GoToBar(4);
    Type("N5C");
    EXPECT_EQ("0 q C3  256 q r  512 h r", Bar(4, 1));
    EXPECT_EQ("0 BarRest", Bar(1, 0));
}

TEST_F(SelectedPlaceTest, NotesAreTypedIntoTheSelectedBar) {
    view->GoToBar(3);
    DoViewCommand(*view, Command::SingleBar); // which is selected
    Type("N5C");
    EXPECT_EQ("0 q C5  256 q r  512 h r", Bar(4));
    EXPECT_EQ("0 BarRest", Bar(1));
    Key(VK_ESCAPE);
}

TEST_F(SelectedPlaceTest, AClickChoosesTheStaveOfWhatBelongsToAll) {
    view->GoToBar(2);
    const int end = music.GetScoreBar(2).GetSpacings(kFullScore).BarEnd().GetX();
    POINT barline = PointAt(2, 0, 0, 1);
    // Moves the point from the first position of bar 2 to 20 units before its end, measured in the
    // spacing of the full score and turned into pixels.
    barline.x += view->GetViewTransform().ScoreLengthToPixels(
        end - music.GetScoreBar(2).GetXForPosition(kFullScore, 0, true) - 20);
    Click(barline);
    EXPECT_NE(std::string::npos, Selected().find("BarSpacing")) << Selected();
    UseClef();
    EXPECT_TRUE(HasClefBefore(3, 1));
    Click(barline);
    Type("N5C");
    EXPECT_EQ("0 BarRest", Bar(3, 0));
    EXPECT_NE("0 BarRest", Bar(3, 1));
}

TEST_F(SelectedPlaceTest, AClefForTheWholeScoreStandsBeforeTheKey) {
    Key('A' | KeyCode::kCtrl);
    UseClef();
    EXPECT_TRUE(HasClefBefore(1, 0));
}

// The square right of a system belongs to the record of its first bar.
TEST_F(SelectedPlaceTest, TheSquareAfterASystemMeansItsLastBar) {
    SystemStave& stave = music.GetSystemStave();
    {
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(1), music.GetScoreBar(1),
                                            BarSpacing::RightIndent, edit);
    }
    // The end bar of a system is exclusive, so the last bar is one less. The barline belongs there
    // and not in bar 1, where the selected square is recorded.
    const int last = view->GetPage(0)->GetSystem(0).GetEndBar() - 1;
    DoViewCommand(*view, Command::FinalBarline);
    EXPECT_TRUE(stave.GetBarAt(last)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
}

} // namespace
