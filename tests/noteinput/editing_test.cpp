/*
 * Notes are entered, moved, copied and taken back by simulated clicks, drags, keys and view
 * commands, and the music is then compared as text. Bar writes each item as position, length and
 * pitches, with 256 to a quarter note and so 1024 to a bar of four; r is a rest and ~ a tie. Most
 * gestures go through the view and the keys of EditingOwner to the score, and Ctrl+Z or CountSteps
 * shows how many undo steps they left. Positions on the screen come from the current layout, so
 * they are asked for again after it has changed.
 */
#include "commands/command.h"
#include "noteinput/editing_fixture.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/line.h"
#include "score/lines/trill_line.h"
#include "score/text/text_item.h"
#include "view/commands/score_view_commands.h"
#include "view/focus/navigation_policies.h"

namespace {

TEST_F(EditingTest, ClicksEnterNotesAndChords) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    // The third number counts stave steps from the middle line, so 0 is B4 and 2 is D5 in the
    // treble clef. A quarter at 512 leaves gaps on both sides, which rests fill.
    Click(PointAt(1, 512, 0));
    EXPECT_EQ("0 h r  512 q B4  768 q r", Bar(1));
    SavePicture("clicked");
    // At a position that has a note already, a click adds to the chord and leaves the rhythm
    // alone.
    Click(PointAt(1, 512, 2));
    EXPECT_EQ("0 h r  512 q B4 D5  768 q r", Bar(1));
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
    Key('7');
    Click(PointOnRestOfBar(2)); // a note in place of the rest, not from the middle of the bar
    EXPECT_EQ(0u, Bar(2).find("0 w "));
    // A whole note begun in the middle of bar 2 would have run on into this bar.
    EXPECT_EQ("0 BarRest", Bar(3));
}

// Although the click is at 512, typing starts at the beginning of the bar. Each letter takes the
// octave nearest to the note before, so the C after B5 is C6. Eight undos clear eight notes: N and
// 5 leave no step of their own.
TEST_F(EditingTest, TypedLettersFillBars) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABC");
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
    SavePicture("typed");
    for (int i = 0; i < 8; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ("0 BarRest", Bar(2));
    for (int i = 0; i < 8; ++i)
        Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q G5  256 q A5  512 q B5  768 q C6", Bar(2));
}

// A melody goes on behind a new clef, unless that would leave it far from the stave.
TEST_F(EditingTest, TypedNotesKeepToANewClef) {
    const std::pair<int, StyleId> clefs[] = {
        {2, StyleIds::ClefBass}, {3, StyleIds::ClefTreble}, {4, StyleIds::ClefBass}};
    for (const auto& [bar, clef] : clefs)
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Clef>(music.GetHouseStyle().ClefStyles().Find(clef), 0));
    // The clefs went into the bars directly, without an edit, so what was worked out for the stave
    // from bar 1 on has to be marked as out of date by hand.
    music.GetStaveAt(0).InvalidateStates(1);
    Click(PointAt(1, 512, 0));
    Type("N5BAGEDCBCDFAGFE");
    EXPECT_EQ("0 q B4  256 q A4  512 q G4  768 q E4", Bar(1));
    EXPECT_EQ("0 Clef  0 q D4  256 q C4  512 q B3  768 q C4", Bar(2));
    EXPECT_EQ("0 Clef  0 q D4  256 q F4  512 q A4  768 q G4", Bar(3));
    // After G4 the nearest F would be F4, high above a bass stave, so it drops to F3. The D4 at
    // the start of bar 2 is near enough to stay.
    EXPECT_EQ("0 Clef  0 q F3  256 q E3  512 h r", Bar(4));
}

// The half note begun at 768 has room for 256 before the barline, so it is written as two tied
// quarters. Letters typed with Shift join the chord, and have to join both parts of it.
TEST_F(EditingTest, ChordsAreHeldOverTheBarline) {
    Click(PointAt(1, 512, 0));
    Type("N5CCC6C");
    Key('E' | KeyCode::kShift);
    Key('G' | KeyCode::kShift);
    EXPECT_EQ("0 q C5  256 q C5  512 q C5  768 q C5~ E5~ G5~", Bar(1));
    EXPECT_EQ("0 q C5 E5 G5  256 q r  512 h r", Bar(2));
}

TEST_F(EditingTest, TheKeypadSetsWhatIsTypedNext) {
    Click(PointAt(1, 512, 0));
    Type("N5C");
    // The flat holds for one note: E gets it, the G after it does not.
    Key(VK_OEM_MINUS);
    Key('E' | KeyCode::kShift);
    Key('G' | KeyCode::kShift);
    // The dotted quarter at 256 lasts 384, which is why the next note stands at 640.
    Key(VK_OEM_PERIOD); // dotted
    Type("D4");         // which takes the dot away
    Key(VK_OEM_MINUS);  // flat
    Type("E0C");
    EXPECT_EQ("0 q C5 Eb5 G5  256 q. D5  640 e Eb5  768 e r  896 e C5", Bar(1));
    Type("5D");
    // Ties the D just typed to the one that follows.
    Key('T');
    Type("D");
    EXPECT_EQ("0 q D5~  256 q D5  512 h r", Bar(2));
    SavePicture("keypad");
}

// Cutting a selection of the whole score removes the bars themselves, and pasting has to bring
// back as many. The pasted music is left selected, so that the second cut empties the score again.
// Typing then makes bars as it needs them: five quarters take two.
TEST_F(EditingTest, AnEmptyScoreIsTypedIntoAndTakesBackWhatWasCut) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEF");
    Key(VK_ESCAPE);
    const int bars = music.GetNumBars();
    Key('A' | KeyCode::kCtrl);
    Key('X' | KeyCode::kCtrl);
    ASSERT_EQ(music.GetNumBars(), 0);
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(music.GetNumBars(), bars);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));

    Key('X' | KeyCode::kCtrl);
    ASSERT_EQ(music.GetNumBars(), 0);
    Type("N5CDEFG");
    EXPECT_EQ(music.GetNumBars(), 2);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
}

// Or the next letters would go to the start of the score.
TEST_F(EditingTest, TypingGoesOnWhereARestWasDeleted) {
    Click(PointAt(3, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    Click(PointAt(3, 512, 3));
    // The first Delete turns E5 into a rest, the second removes the rest and leaves a gap from 512
    // to 768.
    Key(VK_DELETE | KeyCode::kExtended);
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q D5  768 q F5", Bar(3));
    // The A fills that gap; A4 is a fourth from the D5 before it, A5 would be a fifth.
    Type("N5A");
    EXPECT_EQ("0 q C5  256 q D5  512 q A4  768 q F5", Bar(3));
    EXPECT_EQ("0 BarRest", Bar(1));

    Key('N');
    Click(PointOnRestOfBar(5));
    Key(VK_DELETE | KeyCode::kExtended);
    // Without its rest the bar has no items at all, yet the next letter must still find it.
    EXPECT_EQ("", Bar(5));
    Type("A");
    EXPECT_EQ("0 q A5  256 q r  512 h r", Bar(5));
}

// By the squares at the ends of its staves.
TEST_F(EditingTest, SystemsAreIndented) {
    constexpr int left = 1;
    constexpr int right = 3;
    const BarSpacing& bar = music.GetScoreBar(1);
    const auto drag = [&](int handle, int dx) {
        // The squares are known from the last drawing, and each drag moves them, so the view is
        // painted before they are looked up.
        Paint();
        const VisiblePage& page = view->GetVisiblePages().front();
        const DrawnRegion* const square = page.regions.FindRegionOf(&bar, handle);
        ASSERT_TRUE(square);
        const POINT from = view->GetViewTransform().ScoreToPixel(
            {page.x + (square->left + square->right) / 2, (square->top + square->bottom) / 2});
        Drag(from, {from.x + dx, from.y}, KeyCode(), 160);
    };
    drag(left, 20);
    // One pixel is 4 units of the score at this zoom, so 20 pixels make 80. On the right, a drag
    // to the left gives a positive indent.
    EXPECT_EQ(80, bar.GetLhsIndent(kFullScore)) << Selected();
    drag(right, -20);
    EXPECT_EQ(80, bar.GetRhsIndent(kFullScore)) << Selected();
    for (int i = 0; i < 3; ++i) // to a short example
        drag(right, -200);
    EXPECT_EQ(80 + 3 * 800, bar.GetRhsIndent(kFullScore)) << Selected();
}

// The view is sent to the last page and shifted away from the music. When note input begins, the
// caret goes to bar 1 and the view has to follow it there, or the user would type out of sight.
TEST_F(EditingTest, NoteInputBeginsInSight) {
    view->GoToPage(view->GetGeometry().GetPageCount() - 1);
    view->ApplyFocusPolicy(std::make_unique<PageShiftNavigationFocusPolicy>(0.0F, -4.0F));
    Key(VK_ESCAPE);
    Key('5');
    const ScoreRect stave = view->GetGeometry().GetStaveRect(0, 1);
    EXPECT_TRUE(view->GetViewTransform().visible.Overlaps(stave));
    EXPECT_EQ(1, owner.GetCaret().bar);
}

TEST_F(EditingTest, OnATablatureTheCaretMayGoFromNoteToNote) {
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (type->IsTab()) music.GetStaveAt(0).SetInitialStaveType(type.get());
    owner.SetInputMode(Caret::NoteInput, EditContext());
    // Puts the caret back to the start of bar 1 before each step, so that both steps start from
    // the same place.
    const auto moveRight = [&] {
        Caret caret = owner.GetCaret();
        caret.bar = 1;
        caret.position = 0;
        owner.SetCaret(caret, EditContext());
        CaretMover(*view).Move(CaretMover::Step::Right, false, EditContext());
        return std::pair<int, int>(owner.GetCaret().bar, owner.GetCaret().position);
    };
    // With snapping the caret stops at the next quarter; without it, it passes over the bar's
    // single rest to bar 2.
    EXPECT_EQ(moveRight(), std::pair(1, 256));
    owner.snapsOnTab = false;
    EXPECT_EQ(moveRight(), std::pair(2, 0));
}

TEST_F(EditingTest, FretsAreTypedOnTheStringOfTheCaret) {
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    Click(PointAt(1, 512, 0));
    // Fret 3 on the lowest string, E2, is G2. The 2 typed on the string above, A2, gives B2.
    Type("N3");
    Key(VK_UP | KeyCode::kExtended);
    Type("2"); // at once, yet on another string
    Key(VK_RIGHT | KeyCode::kExtended);
    // Two digits typed one after the other make one fret: 12 on the A string is A3.
    Type("12");
    Key(VK_RIGHT | KeyCode::kExtended);
    // As 57 cannot be a fret, the 7 starts a new number and replaces the 5, which leaves E3 on the
    // A string.
    Type("57"); // there is no such fret
    EXPECT_EQ("0 q G2 B2  256 q A3  512 q E3  768 q r", Bar(1));
    // The note that is typed may rise above those of the next strings.
    Key(VK_UP | KeyCode::kExtended);
    Type("0");
    Key(VK_DOWN | KeyCode::kExtended);
    // Replaces the E3 of the A string by A3, which now lies above the open D3 of the next string;
    // the D3 has to stay.
    Type("12");
    EXPECT_EQ("0 q G2 B2  256 q A3  512 q D3 A3  768 q r", Bar(1));
    // Behind a long note, not into its middle.
    Click(PointAt(2, 0, 0));
    Type("N");
    DoViewCommand(*view, Command::Minim);
    Type("3");
    Key(VK_RIGHT | KeyCode::kExtended);
    Type("5");
    EXPECT_EQ("0 h F3  512 h G3", Bar(2));
    // Before the selected fret.
    DoViewCommand(*view, Command::GraceNote);
    // The grace note has the position of the note it precedes, 512, and takes no time from the
    // bar.
    Type("12");
    EXPECT_EQ("0 h F3  512 h G3  512 grace e D4", Bar(2));
}

// New pitches are typed over a rhythm that stays: G, A and B go to the notes at 0, 512 and 768,
// and the rest at 256 is passed over. A letter with Shift adds to the note just changed, and F5,
// which was not reached, keeps its pitch and its tie.
TEST_F(EditingTest, RhythmsGetOtherPitches) {
    Click(PointAt(1, 512, 0));
    Type("N5C0D4E5FG");
    Key('N');
    Key(VK_ESCAPE);
    Click(PointAt(1, 0, 1));
    DoViewCommand(*view, Command::ReinputPitches);
    SavePicture("repitch");
    const int steps = CountSteps();
    Type("GAB");
    Key('E' | KeyCode::kShift);
    EXPECT_EQ("0 q G4  256 q r  512 q A4  768 e B4 E5  896 e F5~", Bar(1));
    Key('Z' | KeyCode::kCtrl);
    // Four letters made four steps and one was undone.
    EXPECT_EQ(steps + 3, CountSteps());
    // Given a second time, the command ends the input.
    DoViewCommand(*view, Command::ReinputPitches);
    EXPECT_EQ(Caret::None, owner.GetInputMode());
}

// The interval of a trill is counted in quarter tones: 4 from D to E, 2 from E to F. The line is
// put in and fitted by hand at first; after that, moving the note or giving it a new pitch has to
// refit it.
TEST_F(EditingTest, TrillsOfMovedNotesKeepToTheKey) {
    Click(PointAt(1, 512, 0));
    Type("N5D");
    Key(VK_ESCAPE);
    LineStyle& style = *music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill);
    const std::shared_ptr<Line> line = MakeLine(style, {0, 1, kQuarterNote, {}, {}, false});
    music.GetStaveAt(0).GetBarAt(1)->AddItem(line);
    FitTrillToKey(*line, music.GetStaveAt(0), 1, EditContext());
    const auto& trill = static_cast<const TrillLine&>(*line);
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 4);
    Click(PointAt(1, 0, 2));
    Key(VK_UP | KeyCode::kExtended);
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 2) << Bar(1); // from E to F
    DoViewCommand(*view, Command::ReinputPitches);
    Type("A");
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 4) << Bar(1);
}

// Ctrl+3 makes the note just typed the first of a triplet. Three eighths share the time of two,
// 256, so they start at 0, 85 and 170, the fractions being dropped. The F after them is a plain
// eighth at 256.
TEST_F(EditingTest, TypedNotesFillATuplet) {
    Click(PointAt(1, 512, 0));
    Type("N4C");
    Key('3' | KeyCode::kCtrl);
    Type("DEF");
    EXPECT_EQ("0 Tuplet  0 e C5  85 e D5  170 e E5  256 e F5  384 e r  512 h r", Bar(1));
    SavePicture("tuplet");
}

// The triplet from 768 fills the bar to its end exactly, with notes at 853 and 938. The typing
// must not add a bar when no note needs one.
TEST_F(EditingTest, ATripletEndsTheLastBar) {
    const int last = music.GetNumBars();
    Click(PointAt(last, 512, 0));
    Type("N5CDE4F");
    Key('3' | KeyCode::kCtrl);
    Type("GA");
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 Tuplet  768 e F5  853 e G5  938 e A5", Bar(last));
    EXPECT_EQ(last, music.GetNumBars());
}

TEST_F(EditingTest, BackspaceTakesBackNoteByNote) {
    Click(PointAt(2, 512, 0));
    Type("N5CDEF4G");
    Key('3' | KeyCode::kCtrl);
    Type("A");
    // The first Backspace takes the A out of the triplet; the second takes its last note, and the
    // triplet goes with it.
    const char* const before[] = {
        "0 Tuplet  0 e G5  85 e r  170 e r  256 q r  512 h r",
        "0 BarRest",
    };
    for (const char* const bar : before) {
        Key(VK_BACK);
        EXPECT_EQ(bar, Bar(3));
    }
    // The next two go back over the barline and remove F and E from bar 2.
    Key(VK_BACK);
    Key(VK_BACK);
    EXPECT_EQ("0 q C5  256 q D5  512 h r", Bar(2));
    Type("5B");
    EXPECT_EQ("0 q C5  256 q D5  512 q B4  768 q r", Bar(2)) << "typing goes on there";
    // Three notes are left for five presses. The last two find nothing: they must not disturb bar
    // 1 or end the note input.
    for (int i = 0; i < 5; ++i)
        Key(VK_BACK);
    EXPECT_EQ("0 BarRest", Bar(2));
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ(Caret::NoteInput, owner.GetInputMode());
    // Three undos are enough, since the presses that found nothing left no steps.
    for (int i = 0; i < 3; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 q C5  256 q D5  512 q B4  768 q r", Bar(2));
}

// R repeats the last note in the length that is set. Inside the triplet it fills the two free
// places; behind it comes a plain eighth at 256, then, after 5, a quarter at 384.
TEST_F(EditingTest, RepeatedNotesGoOnInAndAfterTuplets) {
    Click(PointAt(1, 512, 0));
    Type("N4C");
    Key('3' | KeyCode::kCtrl);
    Type("RR");
    const std::string triplet = "0 Tuplet  0 e C5  85 e C5  170 e C5";
    EXPECT_EQ(triplet + "  256 q r  512 h r", Bar(1));
    Type("R5R");
    EXPECT_EQ(triplet + "  256 e C5  384 q C5  640 e r  768 q r", Bar(1));
}

TEST_F(EditingTest, ClicksSelectAndSlowDragsMove) {
    Type("N5CDEF");
    Key('N');
    Key(VK_ESCAPE);
    const int steps = CountSteps();
    // Far above the stave, where there is nothing to hit.
    Click(PointAt(4, 0, 16));
    EXPECT_EQ(steps, CountSteps()) << "nothing was selected";

    const POINT note = PointAt(1, 256, 2);
    // A quick drag counts as a click: it selects the note, which is one undo step, and does not
    // move it.
    Drag(note, {note.x, note.y - 10});
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ(steps + 1, CountSteps()) << "it is selected";
    const Selection* const entry = music.GetSelectionList().GetFirst(PartSelection());
    ASSERT_TRUE(entry);
    EXPECT_EQ(256, entry->GetItem()->Position());

    // The same note dragged slowly does move, from step 2 to step 4, D5 to F5.
    Drag(note, PointAt(1, 256, 4), KeyCode(), 160);
    EXPECT_EQ("0 q C5  256 q F5  512 q E5  768 q F5", Bar(1));
    Key(VK_DOWN | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q E5  768 q F5", Bar(1));
    // The arrow selects the next note, so Delete makes a rest of the one at 512.
    Key(VK_RIGHT | KeyCode::kExtended);
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q r  768 q F5", Bar(1));
}

// After an undo, Escape and a click on blank paper must not add a step, or the undone F could not
// be brought back by Ctrl+Y.
TEST_F(EditingTest, EscapeAndClicksOnTheSameLeaveNothingToUndo) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key('Z' | KeyCode::kCtrl);
    const int steps = CountSteps();
    Key(VK_ESCAPE);
    Click({5, 5});
    EXPECT_EQ(steps, CountSteps());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));

    for (const POINT at : {PointAt(1, 512, 3), PointAt(3, 512, 0), PointOnRestOfBar(4)}) {
        Click(at);
        const int selected = CountSteps();
        // Waits until the second click can no longer be taken for a double click.
        SleepMs(GetDoubleClickTime());
        Click(at);
        EXPECT_EQ(selected, CountSteps()) << Selected();
    }
}

// A third click at the same place selects the whole score. It counts as the third only if it
// follows the double click there, so a click in another bar starts afresh.
TEST_F(EditingTest, AClickElsewhereIsNoThirdClick) {
    const POINT first = PointAt(1, 512, 0);
    Click(first);
    view->OnMouseDoubleClick(kLeftButton, KeyCode(), first.x, first.y);
    Click(PointAt(2, 512, 0));
    EXPECT_NE(SelectionRange::Extent::WholeScore,
              music.GetSelectionList().GetRange().GetHorizontalRange());
    Click(first);
    view->OnMouseDoubleClick(kLeftButton, KeyCode(), first.x, first.y);
    Click(first);
    EXPECT_EQ(SelectionRange::Extent::WholeScore,
              music.GetSelectionList().GetRange().GetHorizontalRange());
}

TEST_F(EditingTest, EndsOfLinesAreDraggedToOtherNotes) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABC");
    Key('N');
    Key(VK_ESCAPE);
    LineStyle* const style =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    auto line = std::make_shared<Line>(int16_t{0}, uint8_t{1}, 512, style, int16_t{0},
                                       int16_t{-150}, int16_t{0}, int16_t{-150});
    {
        const ScopedEdit edit(music, String());
        music.GetStaveAt(0).GetBarAt(1)->AddItemUndoable(line, edit);
    }
    Paint();
    const auto pointOf = [&](int handle) {
        const VisiblePage* const page = view->FindRegionOf(*line).page;
        const DrawnRegion* const region = page->regions.FindRegionOf(line.get(), handle);
        return view->GetViewTransform().ScoreToPixel(
            {page->x + (region->left + region->right) / 2, (region->top + region->bottom) / 2});
    };
    const auto drag = [&](int handle, int bar, int position) {
        const POINT from = pointOf(handle);
        // The height stays that of the handle, so the drag is purely sideways.
        Drag(from, {PointAt(bar, position, 0).x, from.y}, KeyCode(), 160);
    };
    SavePicture("line-before");
    drag(Line::EndHandle, 2, 256);
    // From 0 in bar 1 to 256 in bar 2 is 1024 + 256 = 1280. The small offset checked next shows
    // that the end is tied to that note and not merely drawn near it.
    EXPECT_EQ(1280, line->GetDuration());
    EXPECT_LT(std::abs(line->GetRhDx(PartSelection())), 40);
    SavePicture("line-end");
    drag(Line::StartHandle, 1, 768);
    EXPECT_EQ(768, line->Position());
    // The end stays where it is while the start moves, so 1280 - 768 = 512 is left.
    EXPECT_EQ(512, line->GetDuration());
    SavePicture("line-start");
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(0, line->Position());
}

// Has three staves, which the last argument of PointAt and Bar tells apart, counting from 0.
class EditingStavesTest : public EditingTest {
protected:
    EditingStavesTest() : EditingTest(3, 8) {}
};

TEST_F(EditingStavesTest, DragsOfThePaperPanOrSelectAPassage) {
    const ScoreRect before = view->GetViewTransform().visible;
    const POINT blank = PointAt(2, 0, 20);
    Drag(blank, {blank.x + 40, blank.y + 30});
    const ScoreRect after = view->GetViewTransform().visible;
    // At 4 units a pixel, 40 and 30 pixels are 160 and 120. The paper follows the mouse, so the
    // visible part moves the other way; heights in the score grow upwards, hence the signs.
    EXPECT_EQ(before.MovedBy(-160, 120), after);

    Click(PointAt(1, 512, 0));
    const std::string selected = Selected();
    EXPECT_NE("", selected);
    const KeyCode shift(KeyCode::kShift);
    // From above the top stave in bar 2 to below the lowest in bar 4, which takes in all three
    // staves.
    Drag(PointAt(2, 0, 8), PointAt(4, 768, -8, 2), shift);
    const SelectionRange& range = music.GetSelectionList().GetRange();
    EXPECT_TRUE(music.GetSelectionList().IsRange());
    EXPECT_EQ(2, range.GetStartBar());
    EXPECT_EQ(4, range.GetEndBar());
    EXPECT_EQ(3, range.Staves().Count());
    SavePicture("passage");
    Key('Z' | KeyCode::kCtrl);
    // Selecting is undoable too, so one undo brings back the earlier selection.
    EXPECT_EQ(selected, Selected());
}

// The first of its system, too.
TEST_F(EditingStavesTest, StavesAreMovedApart) {
    const auto heights = [&] {
        const ScoreGeometry& geometry = view->GetGeometry();
        return std::pair(geometry.GetStaveCentreY(0, 1), geometry.GetStaveCentreY(1, 1));
    };
    const auto before = heights();
    const auto drag = [&](int stave) {
        // Asked for anew, since the drag before has moved the staves. The pause after the click
        // keeps the drag from starting as a double click.
        const POINT from = PointAt(1, 512, -3, stave);
        Click(from);
        SleepMs(GetDoubleClickTime());
        Drag(from, {from.x, from.y + 30}, KeyCode(), 160);
    };
    drag(1);
    EXPECT_EQ(before.first, heights().first);
    EXPECT_EQ(before.second - 120, heights().second);
    drag(0);
    EXPECT_EQ(before.first - 120, heights().first);
    // Moving the top stave carries the one below along: 120 from its own drag and 120 from this
    // one.
    EXPECT_EQ(before.second - 240, heights().second);
}

TEST_F(EditingStavesTest, MusicIsCopiedPastedAndRepeated) {
    const std::string written = "0 q C5  256 q D5  512 q E5  768 q F5";
    Click(PointAt(1, 512, 0));
    Type("N5CDEF");
    Key('N');
    Click(PointAt(1, 900, 0)); // the bar
    Key('C' | KeyCode::kCtrl);
    Click(PointAt(2, 512, 1, 1));
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(2, 1)) << Selected() << Utf8Buffer(TextRef(owner.lastMessage)).Chars();
    EXPECT_EQ("0 BarRest", Bar(2, 0));
    // Repeats the pasted bar behind itself and selects the copy, which is why the cut after it
    // empties bar 3 and not bar 2.
    Key('R');
    EXPECT_EQ(written, Bar(3, 1)) << Selected();
    Key('X' | KeyCode::kCtrl);
    EXPECT_EQ("0 BarRest", Bar(3, 1));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(3, 1));

    // A single note, into the middle of a longer one.
    Key(VK_ESCAPE);
    Click(PointAt(1, 256, 2));
    Key('R');
    EXPECT_EQ("0 q C5  256 q D5  512 q D5  768 q F5", Bar(1));
    SavePicture("pasted");

    // To the place and the pitch of a click.
    Click(PointAt(1, 0, 1));
    Click(PointAt(4, 0, -1, 1), kLeftButton, KeyCode(KeyCode::kAlt));
    // One step below the middle line is A4, so the copied C5 takes its pitch from the click. The
    // text is cut to its first note, as the rest of the bar does not matter here.
    EXPECT_EQ("0 q A4", Bar(4, 1).substr(0, 6)) << Selected();
}

// Round the noteheads of the house style.
TEST_F(EditingTest, NoteheadsAreSteppedThrough) {
    const auto head = [&] {
        return music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1)->Notes()[0].NoteStyle();
    };
    const int last = static_cast<int>(music.GetHouseStyle().NoteStyles().size()) - 1;
    Click(PointOnRestOfBar(1));
    Type("N5C");
    ASSERT_EQ(0, head());
    DoViewCommand(*view, Command::StepObjectsUp);
    EXPECT_EQ(1, head());
    DoViewCommand(*view, Command::StepObjectsDown);
    // The first step returns to 0, the second goes round to the last notehead.
    DoViewCommand(*view, Command::StepObjectsDown);
    EXPECT_EQ(last, head());
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(0, head());
}

// A rest of 1024 typed over the whole note has to become a bar rest, not a plain whole rest. The
// caret still moves on by a full bar, so D lands in bar 2.
TEST_F(EditingTest, ARestAsLongAsItsBarIsABarRest) {
    const EditContext edit;
    auto chord = std::make_shared<NoteRest>(0, uint8_t{1}, kWholeNote);
    chord->BuildNotes().Insert(Note(42, NaturalPitch(42)));
    BarEditor(*music.GetStaveAt(0).GetBarAt(1), music.GetMeter(1), edit).InsertNoteRest(chord);
    ASSERT_EQ("0 w C5", Bar(1));
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    Type("N70D");
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ("0 w D5", Bar(2));
}

TEST_F(EditingTest, APastedVoiceIsSelectedAndMovesByOctaves) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEF");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    TextStyle* const words = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffPlain);
    music.GetStaveAt(0).GetBarAt(1)->AddItem(
        std::make_shared<Text>(0, StyledString(u"dolce", words), kAllVoices));
    const EditContext edit;
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    // Narrows the selection to voice 1 before it is copied; the text belongs to all voices.
    DoViewCommand(*view, Command::FilterVoice1);
    Key('C' | KeyCode::kCtrl);
    music.GetSelectionList().SelectRange(SelectionRange(0, 3, kBarStart, 0, 3, kBarEnd), edit);
    Key('V' | KeyCode::kCtrl);
    // Works on what is selected, so the notes of bar 3 go down an octave only if the paste has
    // selected them; bar 1 has to stay as it was.
    DoViewCommand(*view, Command::MoveDownALot);
    EXPECT_EQ("0 Text  0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    // Looks for the notes anywhere in the bar, so it does not matter whether other items stand
    // beside them.
    EXPECT_NE(Bar(3).find("0 q C4  256 q D4  512 q E4  768 q F4"), std::string::npos) << Bar(3);
}

} // namespace
