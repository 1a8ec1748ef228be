/*
 * Places slurs, hairpins, trills, boxes and other lines in a small score and compares where they
 * begin and how long they are. A test selects notes or clears the selection, calls CreateLine(),
 * and reads the result back through Lines() as "bar position length", where a crotchet is 256 and
 * a whole bar 1024. With notes selected the line is there at once; with nothing selected it waits
 * for a click. Where these numbers can't tell enough, the tests look at the offsets of the item or
 * at its painted region.
 */
#include "commands/command.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/lines/trill_line.h"
#include "view/commands/line_commands.h"
#include "view/placing_fixture.h"

namespace {

class PlacedLinesTest : public PlacingTest {
protected:
    // Where the selected line ends on the page. 0: nobody sees it.
    int GetRightOfSelected() {
        // The regions come from painting, so it has to happen before they are looked up.
        Paint();
        // Something must be selected here. The tests rely on CreateLine() leaving the new line
        // selected.
        const auto [page, region] =
            view->FindRegionOf(*music.GetSelectionList().GetFirst(PartSelection())->GetObject());
        // An item may have several regions on the page, so the one that reaches furthest to the
        // right counts.
        int right = 0;
        if (region)
            for (const DrawnRegion& each : page->regions)
                if (each.item == region->item) right = std::max<int>(right, each.right);
        return right;
    }
};

TEST_F(PlacedLinesTest, ALineStartsAtTheSelectedNoteAndIsTakenOn) {
    Click(PointAt(1, 512, 3));
    // Counted before the line is made, so that its creation has to be exactly one step.
    const int steps = CountSteps();
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    EXPECT_EQ(CountSteps(), steps + 1);
    EXPECT_EQ("1 512 256", Lines());
    // With the line selected, this command takes its end on by a note: from 768 of bar 1 to 0 and
    // then to 256 of bar 2, which is 1024 + 256 - 512 = 768.
    Do(Command::Play);
    Do(Command::Play);
    EXPECT_EQ("1 512 768", Lines());
    // This one takes the end back by a note, to the start of bar 2: 1024 - 512 = 512.
    Do(Command::ExtendLineToNote);
    EXPECT_EQ("1 512 512", Lines());
    SavePicture("slur");
    // One creation and three changes of the end make four steps to undo. The single redo below
    // then brings back the creation alone, with its first length.
    for (int i = 0; i < 4; ++i)
        Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("", Lines());
    Key('Y' | KeyCode::kCtrl);
    EXPECT_EQ("1 512 256", Lines());
}

TEST_F(PlacedLinesTest, ArrowKeysMoveTheEndOfASlurALittle) {
    Click(PointAt(1, 256, 1));
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    const auto& slur = static_cast<const Line&>(
        *music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Slur, 256, 256));
    // The keys shift only the drawn offset of the right end. The length in time stays 256, and the
    // way back restores the offset exactly.
    const int before = slur.GetRhDx(view->GetPart());
    Do(Command::MoveOrSelectRight);
    EXPECT_GT(slur.GetRhDx(view->GetPart()), before);
    Do(Command::MoveOrSelectLeft);
    EXPECT_EQ(slur.GetRhDx(view->GetPart()), before);
    EXPECT_EQ("1 256 256", Lines());
}

// A pre-bend, as any slur from a grace note.
TEST_F(PlacedLinesTest, ALineOfAGraceNoteLeadsToItsChord) {
    ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    auto grace = std::make_shared<NoteRest>(int16_t{512}, uint8_t{1}, kQuarterNote / 2);
    grace->BuildNotes().Insert(Note(35, NaturalPitch(35)));
    grace->StoreGraceNote(true);
    {
        // This edit ends with its block, before CreateLine() makes a step of its own.
        const ScopedEdit edit(music, u"Add");
        ItemPlacer(music, edit).Add(music.GetStaveAt(0), 1, grace);
        music.GetSelectionList().Clear(edit);
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, *grace, NoteRestPart::Notes,
                                            edit);
    }
    CreateLine(*view, StyleIds::LineStaffBend);
    // The grace note shares the position of its chord, 512, so the line between them has length 0.
    EXPECT_EQ("1 512 0", Lines());
}

TEST_F(PlacedLinesTest, AHairpinEndsBehindItsFirstNote) {
    Click(PointAt(1, 512, 3));
    CreateLine(*view, StyleIds::LineStaffHairpinCrescendo);
    Do(Command::Play);
    // One step on and three back: the end stops at 512 + 256 and doesn't shrink into the first
    // note.
    for (int i = 0; i < 3; ++i)
        Do(Command::ExtendLineToNote);
    EXPECT_EQ("1 512 256", Lines());
}

TEST_F(PlacedLinesTest, ATrillGoesToTheNextNoteOfTheKey) {
    constexpr int halfStep = 2; // quarter tones
    constexpr int wholeStep = 4;
    // D to E is a whole step and E to F a half one. The first trill stays in the bar, so the
    // second is looked up by its own position.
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

TEST_F(PlacedLinesTest, BoxesGoRoundTheirNotes) {
    constexpr int octave = 7 * 16; // half spaces
    // Boxes the whole bar, notes the lower and the upper edge, and undoes the box. The numbers are
    // copied before the undo, which also brings back the selected passage, so that the moves below
    // act on the notes.
    const auto boxNotes = [&] {
        SelectNotes(1, 0, 1, kBarEnd);
        CreateLine(*view, StyleIds::LineStaffBox);
        const auto* const box = static_cast<const Line*>(
            music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Box, 0, 0));
        const std::pair heights(box->GetDy({}), box->GetRhDy({}));
        EXPECT_LT(box->GetDx({}), 0);
        Key('Z' | KeyCode::kCtrl);
        return heights;
    };
    const auto before = boxNotes();
    for (int i = 0; i < 2; ++i)
        Do(Command::MoveUpALot);
    const auto raised = boxNotes();
    // The lowest line is four half spaces below the middle one, 4 * 16 = 64. The lower edge has to
    // stay beneath it when the notes go up, while the upper edge follows them.
    EXPECT_LT(before.first, -64); // the stave is in it
    EXPECT_LT(raised.first, -64);
    EXPECT_GE(raised.second, before.second + octave);
}

TEST_F(PlacedLinesTest, AnArpeggioOnABarJoinsItsVoices) {
    constexpr int16_t lowC =
        -6 * 16; // from the middle line, as the C of the first voice is above it
    // A second voice at the position of the first C. The arpeggio has to reach from below this
    // note to above the middle line, and so across both voices.
    const auto bass = std::make_shared<NoteRest>(int16_t{0}, uint8_t{2}, 1024);
    bass->BuildNotes().Insert(Note::FromPitch(120));
    auto& bar = *music.GetStaveAt(0).GetBarAt(1);
    bar.AddItem(bass);
    SelectNotes(1, 0, 1, 0);
    CreateLine(*view, StyleIds::LineStaffArpeggio);
    const auto* const arpeggio =
        static_cast<const Line*>(bar.FindItem(TypeCode::ArpeggioLine, 0, 0));
    ASSERT_TRUE(arpeggio);
    EXPECT_LT(arpeggio->GetDy({}), lowC);
    EXPECT_GT(arpeggio->GetRhDy({}), 0);
}

TEST_F(PlacedLinesTest, LinesGoAlongASelectedPassage) {
    struct Case {
        StyleId style;
        int toBar;
        int to;
        const char* line;
    };
    // Lengths count from 256 of bar 1: to the note at 256 of bar 2 it is 1024, to the last one at
    // 768 it is 1536, and to the end of that bar 1792. A line that covers the note at 256 adds its
    // length, 1024 + 256 = 1280.
    const Case cases[] = {
        {StyleIds::LineStaffSlurDown, 2, 256, "1 256 1024"}, // from the first note to the last
        {StyleIds::LineStaffSlurDown, 2, kBarEnd, "1 256 1536"},
        {StyleIds::LineStaffHairpinCrescendo, 2, 256, "1 256 1280"}, // the last one is covered
        {StyleIds::LineStaffOctavaPlus8, 2, kBarEnd, "1 256 1792"},
        {StyleIds::LineSystemRepeat1st, 2, 256, "1 0 2048"},     // from barline to barline
        {StyleIds::LineStaffBracketAbove, 2, 256, "1 256 1024"}, // from head to head
    };
    for (const Case& each : cases) {
        SelectNotes(1, 256, each.toBar, each.to);
        CreateLine(*view, each.style);
        EXPECT_EQ(each.line, Lines());
        // The undo must give back the selected passage as well as remove the line.
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Lines());
        EXPECT_TRUE(music.GetSelectionList().IsRange());
    }
}

TEST_F(PlacedLinesTest, LinesOfABarEndBeforeItsBarline) {
    const BarSpacing& bar = music.GetScoreBar(1);
    const int barline = bar.GetSpacings(kFullScore).BarEnd().GetX();
    for (const StyleId& style :
         {StyleIds::LineStaffHairpinDiminuendo, StyleIds::LineStaffOctavaPlus8}) {
        SelectNotes(1, kBarStart, 1, kBarEnd);
        CreateLine(*view, style);
        const int right = GetRightOfSelected();
        EXPECT_LT(right, barline);
        // The last crotchet begins at 768, so the painted end has to fall between it and the
        // barline.
        EXPECT_GT(right, bar.GetXForPosition(kFullScore, 768, true));
        Key('Z' | KeyCode::kCtrl);
    }
}

TEST_F(PlacedLinesTest, ABracketEndsWithTheHeadOfItsLastNote) {
    SelectNotes(1, 0, 1, 512);
    CreateLine(*view, StyleIds::LineStaffBracketAbove);
    const int right = GetRightOfSelected();
    constexpr int headWidth = 42;
    constexpr int tolerance = 12;
    // With 42 give or take 12, the bracket may end 30 to 54 units to the right of where the note
    // begins.
    EXPECT_NEAR(right, music.GetScoreBar(1).GetXForPosition(kFullScore, 512, true) + headWidth,
                tolerance);
}

TEST_F(PlacedLinesTest, AClickPlacesTheLineOfTheTool) {
    // Escape leaves nothing selected, so CreateLine() has no place for the line until a click
    // gives one.
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffPedal);
    EXPECT_EQ("", Lines());
    Click(PointAt(2, 256, -12));
    EXPECT_EQ("2 256 256", Lines());
    Click(PointAt(2, 512, -12)); // the tool is gone
    EXPECT_EQ("2 256 256", Lines());
}

TEST_F(PlacedLinesTest, ASlurBeginsAtTheNoteThatIsClicked) {
    Key(VK_ESCAPE);
    for (const int aside : {-8, 0, 8}) { // from the middle of its head
        // A click uses the tool up, so each round asks for a new one.
        CreateLine(*view, StyleIds::LineStaffSlurUp);
        const POINT above = PointAt(1, 256, 16);
        Click({above.x + aside, above.y});
        EXPECT_EQ("1 256 256", Lines()) << aside;
        Key('Z' | KeyCode::kCtrl);
        EXPECT_EQ("", Lines());
    }
}

TEST_F(PlacedLinesTest, ALineIsDrawnFromNoteToNote) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    const POINT from = PointAt(1, 256, 16);
    const POINT to = PointAt(1, 768, 16);
    view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
    // The pause comes before the first move, so the button is held and not just clicked. A move by
    // one unit must keep the length to the next note, 256; the move to 768 makes it 512.
    SleepMs(160);
    view->OnMouseMove(kLeftButton, KeyCode(), from.x + 1, from.y); // an unsteady hand
    EXPECT_EQ("1 256 256", Lines());
    view->OnMouseMove(kLeftButton, KeyCode(), to.x, to.y);
    view->OnMouseUp(kLeftButton, KeyCode(), to.x, to.y);
    EXPECT_EQ("1 256 512", Lines());
}

TEST_F(PlacedLinesTest, ALineGoesToTheNoteThatWasClickedIn) {
    owner.SetInputMode(Caret::NoteInput, EditContext());
    owner.SelectDefaultTool(EditContext());
    Click(PointAt(3, 0, 0));
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    // Only the beginning is compared: bar 3, position 0, whatever the length.
    EXPECT_EQ(0u, Lines().find("3 0 "));
}

TEST_F(PlacedLinesTest, ARightClickPutsTheToolAway) {
    Key(VK_ESCAPE);
    CreateLine(*view, StyleIds::LineStaffPedal);
    // The right click must neither place a pedal line itself nor leave the tool for the left click
    // after it.
    Click(PointAt(2, 256, -14), kRightButton);
    Click(PointAt(2, 256, -14));
    EXPECT_EQ("", Lines());
}

} // namespace
