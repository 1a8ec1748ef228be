#include "commands/command.h"
#include "layout/page.h"
#include "noteinput/editing_fixture.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/lines/trill_line.h"
#include "score/note_properties.h"
#include "score/options/music_options.h"
#include "score/signatures/special_barline.h"
#include "score/stave_state.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/system_stave.h"
#include "view/commands/line_commands.h"
#include "view/commands/score_view_commands.h"
#include "view/commands/text_commands.h"
#include "view/tools/key_signature_tool.h"
#include "view/tools/stave_type_tool.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"
#include "view/tools/transposition_tool.h"
#include "view/tools/tuplet_tool.h"

namespace {

// Two bars of crotchets, C to C, and empty ones after them.
class PlacingTest : public EditingTest {
protected:
    PlacingTest() {
        Click(PointAt(1, 512, 0));
        Type("N5CDEFGABCN");
        Key(VK_ESCAPE);
    }
    // "bar position length", of lines with the selected end.
    std::string Lines() {
        std::string lines;
        for (int stave : {0, Music::kSystemStaveNumber}) {
            for (int bar = 0; bar <= music.GetNumBars(); ++bar) {
                for (const Item* item : music.GetStave(stave).GetBarAt(bar)->Items()) {
                    if (!item->IsLine()) continue;
                    if (!lines.empty()) lines += "  ";
                    lines += std::to_string(bar) + " " + std::to_string(item->Position()) + " " +
                             std::to_string(static_cast<const Line*>(item)->GetDuration());
                }
            }
        }
        return lines;
    }
    void SelectNotes(int fromBar, int from, int toBar, int to) {
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectRange(SelectionRange(0, fromBar, from, 0, toBar, to), edit);
    }
    // "bar position type", of barlines that are no ordinary ones.
    std::string Barlines() {
        std::string lines;
        for (int bar = 0; bar <= music.GetNumBars(); ++bar) {
            for (const Item* item : music.GetSystemStave().GetBarAt(bar)->Items()) {
                if (item->TypeId() != TypeCode::SpecialBarline) continue;
                const auto type = static_cast<const SpecialBarline*>(item)->GetBarlineType();
                const char* const place = item->Position() == kBarEnd     ? " end "
                                          : item->Position() == kBarStart ? " start "
                                                                          : " inside ";
                if (!lines.empty()) lines += "  ";
                lines += std::to_string(bar) + place + std::to_string(static_cast<int>(type));
            }
        }
        return lines;
    }
    // What the user chose for the ends of bars 1 to 8, as the numbers of BarBreak.
    std::string Breaks() {
        std::string breaks;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            breaks +=
                std::to_string(static_cast<int>(music.GetScoreBar(bar).GetOwnBreak(kFullScore)));
        return breaks;
    }
    void SelectBarline(int bar) {
        const ScopedEdit edit(music, u"Select");
        SystemStave& stave = music.GetSystemStave();
        music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(bar), music.GetScoreBar(bar), 0,
                                            edit);
    }
    const System& FirstSystem() { return view->GetPage(0)->GetSystem(0); }
    bool Do(int command) { return DoViewCommand(*view, command); }
};

TEST_F(PlacingTest, ALineStartsAtTheSelectedNoteAndIsTakenOn) {
    Click(PointAt(1, 512, 3));
    const int steps = CountSteps();
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    EXPECT_EQ(CountSteps(), steps + 1);
    EXPECT_EQ("1 512 256", Lines());
    Do(Command::Play);
    Do(Command::Play);
    EXPECT_EQ("1 512 768", Lines());
    Do(Command::ExtendLineToNote);
    EXPECT_EQ("1 512 512", Lines());
    SavePicture("slur");
    for (int i = 0; i < 4; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("", Lines());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("1 512 256", Lines());
}

TEST_F(PlacingTest, WithNothingSelectedNotesBeginOnThePageInSight) {
    {
        const ScopedEdit edit(music, u"Bars");
        music.AddBars(9, 150, kWholeNote, edit);
    }
    const int last = view->GetGeometry().GetPageCount() - 1;
    ASSERT_GT(last, 0);
    view->GoToPage(last);
    Paint();
    Type("N");
    EXPECT_EQ(owner.GetCaret().bar, view->GetPage(last)->GetFirstBar());
}

TEST_F(PlacingTest, AHairpinEndsBehindItsFirstNote) {
    Click(PointAt(1, 512, 3));
    CreateLine(*view, StyleIds::LineStaffHairpinCrescendo);
    Do(Command::Play);
    for (int i = 0; i < 3; ++i)
        Do(Command::ExtendLineToNote);
    EXPECT_EQ("1 512 256", Lines());
}

// One who goes to the drums reads their clef, and the old one when the lines come back.
TEST_F(PlacingTest, ClefsFollowTheTypeOfTheStave) {
    const StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    for (const auto& [bar, type] : {std::pair(2, u"1 line (triangle)"_s), {4, u"5 lines"_s}}) {
        SelectNotes(bar, 0, bar, 0);
        UseTool(*view, std::make_unique<StaveTypeTool>(PartSelection(), owner, view->GetScore(),
                                                       types.FindByName(type)->GetId()));
    }
    const auto clefAt = [&](int bar) {
        return music.GetStaveAt(0).GetPartStateAtBar({}, bar, 0).GetClefStyle()->GetId();
    };
    EXPECT_EQ(clefAt(1), StyleIds::ClefTreble);
    EXPECT_EQ(clefAt(2), StyleIds::ClefPercussion);
    EXPECT_EQ(clefAt(3), StyleIds::ClefPercussion);
    EXPECT_EQ(clefAt(4), StyleIds::ClefTreble);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(clefAt(4), StyleIds::ClefPercussion);
}

TEST_F(PlacingTest, ATrillGoesToTheNextNoteOfTheKey) {
    constexpr int halfStep = 2; // quarter tones
    constexpr int wholeStep = 4;
    for (const auto& [position, interval] : {std::pair{256, wholeStep}, {512, halfStep}}) {
        SelectNotes(1, position, 1, position);
        CreateLine(*view, StyleIds::LineStaffTrill);
        const auto at = static_cast<int16_t>(position);
        const Item* const trill =
            music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Trill, at, at);
        ASSERT_TRUE(trill);
        EXPECT_EQ(static_cast<const TrillLine*>(trill)->GetDeltaQuarterTones(), interval);
    }
}

TEST_F(PlacingTest, LinesGoAlongASelectedPassage) {
    struct Case {
        StyleId style;
        int toBar;
        int to;
        const char* line;
    };
    const Case cases[] = {
        {StyleIds::LineStaffSlurDown, 2, 256, "1 256 1024"}, // from the first note to the last
        {StyleIds::LineStaffSlurDown, 2, kBarEnd, "1 256 1536"},
        {StyleIds::LineStaffHairpinCrescendo, 2, 256, "1 256 1280"}, // the last one is covered
        {StyleIds::LineStaffOctavaPlus8, 2, kBarEnd, "1 256 1792"},
        {StyleIds::LineSystemRepeat1st, 2, 256, "1 0 2048"}, // from barline to barline
    };
    for (const Case& each : cases) {
        SelectNotes(1, 256, each.toBar, each.to);
        CreateLine(*view, each.style);
        EXPECT_EQ(each.line, Lines());
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Lines());
        EXPECT_TRUE(music.GetSelectionList().IsRange());
    }
}

TEST_F(PlacingTest, LinesOfABarEndBeforeItsBarline) {
    const BarSpacing& bar = music.GetScoreBar(1);
    const int barline = bar.GetSpacings(kFullScore).BarEnd().GetX();
    for (const StyleId& style :
         {StyleIds::LineStaffHairpinDiminuendo, StyleIds::LineStaffOctavaPlus8}) {
        SelectNotes(1, kBarStart, 1, kBarEnd);
        CreateLine(*view, style);
        Paint();
        const auto [page, region] =
            view->FindRegionOf(*music.GetSelectionList().GetFirst(PartSelection())->GetObject());
        ASSERT_TRUE(region);
        int right = 0;
        for (const DrawnRegion& each : page->regions)
            if (each.item == region->item) right = std::max<int>(right, each.right);
        EXPECT_LT(right, barline);
        EXPECT_GT(right, bar.GetXForPosition(kFullScore, 768, true));
        Key('Z' | KeyCode::kCtrl);
    }
}

TEST_F(PlacingTest, AClickPlacesTheLineOfTheTool) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffPedal);
    EXPECT_EQ("", Lines());
    Click(PointAt(2, 256, -12));
    EXPECT_EQ("2 256 256", Lines());
    Click(PointAt(2, 512, -12)); // the tool is gone
    EXPECT_EQ("2 256 256", Lines());
}

TEST_F(PlacingTest, ASlurBeginsAtTheNoteThatIsClicked) {
    Key(VK_ESCAPE);
    for (const int aside : {-8, 0, 8}) { // from the middle of its head
        CreateLine(*view, StyleIds::LineStaffSlurUp);
        const POINT above = PointAt(1, 256, 16);
        Click({above.x + aside, above.y});
        EXPECT_EQ("1 256 256", Lines()) << aside;
        Do(Command::MoveOrSelectRight);
        EXPECT_EQ("1 256 512", Lines());
        Do(Command::MoveOrSelectLeft);
        EXPECT_EQ("1 256 256", Lines());
        for (int i = 0; i < 3; ++i)
            Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Lines());
    }
}

TEST_F(PlacingTest, ALineIsDrawnFromNoteToNote) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    const POINT from = PointAt(1, 256, 16);
    const POINT to = PointAt(1, 768, 16);
    view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
    SleepMs(160);
    view->OnMouseMove(kLeftButton, KeyCode(), from.x + 1, from.y); // an unsteady hand
    EXPECT_EQ("1 256 256", Lines());
    view->OnMouseMove(kLeftButton, KeyCode(), to.x, to.y);
    view->OnMouseUp(kLeftButton, KeyCode(), to.x, to.y);
    EXPECT_EQ("1 256 512", Lines());
}

// Who writes with the mouse draws lines with it: the last note, or line, is no place for the next.
TEST_F(PlacingTest, ALineWaitsForAClickAfterWhatWasClicked) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    Click(PointAt(3, 0, 0));
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    EXPECT_EQ("", Lines());
    Click(PointAt(1, 0, 0));
    EXPECT_EQ("1 0 256", Lines());
    CreateLine(*view, StyleIds::LineStaffHairpinCrescendo);
    EXPECT_EQ("1 0 256", Lines());
    Click(PointAt(2, 0, -12));
    EXPECT_EQ(0u, Lines().find("1 0 256  2 0 "));
    EXPECT_NE(std::string::npos, Bar(1).find("0 q C5  256 q D5  512 q E5  768 q F5"));

    Do(Command::EndRepeat); // neither does it go to the bar of the crescendo
    EXPECT_EQ("", Barlines());
    Click(PointAt(1, 768, 0));
    EXPECT_EQ(0u, Barlines().find("1 end "));

    Click(PointAt(3, 256, 0));
    Key('S' | KeyCode::kAlt); // with a key, the line begins at the note just written
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    EXPECT_NE(std::string::npos, Lines().find("  3 256 "));
}

TEST_F(PlacingTest, ARightClickPutsTheToolAway) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffPedal);
    Click(PointAt(2, 256, -14), kRightButton);
    Click(PointAt(2, 256, -14));
    EXPECT_EQ("", Lines());
}

TEST_F(PlacingTest, AQuickDragMovesTheNoteWhenTheButtonIsReleased) {
    const std::string before = Bar(1);
    const POINT from = PointAt(1, 0, 1);
    const POINT to = PointAt(1, 0, 5);
    view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
    view->OnMouseMove(kLeftButton, KeyCode(), to.x, to.y);
    SleepMs(160);
    view->OnMouseUp(kLeftButton, KeyCode(), to.x, to.y);
    EXPECT_NE(before, Bar(1));
}

// After the selected note, at the selected barline, or around the selected bars.
TEST_F(PlacingTest, BarlinesStandAtTheSelection) {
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
        {Selected::Bars, Command::InvisibleBarline, "2 end 5  3 end 5"},
    };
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

TEST_F(PlacingTest, ANewKeyKeepsTheRepeatBeforeIt) {
    const struct {
        int bar; // where the barline is placed
        int command;
        const char* barlines;
    } cases[] = {
        {3, Command::EndRepeat, "3 end 1"},
        {0, 0, "3 end 3"},
    };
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

TEST_F(PlacingTest, BarlinesStayBehindTheirMusic) {
    constexpr int room = 38;       // of a notehead
    for (const int bar : {1, 6}) { // the second one is empty
        SelectBarline(bar);
        for (int i = 0; i < 60; ++i)
            Do(Command::MoveLeftALot);
        const int gap = music.GetScoreBar(bar).GetSpacings(kFullScore).BarEnd().GetGapBefore();
        EXPECT_GE(gap, room) << bar;
        EXPECT_LE(gap, 3 * room) << bar;
    }
}

// The keyboard finds back to the notes beside it.
TEST_F(PlacingTest, NotesComeBeforeAndAfterABarline) {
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
    Do(Command::NextObject);
    EXPECT_EQ(1, selectedBar());
}

TEST_F(PlacingTest, SignsAtTheStartOfAnEmptyBar) {
    const auto clickRepeat = [&](int position) {
        Key(VK_ESCAPE);
        Do(Command::StartRepeat);
        Click(PointAt(4, position, 0));
        const std::string barlines = Barlines();
        Key('Z' | KeyCode::kCtrl);
        return barlines;
    };
    EXPECT_EQ("4 start 0", clickRepeat(256));
    EXPECT_EQ("5 start 0", clickRepeat(768));

    Click(PointOnRestOfBar(4));
    EXPECT_NE(std::string::npos, Selected().find("BarRest")) << Selected();
    Do(Command::RehearsalMark);
    EXPECT_NE(std::string::npos, Selected().find("RehearsalMark bar 4")) << Selected();
}

TEST_F(PlacingTest, AClickedBarlineEndsItsSystem) {
    const int end = music.GetScoreBar(3).GetSpacings(kFullScore).BarEnd().GetX();
    POINT at = PointAt(3, 0, 0);
    at.x += view->GetViewTransform().ScoreLengthToPixels(
        end - music.GetScoreBar(3).GetXForPosition(kFullScore, 0, true) - 20);
    Click(at);
    EXPECT_NE(std::string::npos, Selected().find("BarSpacing")) << Selected();
    Do(Command::SystemBreakOrText);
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

TEST_F(PlacingTest, BreaksOfAPassage) {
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
    EXPECT_EQ('4', Breaks().back());
}

TEST_F(PlacingTest, EmptyBarsJoinInAMultirest) {
    const auto steps = [&] {
        std::string bars;
        for (const SystemStep& step : FirstSystem().GetSteps())
            bars += std::to_string(step.BarCount());
        return bars;
    };
    Do(Command::ShowMultirests);
    EXPECT_EQ("116", steps());
    SavePicture("multirest");
    SelectBarline(4);
    Do(Command::SplitMultirest);
    EXPECT_EQ("1124", steps());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("116", steps());
}

TEST_F(PlacingTest, AFinalBarlineStaysAtTheEnd) {
    SelectNotes(8, kBarStart, 8, kBarEnd);
    Do(Command::FinalBarline);
    const std::string before = Barlines();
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

TEST_F(PlacingTest, TheViewStaysAtTheTopOfAPageThatGrows) {
    const auto distance = [&] {
        return view->GetGeometry().GetPageRect(0).top - view->GetViewTransform().visible.top;
    };
    const int before = distance();
    {
        const ScopedEdit edit(music, u"Paper");
        music.GetEngravingRules().SetStaveHeightmm(4, edit);
    }
    EXPECT_EQ(before, distance());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(before, distance());
}

TEST_F(PlacingTest, NewBarsComeAfterTheSelection) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    Do(Command::SingleBar);
    EXPECT_EQ(9, music.GetNumBars());
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(3));
    EXPECT_EQ(2, music.GetSelectionList().GetRange().GetStartBar());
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
        EXPECT_EQ(position == 0 ? last : last + 1,
                  music.GetSelectionList().GetRange().GetStartBar());
    }
}

TEST_F(PlacingTest, ASongBelowAnotherOneLeavesItsEndAlone) {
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
    UseTool(*view, std::make_unique<KeySignatureTool>(PartSelection(), owner,
                                                      KeySignatureTool::Key{.sharps = 2}));
    EXPECT_EQ(barlines, Barlines());
    while (CountSteps() > steps)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_FALSE(music.GetScoreBar(1).IsSectionEnd(kFullScore));
}

TEST_F(PlacingTest, ANewTimeRewritesTheMusicAfterIt) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    const auto use = [&](const TimeSignatureTool::Time& time) {
        UseTool(*view, std::make_unique<TimeSignatureTool>(PartSelection(), owner, time));
    };
    use({.groups = BeamGroups(3, 4), .text = TimeSignature::MakeStackedText(u"3", u"4")});
    EXPECT_EQ("0 q C5  256 q D5  512 q E5", Bar(1));
    EXPECT_EQ("0 q F5  256 q G5  512 q A5", Bar(2));
    EXPECT_EQ("0 q B5  256 q C6  512 q r", Bar(3));
    EXPECT_EQ("0 BarRest", Bar(4));
    SavePicture("three");
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
    EXPECT_EQ(8, music.GetNumBars());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q B5  256 q C6  512 q r", Bar(3));
    // Another time takes the place of the selected one.
    {
        const ScopedEdit edit(music, u"Select");
        SystemStave& system = music.GetSystemStave();
        auto& first = *system.GetBarAt(1);
        music.GetSelectionList().SelectItem(
            system, first, *first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd), 0, edit);
    }
    use({.groups = BeamGroups(2, 4), .text = u"2"});
    EXPECT_EQ("0 q C5  256 q D5", Bar(1));
    for (int i = 0; i < 3; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(8, music.GetNumBars());

    // A pick-up bar comes before the music, which keeps its length.
    SelectNotes(1, kBarStart, 1, kBarEnd);
    use({.groups = BeamGroups(4, 4), .text = u"4", .pickUpLength = kQuarterNote});
    EXPECT_EQ(kQuarterNote, music.GetBarLength(1));
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(2));
    EXPECT_EQ(1, music.GetSystemStave().GetBarNumber(2));
}

// It stands before the fret, whatever its string.
TEST_F(PlacingTest, AGraceNoteKeepsTheFretBehindIt) {
    {
        const ScopedEdit edit(music, u"Tablature");
        music.GetStaveAt(0).ChangeInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")), edit);
    }
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    Key('N');
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 1));
    constexpr int topString = 7; // half spaces above the middle
    Click(PointAt(1, 256, topString));
    SavePicture("grace-fret");
    EXPECT_EQ("0 q C5  256 q D5  256 grace e E4  512 q E5  768 q F5", Bar(1));
    // A fret takes the place of the one on its string, not of the grace note.
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 0));
    Click(PointAt(1, 256, topString));
    EXPECT_EQ("0 q C5  256 grace e E4  256 q E4  512 q E5  768 q F5", Bar(1));
}

class NoStavesTest : public EditingTest {
protected:
    NoStavesTest() : EditingTest(0) {}
};

// From the first bar on it is the stave's own, and has its name.
TEST_F(PlacingTest, AStaveIsWrittenForAnotherClarinet) {
    const EditContext building;
    Stave& stave = music.GetStaveAt(0);
    Instrument clarinet(music);
    clarinet.AppendStave(stave, building);
    clarinet.SetName(Instrument::FullName, u"Clarinet in B~b", building);
    constexpr TransposingInterval inBFlat{-1, -4};
    constexpr TransposingInterval inA{-2, -6};
    stave.GetBarAt(0)->AddItem(
        std::make_shared<Transposition>(inBFlat, TransposingInterval(), kBarEnd));
    const auto changeAt = [&](int bar) {
        SelectNotes(bar, kBarStart, bar, kBarEnd);
        UseTool(*view, std::make_unique<TranspositionTool>(PartSelection(), owner, inA,
                                                           TransposingInterval()));
        return clarinet.GetNameText(Instrument::FullName, PartSelection()).GetText();
    };
    EXPECT_EQ(changeAt(3), String(u"Clarinet in B~b"));
    EXPECT_EQ(changeAt(1), String(u"Clarinet in A"));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(clarinet.GetNameText(Instrument::FullName, PartSelection()).GetText(),
              String(u"Clarinet in B~b"));
    music.GetHistory().Clear();
    clarinet.RemoveStave(stave, building);
}

// A title or a sign can be selected in a score that has no staves (yet).
TEST_F(NoStavesTest, NothingIsPlacedAtTheSelection) {
    {
        const ScopedEdit edit(music, u"Create");
        SystemStave& stave = music.GetSystemStave();
        ::Bar& bar = *stave.GetBarAt(1);
        Item* const mark =
            bar.AddItemUndoable(std::make_shared<RehearsalMark>(int16_t(0), 0, true), edit);
        music.GetSelectionList().SelectItem(stave, bar, *mark, 0, edit);
    }
    const int steps = CountSteps();
    const PartSelection part;
    UseTool(*view,
            std::make_unique<StaveTypeTool>(part, owner, view->GetScore(),
                                            music.GetHouseStyle().StaveTypes().At(0).GetId()));
    UseTool(*view, std::make_unique<TupletTool>(part, owner, TupletTool::Ratio()));
    UseTool(*view, std::make_unique<TranspositionTool>(part, owner, TransposingInterval(),
                                                       TransposingInterval()));
    for (const int command : {Command::Highlight, Command::FirstLineStyle, Command::FirstTextStyle})
        DoViewCommand(*view, command);
    EXPECT_EQ(steps, CountSteps());
}

} // namespace
