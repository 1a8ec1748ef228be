/*
 * Plays clicks, drags, keys and commands into a score view and then reads back the music, the
 * selection or the view itself. Music is compared as text: in "256 q D5" a quarter note D5 stands
 * 256 units into a bar of 1024. Some tests type their notes, others put items straight into the
 * bars and select them through the selection list. Places on the screen come from PointAt or from
 * the regions of the last painting, so where handles are dragged, the order of painting and
 * dragging matters. gtest makes a new fixture for each test, so none builds on another.
 */
#include "commands/command.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/new_line.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/hairpin.h"
#include "score/lines/line.h"
#include "score/lines/line_kinds.h"
#include "score/lines/trill_line.h"
#include "score/lyrics/lyric_item.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

#include <functional>

namespace {

// Cutting everything takes the bars away too, so whatever comes next has to make new ones. This is
// tried twice from the same empty score, first with a paste and then with typed notes.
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
    // Five quarter notes take 1280 units, 256 more than a bar holds, so the G needs a second bar.
    EXPECT_EQ(music.GetNumBars(), 2);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
}

// By the squares at the ends of its staves.
TEST_F(EditingTest, SystemsAreIndented) {
    constexpr int left = 1;
    constexpr int right = 3;
    const BarSpacing& bar = music.GetScoreBar(1);
    // Paints before it looks for the square, since an older region would lie where the square was
    // before the last drag. Regions are placed relative to their page, so page.x is added to the
    // middle of the square.
    const auto drag = [&](int handle, int dx) {
        Paint();
        const VisiblePage& page = view->GetVisiblePages().front();
        const DrawnRegion* const square = page.regions.FindRegionOf(&bar, handle);
        ASSERT_TRUE(square);
        const POINT from = view->GetViewTransform().ScoreToPixel(
            {page.x + (square->left + square->right) / 2, (square->top + square->bottom) / 2});
        Drag(from, {from.x + dx, from.y}, KeyCode(), 160);
    };
    drag(left, 20);
    // A pixel is 4 units here, so 20 pixels give 80.
    EXPECT_EQ(80, bar.GetLhsIndent(kFullScore)) << Selected();
    drag(right, -20);
    EXPECT_EQ(80, bar.GetRhsIndent(kFullScore)) << Selected();
    for (int i = 0; i < 3; ++i) // to a short example
        drag(right, -200);
    // Three drags of 200 pixels add 800 each to the 80 that are there, which makes 2480. They add
    // up because each one starts from the new place of the square.
    EXPECT_EQ(80 + 3 * 800, bar.GetRhsIndent(kFullScore)) << Selected();
}

// A trill reaches from its note to the next step of the key, counted in quarter tones, so the
// interval depends on the pitch below it. FitTrillToKey is called once for the line that is put in
// by hand; from then on the edits of the note have to keep the interval right.
TEST_F(EditingTest, TrillsOfMovedNotesKeepToTheKey) {
    Click(PointAt(1, 512, 0));
    Type("N5D");
    Key(VK_ESCAPE);
    LineStyle& style = *music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill);
    const std::shared_ptr<Line> line = MakeLine(style, {0, 1, kQuarterNote, {}, {}, false});
    music.GetStaveAt(0).GetBarAt(1)->AddItem(line);
    FitTrillToKey(*line, music.GetStaveAt(0), 1, EditContext());
    const auto& trill = static_cast<const TrillLine&>(*line);
    // From D to E, a whole tone of 4 quarter tones.
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 4);
    // The third argument of PointAt counts steps from the middle line, B4 here, so 2 is the D5
    // that was typed.
    Click(PointAt(1, 0, 2));
    Key(VK_UP | KeyCode::kExtended);
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 2) << Bar(1); // from E to F
    DoViewCommand(*view, Command::ReinputPitches);
    Type("A");
    // From A to B it is a whole tone again, so the 2 of the E may not stay.
    EXPECT_EQ(trill.GetDeltaQuarterTones(), 4) << Bar(1);
}

// A drag without the last argument only selects the note it begins on; with 160 there it moves the
// note. Each part works on the selection that the one before it leaves, so their order matters.
TEST_F(EditingTest, ClicksSelectAndSlowDragsMove) {
    Type("N5CDEF");
    Key('N');
    Key(VK_ESCAPE);
    const int steps = CountSteps();
    // Far above the stave in a bar without notes. As nothing was selected before either, no step
    // may be added.
    Click(PointAt(4, 0, 16));
    EXPECT_EQ(steps, CountSteps()) << "nothing was selected";

    const POINT note = PointAt(1, 256, 2);
    Drag(note, {note.x, note.y - 10});
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    EXPECT_EQ(steps + 1, CountSteps()) << "it is selected";
    // The selected item has to be the D5 at 256, where the button went down, although the pointer
    // left it by 10 pixels.
    const Selection* const entry = music.GetSelectionList().GetFirst(PartSelection());
    ASSERT_TRUE(entry);
    EXPECT_EQ(256, entry->GetItem()->Position());

    // From step 2 to step 4, so D5 becomes F5 while its position stays 256.
    Drag(note, PointAt(1, 256, 4), KeyCode(), 160);
    EXPECT_EQ("0 q C5  256 q F5  512 q E5  768 q F5", Bar(1));
    Key(VK_DOWN | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q E5  768 q F5", Bar(1));
    // Leads from the moved note to the E5 at 512. Deleting that leaves a quarter rest in its
    // place, so the F5 stays at 768.
    Key(VK_RIGHT | KeyCode::kExtended);
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("0 q C5  256 q E5  512 q r  768 q F5", Bar(1));
}

// A click that changes nothing in the selection may not count as a step, or the F5 that was undone
// here could no longer be redone. The loop tries the same with a note, an empty bar and a bar
// rest, each clicked twice.
TEST_F(EditingTest, SelectingKeepsWhatCanBeRedone) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key('Z' | KeyCode::kCtrl);
    Key(VK_ESCAPE);
    const int steps = CountSteps();
    Click({5, 5}); // nothing is selected any more
    EXPECT_EQ(steps, CountSteps());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));

    for (const POINT at : {PointAt(1, 512, 3), PointAt(3, 512, 0), PointOnRestOfBar(4)}) {
        Click(at);
        const int selected = CountSteps();
        // Without the wait the second click could be taken for a double click, which is another
        // gesture.
        SleepMs(GetDoubleClickTime());
        Click(at);
        EXPECT_EQ(selected, CountSteps()) << Selected();
    }
}

// The click after a double click selects the whole score only if it comes at the same point. The
// double click is handed to the view directly; the click that follows goes to bar 2 first and to
// the same point the second time.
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
        // The edit is destroyed at the end of the block, before the drags begin edits of their
        // own.
        const ScopedEdit edit(music, String());
        music.GetStaveAt(0).GetBarAt(1)->AddItemUndoable(line, edit);
    }
    Paint();
    // Takes the handle from the regions of the last painting, so after a drag the view has to be
    // painted before the handle is found at its new place.
    const auto pointOf = [&](int handle) {
        const VisiblePage* const page = view->FindRegionOf(*line).page;
        const DrawnRegion* const region = page->regions.FindRegionOf(line.get(), handle);
        return view->GetViewTransform().ScoreToPixel(
            {page->x + (region->left + region->right) / 2, (region->top + region->bottom) / 2});
    };
    const auto drag = [&](int handle, int bar, int position) {
        const POINT from = pointOf(handle);
        // Keeps the height of the handle, so the pointer moves sideways only.
        Drag(from, {PointAt(bar, position, 0).x, from.y}, KeyCode(), 160);
    };
    SavePicture("line-before");
    drag(Line::EndHandle, 2, 256);
    // One bar and a quarter note, 1024 + 256.
    EXPECT_EQ(1280, line->GetDuration());
    // The end is tied to the note at 256 and keeps only a small offset of its own: 40 units are 10
    // pixels.
    EXPECT_LT(std::abs(line->GetRhDx(PartSelection())), 40);
    SavePicture("line-end");
    drag(Line::EndHandle, 2, 0); // beyond the barline, where it ends as a rule
    EXPECT_EQ(1024, line->GetDuration());
    Paint();
    // The duration alone would let the line end at the barline. As its end is found within 6
    // pixels of the note, the rest of the way must have been kept as an offset.
    EXPECT_NEAR(PointAt(2, 0, 0).x, pointOf(Line::EndHandle).x, 6);
    drag(Line::EndHandle, 2, 256);
    EXPECT_EQ(1280, line->GetDuration());
    Paint();
    drag(Line::StartHandle, 1, 768);
    EXPECT_EQ(768, line->Position());
    // Only the start moves: 768 + 512 is still 1280, the old end.
    EXPECT_EQ(512, line->GetDuration());
    SavePicture("line-start");
    Key('Z' | KeyCode::kCtrl);
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(0, line->Position());
}

// Three staves and eight bars, for edits that reach across staves. Staves are counted from 0 and
// bars from 1.
class EditingStavesTest : public EditingTest {
protected:
    EditingStavesTest() : EditingTest(3, 8) {}
};

TEST_F(EditingStavesTest, DragsOfThePaperPanOrSelectAPassage) {
    const ScoreRect before = view->GetViewTransform().visible;
    const POINT blank = PointAt(2, 0, 20);
    Drag(blank, {blank.x + 40, blank.y + 30});
    const ScoreRect after = view->GetViewTransform().visible;
    // The paper follows the pointer, so the visible part goes the other way: 40 pixels to the
    // right take 160 units off its left edge. As heights grow upwards, 30 pixels down add 120.
    EXPECT_EQ(before.MovedBy(-160, 120), after);

    Click(PointAt(1, 512, 0));
    const std::string selected = Selected();
    EXPECT_NE("", selected);
    const KeyCode shift(KeyCode::kShift);
    // From the first stave in bar 2 to the third in bar 4. With shift the same kind of drag
    // selects instead of panning.
    Drag(PointAt(2, 0, 8), PointAt(4, 768, -8, 2), shift);
    const SelectionRange& range = music.GetSelectionList().GetRange();
    EXPECT_TRUE(music.GetSelectionList().IsRange());
    EXPECT_EQ(2, range.GetStartBar());
    EXPECT_EQ(4, range.GetEndBar());
    EXPECT_EQ(3, range.Staves().Count());
    SavePicture("passage");
    Key('Z' | KeyCode::kCtrl);
    // Selecting a passage is a step of its own, and undoing it has to bring the earlier selection
    // back.
    EXPECT_EQ(selected, Selected());
}

// The first of its system, too.
TEST_F(EditingStavesTest, StavesAreMovedApart) {
    // Asks the geometry at each call, so heights taken before and after a drag can be compared.
    const auto heights = [&] {
        const ScoreGeometry& geometry = view->GetGeometry();
        return std::pair(geometry.GetStaveCentreY(0, 1), geometry.GetStaveCentreY(1, 1));
    };
    const auto before = heights();
    // Clicks first and waits, so that the press which starts the drag is not taken for the second
    // half of a double click. The 30 pixels down are 120 units.
    const auto drag = [&](int stave) {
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
    // The second stave hangs on the first, so it has gone down by 120 with each of the two drags.
    EXPECT_EQ(before.second - 240, heights().second);
}

// Each paste leaves its copy selected, and the steps rely on that: R repeats the copy from bar 2
// into bar 3, and the cut then empties bar 3 and not bar 2.
TEST_F(EditingStavesTest, MusicIsCopiedPastedAndRepeated) {
    const std::string written = "0 q C5  256 q D5  512 q E5  768 q F5";
    Click(PointAt(1, 512, 0));
    Type("N5CDEF");
    Key('N');
    // Position 900 lies behind the last note at 768, so the click finds the bar and no note.
    Click(PointAt(1, 900, 0)); // the bar
    Key('C' | KeyCode::kCtrl);
    Click(PointAt(2, 512, 1, 1));
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(2, 1)) << Selected() << Utf8Buffer(TextRef(owner.lastMessage)).Chars();
    EXPECT_EQ("0 BarRest", Bar(2, 0));
    Key('R');
    EXPECT_EQ(written, Bar(3, 1)) << Selected();
    Key('X' | KeyCode::kCtrl);
    // Only one of three staves is cut, so the bar itself stays and gets a rest. Where everything
    // is selected, as in the first test, the bars go too.
    EXPECT_EQ("0 BarRest", Bar(3, 1));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ(written, Bar(3, 1));

    // A single note, into the middle of a longer one.
    Key(VK_ESCAPE);
    Click(PointAt(1, 256, 2));
    // The copy lands right behind its source, 256 + 256 = 512, and takes the place of the E5.
    Key('R');
    EXPECT_EQ("0 q C5  256 q D5  512 q D5  768 q F5", Bar(1));
    SavePicture("pasted");

    // To the place and the pitch of a click.
    Click(PointAt(1, 0, 1));
    // The selected C5 is what gets copied, but the click decides where it goes: step -1 is one
    // below B4, so it arrives as A4 in bar 4 of the second stave.
    Click(PointAt(4, 0, -1, 1), kLeftButton, KeyCode(KeyCode::kAlt));
    // Compares the first note only; what fills the bar behind it is left open.
    EXPECT_EQ("0 q A4", Bar(4, 1).substr(0, 6)) << Selected();
}

// One bar of one stave is pasted onto bar 2 of all three staves. It has to be repeated in each of
// them, but may neither run on into bar 3 nor add a bar.
TEST_F(EditingStavesTest, MusicOfOneStaveFillsTheBarsOfAllThatAreSelected) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Click(PointAt(1, 900, 0)); // the bar
    Key('C' | KeyCode::kCtrl);
    Click(PointAt(2, 512, 1, 1));
    DoViewCommand(*view, Command::SelectBar);
    Key('V' | KeyCode::kCtrl);
    for (int stave = 0; stave < 3; ++stave)
        EXPECT_EQ(Bar(1), Bar(2, stave)) << stave;
    EXPECT_EQ("0 BarRest", Bar(3));
    EXPECT_EQ(8, music.GetNumBars());
}

// A tempo belongs to all staves, and a passage can't end within a triplet.
TEST_F(EditingStavesTest, MusicIsNotPastedWhereItsPlaceIsNotClear) {
    Click(PointAt(1, 512, 0, 2));
    Type("N5CD");
    Key(VK_ESCAPE);
    const EditContext edit;
    MusicSelectionList& selection = music.GetSelectionList();
    // A range is given as stave, bar and position of its start and then of its end. 0 to 511 is
    // half a bar, so both quarter notes are copied.
    selection.SelectRange(SelectionRange(2, 1, kBarStart, 2, 1, 511), edit);
    Key('C' | KeyCode::kCtrl);
    // Three notes of 128 in the time of two fill 256 units, from 512 to 767. The second passage
    // below ends at 600 and so cuts through them.
    BarEditor(*music.GetStaveAt(0).GetBarAt(2), music.GetMeter(2), edit)
        .CreateTuplet(512, 1, 3, 2, 128);
    Item* const tempo =
        music.GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Largo",
                            music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo))));
    // The two lambdas have different types; std::function gives them a common one, so that they
    // fit into an array.
    const std::function<void()> selections[] = {
        [&] {
            selection.SelectItem(music.GetSystemStave(), *music.GetSystemStave().GetBarAt(1),
                                 *tempo, 0, edit);
        },
        [&] { selection.SelectRange(SelectionRange(0, 2, 256, 0, 2, 600), edit); },
    };
    const std::string before[] = {Bar(1), Bar(2)};
    for (const auto& select : selections) {
        select();
        // Emptied for each round, so a message found afterwards must come from this paste.
        owner.lastMessage = String();
        Key('V' | KeyCode::kCtrl);
        EXPECT_EQ(before[0], Bar(1));
        EXPECT_EQ(before[1], Bar(2));
        EXPECT_TRUE(owner.lastMessage.IsNotEmpty());
    }
}

// Bar 3 is hidden; the key and the clef before its last barline are those of bar 4, and an octave
// line goes on there.
TEST_F(EditingTest, AHiddenBarLeavesTheMusicBehindItAlone) {
    Stave& stave = music.GetStaveAt(0);
    const HouseStyle& house = music.GetHouseStyle();
    // The word class is needed because the fixture has a function Bar, which hides the type of
    // that name.
    class Bar& bar = *stave.GetBarAt(3);
    // The key and the clef stand at the end of the bar, and the octave line lasts 2048, twice as
    // long as the bar. All three still count for bar 4.
    const Item* const stay[] = {
        bar.AddItem(std::make_shared<KeySignature>(3, true, kBarEnd)),
        bar.AddItem(std::make_shared<Clef>(house.ClefStyles().Find(StyleIds::ClefBass), kBarEnd)),
        bar.AddItem(std::make_shared<OctavaLine>(
            int16_t{0}, 1, 2048, house.LineStyles().Find(StyleIds::LineStaffOctavaPlus8))),
    };
    // Lasts 1024 and so ends with bar 3, which is why it hides and comes back with the bar.
    const Item* const goes = bar.AddItem(std::make_shared<CrescendoLine>(
        int16_t{0}, uint8_t{1}, 1024,
        house.LineStyles().Find(StyleIds::LineStaffHairpinCrescendo)));
    const SelectionRange passage(0, 3, kBarStart, 0, 3, kBarEnd);
    // One command works both ways, so the second round needs the hidden state that the first
    // leaves behind.
    for (const bool isHidden : {true, false}) { // and comes back
        music.GetSelectionList().SelectRange(passage, EditContext());
        DoViewCommand(*view, Command::HideOrShow);
        for (const Item* const item : stay)
            EXPECT_FALSE(item->IsHiddenIn(PartSelection()));
        EXPECT_EQ(isHidden, goes->IsHiddenIn(PartSelection()));
    }
}

// Without it, the notes and rests that stay would be longer.
TEST_F(EditingTest, ATripletKeepsItsNumberWhileAPartOfItShows) {
    class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    const EditContext edit;
    BarEditor(bar, music.GetMeter(1), edit).CreateTuplet(0, 1, 3, 2, 256);
    const Item& tuplet = *bar.FindItem(TypeCode::Tuplet, 0, 0);
    for (const int end : {340, 511}) { // of its first rest and its last
        music.GetSelectionList().SelectRange(SelectionRange(0, 1, 0, 0, 1, end), edit);
        DoViewCommand(*view, Command::ShowInParts);
        // The triplet is 512 long and its last third begins at about 341. A passage up to 340
        // leaves that third in sight, so the number stays; up to 511 all of it goes, and the
        // number too.
        EXPECT_EQ(tuplet.IsHiddenIn(PartSelection()), end > 340) << end;
    }
}

// The "8" of an octave line is its beginning; another system shows the rest.
TEST_F(EditingTest, ALevelLineIsDraggedAsAWhole) {
    LineStyle* const style =
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    const auto octaves = std::make_shared<OctavaLine>(int16_t{0}, 1, 2048, style);
    Line& line = *octaves;
    {
        const ScopedEdit edit(music, String());
        class Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        // Both ends get the same height before the line goes into the bar, so it is level when the
        // drag begins.
        line.SetDy(200, bar.Context(edit));
        line.SetRhDy(200, bar.Context(edit));
        bar.AddItemUndoable(octaves, edit);
    }
    Paint();
    const VisiblePage* const page = view->FindRegionOf(line).page;
    const DrawnRegion* const start = page->regions.FindRegionOf(&line, Line::StartHandle);
    ASSERT_TRUE(start);
    const POINT from = view->GetViewTransform().ScoreToPixel(
        {page->x + (start->left + start->right) / 2, (start->top + start->bottom) / 2});
    Drag(from, {from.x, from.y - 20}, KeyCode(), 160);
    EXPECT_GT(line.GetDy(PartSelection()), 200);
    // Only the start was pulled, so the other end has to rise by the same amount or the line would
    // slant.
    EXPECT_EQ(line.GetDy(PartSelection()), line.GetRhDy(PartSelection()));
}

// Round the noteheads of the house style.
TEST_F(EditingTest, NoteheadsAreSteppedThrough) {
    // Looks the note up at each call instead of keeping a reference, since an edit may put another
    // item in its place.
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
    DoViewCommand(*view, Command::StepObjectsDown);
    // From 1 down to 0, and then round to the last style in the list.
    EXPECT_EQ(last, head());
    Key('Z' | KeyCode::kCtrl);
    // One undo takes back only the second step down, from the last style to 0.
    EXPECT_EQ(0, head());
}

// Moves one note of a chord by semitones along its own string. Seven steps lead from E3 over F,
// F#, G, G#, A and Bb to B3. At the fifth both notes sound A3, and after it the moved one is the
// higher, so the selection has to follow the note and not its rank in the chord.
TEST_F(EditingTest, FretsAreSteppedAlongTheirStrings) {
    Stave& stave = music.GetStaveAt(0);
    stave.SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    const EditContext edit;
    auto chord = std::make_shared<NoteRest>(0, uint8_t{1}, kWholeNote);
    // The steps count note names, seven to an octave. As 42 is C5, 30 is E3 and 33 is A3.
    for (const auto& [step, string] : {std::pair(30, 0), std::pair(33, 1)}) { // open E and A
        Note note(step, NaturalPitch(step));
        note.SetStringNum(string);
        chord->BuildNotes().Insert(note);
    }
    auto& bar = *stave.GetBarAt(1);
    BarEditor(bar, music.GetMeter(1), edit).InsertNoteRest(chord);
    music.GetSelectionList().SelectItem(stave, bar, *chord, 0, edit);
    for (int i = 0; i < 7; ++i) // past the other string's note
        DoViewCommand(*view, Command::StepObjectsUp);
    EXPECT_EQ("0 w A3 B3", Bar(1));
    DoViewCommand(*view, Command::StepObjectsDown);
    EXPECT_EQ("0 w A3 Bb3", Bar(1)) << "the same note goes on";
}

// The signs form a ring: 378, 6, 0 and 377 on the way down, the reverse on the way up. The cast
// needs a bar rest as the first item, so bar 1 has to stay without notes.
TEST_F(EditingTest, BarRestsAreSteppedThroughTheirSigns) {
    Click(PointOnRestOfBar(1));
    const auto step = [&](int command) {
        DoViewCommand(*view, command);
        return static_cast<const BarRest*>(music.GetStaveAt(0).GetBarAt(1)->Items().At(0))
            ->GetSymbol();
    };
    for (const int symbol : {378, 6, 0, 377})
        EXPECT_EQ(symbol, step(Command::StepObjectsDown));
    for (const int symbol : {0, 6, 378, 377})
        EXPECT_EQ(symbol, step(Command::StepObjectsUp));
}

TEST_F(EditingTest, ARestAsLongAsItsBarIsABarRest) {
    const EditContext edit;
    auto chord = std::make_shared<NoteRest>(0, uint8_t{1}, kWholeNote);
    chord->BuildNotes().Insert(Note(42, NaturalPitch(42)));
    BarEditor(*music.GetStaveAt(0).GetBarAt(1), music.GetMeter(1), edit).InsertNoteRest(chord);
    ASSERT_EQ("0 w C5", Bar(1));
    constexpr int fermata = 2; // over the rests of other staves, too
    // The pause is set on the bar of the score and not on the C5, so it has to outlast the note
    // that is typed over.
    music.GetScoreBar(1).SetPauseType(fermata, edit);
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    // 7 chooses whole notes and 0 turns the next one into a rest, which takes the place of the C5.
    // The bar is then full, so the D goes into bar 2.
    Type("N70D");
    EXPECT_EQ("0 BarRest", Bar(1));
    EXPECT_EQ(fermata, music.GetScoreBar(1).GetPauseType());
    EXPECT_EQ("0 w D5", Bar(2));
}

// After the paste the three copies in bar 3 have to be the selection, not the passage that was
// selected as the target.
TEST_F(EditingTest, SignsThatArePastedOntoABarAreSelected) {
    TextStyle* const words = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffPlain);
    Stave& stave = music.GetStaveAt(0);
    const EditContext edit;
    for (const int16_t position : {0, 512}) {
        Item* const text = stave.GetBarAt(1)->AddItem(
            std::make_shared<Text>(position, StyledString(u"dolce", words), kAllVoices));
        music.GetSelectionList().AddItem(stave, *stave.GetBarAt(1), *text, 0, edit);
    }
    Item* const syllable =
        stave.GetBarAt(1)->AddItem(std::make_shared<LyricItem>(0, StyledString(u"la", words)));
    // A lyric item is selected by parts. The text part is named here, and the copy's entry has to
    // have that bit set as well.
    music.GetSelectionList().AddItem(stave, *stave.GetBarAt(1), *syllable, LyricItem::kTextPart,
                                     edit);
    Key('C' | KeyCode::kCtrl);
    music.GetSelectionList().SelectRange(SelectionRange(0, 3, kBarStart, 0, 3, kBarEnd), edit);
    Key('V' | KeyCode::kCtrl);
    EXPECT_EQ(music.GetSelectionList().GetNumEntries(), 3);
    // Copies keep their distance from the barline, so the second text is at 512 again.
    EXPECT_NE(Bar(3).find("512 Text"), std::string::npos) << Bar(3);
    const Item* const sung = stave.GetBarAt(3)->FindItem(TypeCode::LyricItem, 0, 0);
    ASSERT_TRUE(sung) << Bar(3);
    const Selection* const selected = music.GetSelectionList().FindEntry(edit, *sung);
    EXPECT_TRUE(selected && selected->GetMask().Test(LyricItem::kTextPart));
}

// Copies one voice out of a bar that also has a text. The octave command then shows what is
// selected: it has to move the copy in bar 3 and leave the source in bar 1 alone.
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
    DoViewCommand(*view, Command::FilterVoice1);
    Key('C' | KeyCode::kCtrl);
    music.GetSelectionList().SelectRange(SelectionRange(0, 3, kBarStart, 0, 3, kBarEnd), edit);
    Key('V' | KeyCode::kCtrl);
    DoViewCommand(*view, Command::MoveDownALot);
    EXPECT_EQ("0 Text  0 q C5  256 q D5  512 q E5  768 q F5", Bar(1));
    // Looks for the notes only, so other items before or after them make no difference.
    EXPECT_NE(Bar(3).find("0 q C4  256 q D4  512 q E4  768 q F4"), std::string::npos) << Bar(3);
}

// The right button zooms out and the left one in. The second round shows that the tool is still in
// use after the clicks of the first.
TEST_F(EditingTest, TheMagnifierZoomsBothWaysAgainAndAgain) {
    DoViewCommand(*view, Command::ZoomTool);
    const auto getFactor = [&] { return view->GetViewTransform().zoom.factor; };
    const POINT at = PointAt(1, 512, 0);
    for (int i = 0; i < 2; ++i) {
        const float before = getFactor();
        Click(at, kRightButton);
        const float smaller = getFactor();
        EXPECT_LT(smaller, before) << i;
        Click(at);
        EXPECT_GT(getFactor(), smaller) << i;
    }
}

} // namespace
