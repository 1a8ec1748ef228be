/*
 * Clicks, drags, keys and tools act on a small score, and the tests compare it before and after,
 * often as text from Bar(), Barlines() or Selected(). Tools given to UseTool() work on the
 * selection, so a test selects first; others are clicked into place. Undo serves both as a check
 * and as the way back to the start for the next round. The last test takes a score without staves,
 * where the same tools must do nothing.
 */
#include "commands/command.h"
#include "layout/page.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_properties.h"
#include "score/options/music_options.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "view/commands/score_view_commands.h"
#include "view/placing_fixture.h"
#include "view/tools/clef_tool.h"
#include "view/tools/stave_type_tool.h"
#include "view/tools/symbol_tool.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"
#include "view/tools/transposition_tool.h"
#include "view/tools/tuplet_tool.h"

namespace {

TEST_F(PlacingTest, AQuickDragMovesTheNoteWhenTheButtonIsReleased) {
    const std::string before = Bar(1);
    const POINT from = PointAt(1, 0, 1);
    const POINT to = PointAt(1, 0, 5);
    view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
    // The move follows the press at once and no other comes after the pause, so it is left to the
    // release to bring the note to its new height.
    view->OnMouseMove(kLeftButton, KeyCode(), to.x, to.y);
    SleepMs(160);
    view->OnMouseUp(kLeftButton, KeyCode(), to.x, to.y);
    EXPECT_NE(before, Bar(1));
}

TEST_F(PlacingTest, NothingIsHitWhileItPlays) {
    const std::string before = Bar(1);
    owner.isPlaying = true;
    // The same way as in the test above, from half space 1 to 5, but during playback the note has
    // to stay.
    Drag(PointAt(1, 0, 1), PointAt(1, 0, 5), KeyCode(), 160);
    EXPECT_EQ(before, Bar(1));
}

TEST_F(PlacingTest, AClickIntoAPassageKeepsIt) {
    Do(Command::SelectAll);
    const std::string whole = Selected();
    // Position 900 of an empty bar: inside the selected passage, but on no note.
    Click(PointAt(3, 900, 0));
    EXPECT_EQ(whole, Selected());
}

TEST_F(PlacingTest, BarlinesStayBehindTheirMusic) {
    constexpr int room = 38;       // of a notehead
    for (const int bar : {1, 6}) { // the second one is empty
        SelectBarline(bar);
        // Sixty steps are meant to be more than the bar has room for, so the barline ends up
        // against its limit. The lower bound keeps it off the music; the upper one, 3 * 38 = 114,
        // shows that it really came close.
        for (int i = 0; i < 60; ++i)
            Do(Command::MoveLeftALot);
        const int gap = music.GetScoreBar(bar).GetSpacings(kFullScore).BarEnd().GetGapBefore();
        EXPECT_GE(gap, room) << bar;
        EXPECT_LE(gap, 3 * room) << bar;
    }
}

TEST_F(PlacingTest, SignsAtTheStartOfAnEmptyBar) {
    // Takes its own sign back after reading it, so each string holds one barline and the second
    // call starts from the same score.
    const auto clickRepeat = [&](int position) {
        Key(VK_ESCAPE);
        Do(Command::StartRepeat);
        Click(PointAt(4, position, 0));
        const std::string barlines = Barlines();
        Key('Z' | KeyCode::kCtrl);
        return barlines;
    };
    // A bar is 1024 long: 256 is nearer to its start, and 768 to its end, where bar 5 starts.
    EXPECT_EQ("4 start 0", clickRepeat(256));
    EXPECT_EQ("5 start 0", clickRepeat(768));

    Click(PointOnRestOfBar(4));
    EXPECT_NE(std::string::npos, Selected().find("BarRest")) << Selected();
    // With the rest selected the mark is placed at once, without a click.
    Do(Command::RehearsalMark);
    EXPECT_NE(std::string::npos, Selected().find("RehearsalMark bar 4")) << Selected();
    const auto findMark = [&](int bar) {
        return music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::RehearsalMark, 0, 0);
    };

    // Clicked marks stand over their barline, too.
    Key(VK_ESCAPE);
    // After Escape the same command has no place to go by and waits for the click.
    Do(Command::RehearsalMark);
    Click(PointAt(6, 300, 0));
    ASSERT_TRUE(findMark(6));
    // The click was at 300, but the mark must be at position 0 with the same offset as the one
    // placed by selection. The check below keeps two offsets of zero from passing.
    EXPECT_EQ(findMark(6)->GetDx(PartSelection()), findMark(4)->GetDx(PartSelection()));
    EXPECT_NE(findMark(6)->GetDx(PartSelection()), 0);
}

TEST_F(PlacingTest, TheViewStaysAtTheTopOfAPageThatGrows) {
    // From the top of what is visible to the top of the first page. Both the change of size and
    // its undo must leave it alone.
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

TEST_F(PlacingTest, ANewTimeRewritesTheMusicAfterIt) {
    SelectNotes(1, kBarStart, 1, kBarEnd);
    const auto use = [&](const TimeSignatureTool::Time& time) {
        UseTool(*view, std::make_unique<TimeSignatureTool>(PartSelection(), owner, time));
    };
    use({.groups = BeamGroups(3, 4), .text = TimeSignature::MakeStackedText(u"3", u"4")});
    // Eight crotchets in bars of three make 3 + 3 + 2, and a rest of 256 fills the third bar.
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
        // Here the sign itself is selected and not the bar. It is looked for from the start of bar
        // 1 to its end.
        music.GetSelectionList().SelectItem(
            system, first, *first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd), 0, edit);
    }
    use({.groups = BeamGroups(2, 4), .text = u"2"});
    EXPECT_EQ("0 q C5  256 q D5", Bar(1));
    // Three undos lead back past both changes of time.
    for (int i = 0; i < 3; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(8, music.GetNumBars());

    // A pick-up bar comes before the music, which keeps its length.
    SelectNotes(1, kBarStart, 1, kBarEnd);
    use({.groups = BeamGroups(4, 4), .text = u"4", .pickUpLength = kQuarterNote});
    // The new bar of 256 goes in front: what was bar 1 is now bar 2, but still has the number 1.
    EXPECT_EQ(kQuarterNote, music.GetBarLength(1));
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(2));
    EXPECT_EQ(1, music.GetSystemStave().GetBarNumber(2));
    // Players who are silent there count one beat.
    EXPECT_EQ("0 q r", Bar(1));
    SelectNotes(1, kBarStart, 1, kBarEnd);
    // Deleting must not leave the bar empty or give it a rest of another length.
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q r", Bar(1));
}

TEST_F(PlacingTest, ABarOfAnotherLengthPutBetweenOthersLeavesThemTheirTime) {
    {
        const ScopedEdit edit(music, u"Bar");
        // The new bar goes in before bar 2, so G5 to C6 are in bar 3 from here on.
        music.AddBars(2, 1, kWholeNote, edit);
    }
    SelectNotes(2, kBarStart, 2, kBarEnd);
    // Set before UseTool(), as the question comes up while the tool is at work.
    owner.SayNo(); // the notes behind it stay as they are
    UseTool(*view, std::make_unique<TimeSignatureTool>(
                       PartSelection(), owner,
                       TimeSignatureTool::Time{.groups = BeamGroups(2, 4), .text = u"2"}));
    EXPECT_EQ(512, music.GetBarLength(2));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(3));
    // The notes stay and so does the meter of 1024, although the bar before is now only 512 long.
    EXPECT_EQ(kWholeNote, music.GetMeter(3).BarLength());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(kWholeNote, music.GetBarLength(2));
}

TEST_F(PlacingTest, MusicThatANewTimeWouldCutKeepsItsOwn) {
    {
        const ScopedEdit edit(music, u"Bar");
        // Three in the time of two crotchets run from 256 to 256 + 2 * 256 = 768, across 512,
        // where 2/4 would put a barline. The tuplet is made in bar 2 and moves to bar 3 with the
        // bar added below.
        BarEditor(*music.GetStaveAt(0).GetBarAt(2), music.GetMeter(2), edit)
            .CreateTuplet(256, 1, 3, 2, 256);
        music.AddBars(2, 1, kWholeNote, edit);
    }
    SelectNotes(2, kBarStart, 2, kBarEnd);
    UseTool(*view, std::make_unique<TimeSignatureTool>(
                       PartSelection(), owner,
                       TimeSignatureTool::Time{.groups = BeamGroups(2, 4), .text = u"2"}));
    // The change isn't made by halves: even the empty bar that was selected keeps its length and
    // meter.
    EXPECT_EQ(kWholeNote, music.GetBarLength(2));
    EXPECT_EQ(kWholeNote, music.GetMeter(2).BarLength());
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
    // Changes the tool in use, so the key that starts note input has to come first.
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 1));
    constexpr int topString = 7; // half spaces above the middle
    Click(PointAt(1, 256, topString));
    SavePicture("grace-fret");
    // Both are at 256, so only the order in the text shows that the grace note stands before D5.
    EXPECT_EQ("0 q C5  256 grace e E4  256 q D5  512 q E5  768 q F5", Bar(1));
    // A fret takes the place of the one on its string, not of the grace note.
    owner.GetTool()->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::GraceSettings, 0));
    Click(PointAt(1, 256, topString));
    EXPECT_EQ("0 q C5  256 grace e E4  256 q E4  512 q E5  768 q F5", Bar(1));
}

TEST_F(PlacingTest, StringsAreChangedByKeys) {
    {
        const ScopedEdit edit(music, u"Tablature");
        music.GetStaveAt(0).ChangeInitialStaveType(
            music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")), edit);
    }
    // Looks the note up anew at each call, so that it reads the state after the key press and not
    // an object kept from before.
    const auto string = [&] {
        return music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1)->Notes()[0].StringNum();
    };
    const int before = string();
    Click(PointOn(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1)));
    Key(VK_DOWN | KeyCode::kExtended);
    EXPECT_EQ(string(), before - 1);
    // The string number has changed but the music has not: the same pitch is now played on another
    // string.
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
}

// Each sign is one step of the user's: no other clef, transposition or stave type comes with it, at
// the place or behind the selected bars.
TEST_F(PlacingTest, SignsComeAlone) {
    // Seven steps and 24 quarter tones down, which are twelve half steps.
    constexpr TransposingInterval octave{-7, -24};
    const Stave& stave = music.GetStaveAt(0);
    // This transposition is in force before the tools are used. It is in bar 0, which findSigns()
    // leaves out, so it doesn't show in the results.
    stave.GetBarAt(0)->AddItem(std::make_shared<Transposition>(octave, octave));
    const StyleId triangle =
        music.GetHouseStyle().StaveTypes().FindByName(u"1 line (triangle)"_s)->GetId();
    const auto findSigns = [&] {
        std::string signs;
        for (const auto& bar : stave.Bars())
            for (const Item* const item : bar->Items())
                if (bar->GetIndex() > 0 && !item->IsRhythmic())
                    signs += std::to_string(bar->GetIndex()) + ":" +
                             std::to_string(item->TypeId()) + " ";
        return signs;
    };
    const PartSelection score;
    const std::pair<int, std::unique_ptr<Tool>> tools[] = {
        {TypeCode::Clef, std::make_unique<ClefTool>(score, owner, StyleIds::ClefTrebleDown8, true)},
        {TypeCode::Transposition,
         std::make_unique<TranspositionTool>(score, owner, octave, octave)},
        {TypeCode::StaveTypeChange,
         std::make_unique<StaveTypeTool>(score, owner, view->GetScore(), triangle)},
    };
    for (const auto& [type, tool] : tools) {
        SelectNotes(3, kBarStart, 4, kBarEnd);
        // The tool is handed over for good, so a clone goes and the array keeps its own.
        UseTool(*view, tool->Clone());
        // The sign for bars 3 and 4 is kept in bar 2, the one before them. As the whole text is
        // compared, a second sign beside it or behind bar 4 would fail the test.
        EXPECT_EQ(findSigns(), "2:" + std::to_string(type) + " ");
        Key('Z' | KeyCode::kCtrl);
    }
}

TEST_F(PlacingTest, ASignGoesToTheVoiceOfItsNote) {
    constexpr int mordent = 32;
    ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // A lower note in voice 2 at the position of D5 gives 256 two voices, while 512 keeps one.
    Item& lower = *bar.AddItem(std::make_shared<NoteRest>(int16_t{256}, uint8_t{2}, kQuarterNote));
    static_cast<NoteRest&>(lower).BuildNotes().Insert(Note(31, NaturalPitch(31)));
    // Selects the note, places the sign and returns it. This relies on the tool leaving the new
    // sign selected, as the first item of the selection.
    const auto place = [&](Item& note) -> const Item& {
        {
            const ScopedEdit edit(music, u"Select");
            music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, note, 0, edit);
        }
        UseTool<SymbolTool>(*view, view->GetScore(), mordent);
        return *music.GetSelectionList().GetFirst(PartSelection())->GetItem();
    };
    const Item& below = place(lower);
    EXPECT_EQ(below.Voices(), 2);
    EXPECT_LT(below.GetDy(PartSelection()), 0);
    EXPECT_EQ(place(*bar.FindNoteRestAt(256, 1)).Voices(), 1);
    // With one voice at 512 the sign belongs to all voices, not to voice 1 as it does at 256.
    EXPECT_EQ(place(*bar.FindNoteRestAt(512, 1)).Voices(), kAllVoices) << "alone";
}

class NoStavesTest : public EditingTest {
protected:
    NoStavesTest() : EditingTest(0) {}
};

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
    // Counted after the mark has been added, so that its own step is left out. The tools and
    // commands below must not add another.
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
