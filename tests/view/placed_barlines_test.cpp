/*
 * Places barlines, breaks, bars and titles by commands, tools and clicks, and checks how the score
 * reads afterwards. The tests first select notes, whole bars or a barline, since the selection
 * tells a command where to act. They then compare short texts: Barlines() names bar, place and
 * type of each special barline, and Breaks() has one digit for each bar. Undoing is often checked
 * too, and it clears the score for the next case of a table.
 */
#include "commands/command.h"
#include "core/resources/res_id.h"
#include "score/bars/bar_spacing.h"
#include "texts/editing.h"
#include "view/commands/text_commands.h"
#include "view/placing_fixture.h"
#include "view/tools/key_signature_tool.h"
#include "view/tools/tool_use.h"

namespace {

using PlacedBarlinesTest = PlacingTest;

// After the selected note, at the selected barline, or around the selected bars.
TEST_F(PlacedBarlinesTest, BarlinesStandAtTheSelection) {
    enum class Selected { LastNote, Barline, Bars };
    const struct {
        Selected selected;
        int command;
        const char* barlines;
    } cases[] = {
        {Selected::LastNote, Command::DoubleBarline, "2 end 3"},
        {Selected::LastNote, Command::StartRepeat, "3 start 0"},
        {Selected::LastNote, Command::EndRepeat, "2 end 1"},
        {Selected::Barline, Command::FinalBarline, "8 end 4"},
        {Selected::Bars, Command::StartRepeat, "2 start 0"},
        {Selected::Bars, Command::EndRepeat, "3 end 1"},
        {Selected::Bars, Command::InvisibleBarline, "3 end 5"},
    };
    // The last note is the one at 768 in bar 2, so a start repeat goes to the beginning of bar 3.
    // With bars 2 to 3 selected it stands before bar 2, and an end repeat after bar 3. Ctrl+Z
    // removes the barline for the next case.
    for (const auto& each : cases) {
        if (each.selected == Selected::LastNote) Click(PointAt(2, 768, 8));
        if (each.selected == Selected::Barline) SelectBarline(8);
        if (each.selected == Selected::Bars) SelectNotes(2, kBarStart, 3, kBarEnd);
        Do(each.command);
        EXPECT_EQ(each.barlines, Barlines());
        EXPECT_EQ(8, music.GetNumBars());
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Barlines());
    }
}

TEST_F(PlacedBarlinesTest, ANewKeyKeepsTheRepeatBeforeIt) {
    const struct {
        int bar; // where the barline is placed
        int command;
        const char* barlines;
    } cases[] = {
        {3, Command::EndRepeat, "3 end 1"},
        {0, 0, "3 end 3"},
    };
    // With bar 0 no barline is placed, and the key in bar 4 brings a double barline (3) to the end
    // of bar 3. In the other case the repeat (1) that is already there has to stay.
    for (const auto& each : cases) {
        if (each.bar > 0) {
            SelectNotes(each.bar, kBarStart, each.bar, kBarEnd);
            Do(each.command);
        }
        SelectNotes(4, kBarStart, 4, kBarEnd);
        UseTool(*view, std::make_unique<KeySignatureTool>(PartSelection(), owner,
                                                          KeySignatureTool::Key{.sharps = 1}));
        EXPECT_EQ(each.barlines, Barlines());
        while (!Barlines().empty())
            music.GetHistory().Undo();
    }
}

// The keyboard finds back to the notes beside it.
TEST_F(PlacedBarlinesTest, NotesComeBeforeAndAfterABarline) {
    const auto selectedBar = [this] {
        const Selection* const entry = music.GetSelectionList().GetFirst(view->GetPart());
        return entry->GetObject()->TypeId() == TypeCode::NoteRest ? entry->GetBarNumber() : 0;
    };
    SelectBarline(1);
    Do(Command::NextObject);
    EXPECT_EQ(2, selectedBar());
    SelectBarline(1);
    Do(Command::PreviousObject);
    EXPECT_EQ(1, selectedBar());

    Click(PointAt(1, 256, 1)); // a repeat after an upbeat
    Do(Command::EndRepeat);
    ASSERT_EQ("1 inside 1", Barlines());
    // The repeat stands inside bar 1, so the next note is still one of bar 1.
    Do(Command::NextObject);
    EXPECT_EQ(1, selectedBar());
}

TEST_F(PlacedBarlinesTest, AClickedBarlineEndsItsSystem) {
    const int end = music.GetScoreBar(3).GetSpacings(kFullScore).BarEnd().GetX();
    POINT at = PointAt(3, 0, 0);
    // PointAt gives the place of position 0. Adding the distance from there to the end of the bar,
    // less 20 units, puts the click just before the barline.
    at.x += view->GetViewTransform().ScoreLengthToPixels(
        end - music.GetScoreBar(3).GetXForPosition(kFullScore, 0, true) - 20);
    Click(at);
    EXPECT_NE(std::string::npos, Selected().find("BarSpacing")) << Selected();
    Do(Command::SystemBreakOrText);
    // A bar with nothing set has 7, and 6 is a system break, here after bar 3. GetEndBar() is one
    // past the last bar of the system, hence 4.
    EXPECT_EQ("77677777", Breaks());
    EXPECT_EQ(4, FirstSystem().GetEndBar());
    SavePicture("break");
    Do(Command::SystemBreakOrText);
    EXPECT_EQ("77777777", Breaks());
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("77777777", Breaks());
    EXPECT_LT(4, FirstSystem().GetEndBar());
}

TEST_F(PlacedBarlinesTest, BreaksOfAPassage) {
    const struct {
        int command;
        int first;
        int last;
        const char* breaks;
    } cases[] = {
        {Command::MakeIntoSystem, 3, 5, "76116777"},   {Command::MakeIntoSystem, 3, 3, "76677777"},
        {Command::MakeIntoPage, 1, 3, "33477777"},     {Command::MakeIntoPage, 4, 5, "77434777"},
        {Command::KeepBarsTogether, 2, 4, "71117777"}, {Command::UnlockLayout, 2, 4, "77777777"},
    };
    // To make bars 3 to 5 a system, bars 2 and 5 get a break (6) and the bars between them get 1.
    // Pages use 4 and 3 in the same way. A passage from bar 1 has no bar before it to change.
    for (const auto& each : cases) {
        SelectNotes(each.first, kBarStart, each.last, kBarEnd);
        Do(each.command);
        EXPECT_EQ(each.breaks, Breaks());
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("77777777", Breaks());
    }
    // Locked bars keep their systems.
    const int end = FirstSystem().GetEndBar();
    SelectNotes(1, kBarStart, 8, kBarEnd);
    Do(Command::LockLayout);
    EXPECT_EQ(end, FirstSystem().GetEndBar());
    EXPECT_EQ('1', Breaks().front());
    EXPECT_EQ('7', Breaks().back()) << "bars that are added go on there";
}

TEST_F(PlacedBarlinesTest, EmptyBarsJoinInAMultirest) {
    // Gives one digit for each step of the first system, the number of bars it covers: 116 means
    // bars 1 and 2 alone and bars 3 to 8 joined.
    const auto steps = [&] {
        std::string bars;
        for (const SystemStep& step : FirstSystem().GetSteps())
            bars += std::to_string(step.BarCount());
        return bars;
    };
    Do(Command::ShowMultirests);
    EXPECT_EQ("116", steps());
    SavePicture("multirest");
    // A click on its line means all its bars.
    Click(PointOnRestOfBar(3));
    const MusicSelectionList& selection = music.GetSelectionList();
    EXPECT_EQ(SelectionRange(0, 3, kBarStart, 0, 8, kBarEnd), selection.GetRange());
    // Barline 4 lies within the joined bars, which part into 3 to 4 and 5 to 8.
    SelectBarline(4);
    Do(Command::SplitMultirest);
    EXPECT_EQ("1124", steps());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("116", steps());
}

TEST_F(PlacedBarlinesTest, AFinalBarlineStaysAtTheEnd) {
    SelectNotes(8, kBarStart, 8, kBarEnd);
    Do(Command::FinalBarline);
    const std::string before = Barlines();
    // Four quarters fill bar 8, so the G needs a bar 9, and the final barline moves there. One
    // undo takes back the G together with its bar and the move.
    Type("N5CDEFG");
    EXPECT_EQ("0 q G6  256 q r  512 h r", Bar(9));
    EXPECT_EQ("9 end 4", Barlines());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(before, Barlines());
    Do(Command::AddBarAtEnd);
    EXPECT_EQ("9 end 4", Barlines());
    // But where a movement ends, another one begins.
    music.GetScoreBar(9).SetSectionEnd(true, EditContext());
    Do(Command::AddBarAtEnd);
    EXPECT_EQ("9 end 4", Barlines());
}

TEST_F(PlacedBarlinesTest, NewBarsComeAfterTheSelection) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    Do(Command::SingleBar);
    EXPECT_EQ(9, music.GetNumBars());
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(3));
    EXPECT_EQ(2, music.GetSelectionList().GetRange().GetStartBar());
    // The score has ten bars by the second round, so barline 10 is the last one and the new bar
    // goes to the very end.
    for (const int barline : {3, 10}) {
        SelectBarline(barline);
        const int bars = music.GetNumBars();
        Do(Command::SingleBar);
        EXPECT_EQ(bars + 1, music.GetNumBars());
        EXPECT_EQ(barline + 1, music.GetSelectionList().GetRange().GetStartBar());
    }
    // With nothing selected, a click tells where: also behind the last barline.
    for (const int position : {0, kWholeNote - 1}) {
        Key(VK_ESCAPE);
        Do(Command::SingleBar);
        const int last = music.GetNumBars();
        Click(PointAt(last, position, 0));
        EXPECT_EQ(last + 1, music.GetNumBars());
        // A click at the start of the last bar puts the new one before it, under the old number; a
        // click near its end puts it behind.
        EXPECT_EQ(position == 0 ? last : last + 1,
                  music.GetSelectionList().GetRange().GetStartBar());
    }
}

TEST_F(PlacedBarlinesTest, ASongBelowAnotherOneLeavesItsEndAlone) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    Do(Command::FinalBarline);
    SelectBarline(1);
    Do(Command::SystemBreakOrText);
    const std::string barlines = Barlines();
    const int steps = CountSteps();
    SelectNotes(2, kBarStart, 2, kBarEnd);
    CreateText(*view, StyleIds::TextSystemPageAlignedTitle);
    Drive({"text Song", "key escape"});
    EXPECT_TRUE(music.GetScoreBar(1).IsSectionEnd(kFullScore));
    SelectNotes(2, kBarStart, 2, kBarEnd);
    // A new key in bar 2 brings a double barline to the end of bar 1 where nothing else stands.
    // Here bar 1 ends a section with a final barline, which has to stay.
    UseTool(*view, std::make_unique<KeySignatureTool>(PartSelection(), owner,
                                                      KeySignatureTool::Key{.sharps = 2}));
    EXPECT_EQ(barlines, Barlines());
    while (CountSteps() > steps)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_FALSE(music.GetScoreBar(1).IsSectionEnd(kFullScore));
}

TEST_F(PlacedBarlinesTest, ATitleIsNotRepeated) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    CreateText(*view, StyleIds::TextSystemPageAlignedTitle);
    Drive({"text Song", "key escape"});
    const int steps = CountSteps();
    Do(Command::Repeat);
    // Without room the command gives a message and leaves no step to undo.
    EXPECT_EQ(CountSteps(), steps);
    EXPECT_EQ(owner.lastMessage, ResId(Texts::NoRoomToRepeat).GetString());
}

} // namespace
