// What the mouse drags and keys nudge, besides notes.
#include "commands/command.h"
#include "document/score.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/live_playback_editor.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/lines/system_line.h"
#include "score/music_extras.h"
#include "score/painting/drawn_region.h"
#include "score/pictures/graphic.h"
#include "score/playback/playback_data.h"
#include "score/signatures/key_signature.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "support/test_score.h"
#include "view/commands/line_commands.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"
#include "view/visible_page.h"

namespace {

// One space of the stave, in the units of the score.
constexpr int kSpace = 32;

class DraggingTest : public EditingTest {
protected:
    explicit DraggingTest(int staves = 1) : EditingTest(staves, 8) {}

    // Adds an item as an edit of its own and paints, so that it has a drawn region before a test
    // asks for its place. The edit ends with the inner block, before the painting. The reference
    // is good only while something still holds the item, as the score does after Add.
    template <typename Kind>
    Kind& Put(int stave, int bar, std::shared_ptr<Kind> item) {
        {
            const ScopedEdit edit(music, String());
            ItemPlacer(music, edit).Add(music.GetStave(stave), bar, item);
        }
        Paint();
        return *item;
    }
    template <typename Kind>
    Kind& PutOnSystem(int bar, std::shared_ptr<Kind> item) {
        return Put(Music::kSystemStaveNumber, bar, std::move(item));
    }

    // The first line would move down for what is dragged over the margin.
    void MakeRoomAboveFirstLine() {
        const ScopedEdit edit(music, String());
        view->GetScore().GetScoreOptions().SetAboveTopStaveGap(16 * kSpace, edit);
    }

    // In the row of pages.
    POINT PlaceOf(const Editable& item, int part) {
        // Paints first, since the regions belong to the last drawing. The result is the centre of
        // the part's region in score units, shifted by where its page stands. If the part isn't
        // found the test fails but goes on with the point 0, 0.
        Paint();
        for (const VisiblePage& page : view->GetVisiblePages())
            if (const DrawnRegion* const region = page.regions.FindRegionOf(&item, part))
                return {page.x + (region->left + region->right) / 2,
                        (region->top + region->bottom) / 2};
        ADD_FAILURE() << "not drawn: part " << part;
        return {};
    }
    // The keys are pressed once it has begun.
    void DragPart(const Editable& item, int part, int dx, int dy, KeyCode keys = KeyCode()) {
        // Takes distances in score units, with dy upwards, whereas pixels count downwards. Whole
        // pixels are used and the remainder is dropped: with 8 units to a pixel, 60 units become 7
        // pixels, or 56 units. That is why many results are compared with a tolerance.
        const ViewTransform& transform = view->GetViewTransform();
        const POINT from = transform.ScoreToPixel(PlaceOf(item, part));
        const int pixel = transform.PixelsToScoreLength(1);
        const POINT to{from.x + dx / pixel, from.y - dy / pixel};
        view->OnMouseDown(kLeftButton, KeyCode(), from.x, from.y);
        SleepMs(160);
        view->OnMouseMove(kLeftButton, keys, (from.x + to.x) / 2, (from.y + to.y) / 2);
        view->OnMouseMove(kLeftButton, keys, to.x, to.y);
        view->OnMouseUp(kLeftButton, keys, to.x, to.y);
        Paint();
    }
    // Clears the selection first, so that two dumps can't differ by what is selected. A test that
    // goes on to use the selection has to select again.
    std::string Dump() {
        {
            const ScopedEdit edit(music, String());
            music.GetSelectionList().Clear(edit);
        }
        return DumpScore(music);
    }
    void Undo() { Key('Z' | KeyCode::kCtrl); }
    // A line is selected by the handle that stands for all of it, other items by part 0.
    void SelectWhole(Item& item) {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SelectItem(item.GetBar()->GetStave(), *item.GetBar(), item,
                                            item.IsLine() ? Line::WholeHandle : 0, edit);
        Paint();
    }
};

// Their number and bracket stand for all of it; its ends have handles.
TEST_F(DraggingTest, TupletsAreDraggedWholeAndStayOverTheirNotes) {
    Click(PointAt(1, 512, 0));
    Type("N5C");
    Key('3' | KeyCode::kCtrl);
    Type("DEN");
    Key(VK_ESCAPE);
    Item& tuplet = *music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Tuplet, 0, 0);
    const auto& bracket = static_cast<const Line&>(tuplet);
    const std::string notes = Bar(1);
    // The lean is the height of the right end less that of the left. Moving the whole bracket must
    // keep it; moving one end must change it.
    const int lean = bracket.GetRhDy({}) - bracket.GetDy({});
    const int height = bracket.GetDy({});
    const POINT start = PlaceOf(tuplet, Line::StartHandle);
    const POINT end = PlaceOf(tuplet, Line::EndHandle);
    const ViewTransform& transform = view->GetViewTransform();
    // The number has no part of its own to ask for here, so its place is taken as halfway between
    // the two ends.
    const POINT number = transform.ScoreToPixel({(start.x + end.x) / 2, (start.y + end.y) / 2});
    Drag(number, {number.x, number.y - 20}, KeyCode(), 160);
    EXPECT_GT(bracket.GetDy({}), height);
    EXPECT_EQ(lean, bracket.GetRhDy({}) - bracket.GetDy({}));
    Key(VK_DOWN | KeyCode::kExtended);
    EXPECT_EQ(lean, bracket.GetRhDy({}) - bracket.GetDy({}));
    DragPart(tuplet, Line::EndHandle, 0, kSpace);
    EXPECT_NE(lean, bracket.GetRhDy({}) - bracket.GetDy({}));

    // With one of the handles selected, neither command may add a step to undo or touch the notes.
    for (const int part : {Line::StartHandle, Line::WholeHandle, Line::EndHandle}) {
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), *tuplet.GetBar(), tuplet, part,
                                            EditContext());
        const int steps = CountSteps();
        DoViewCommand(*view, Command::Play);
        DoViewCommand(*view, Command::ExtendLineToNote);
        EXPECT_EQ(steps, CountSteps()) << part;
        EXPECT_EQ(notes, Bar(1)) << part;
    }
}

class DraggingStavesTest : public DraggingTest {
protected:
    DraggingStavesTest() : DraggingTest(4) {}
};

TEST_F(DraggingTest, ASlurEndsAtTheNoteThatItsEndIsDraggedTo) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABCN");
    Key(VK_ESCAPE);
    Click(PointAt(1, 0, 1));
    CreateLine(*view, StyleIds::LineStaffSlurUp);
    auto& slur =
        static_cast<Slur&>(*music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Slur, 0, 0));
    // Made from the selected first note, the slur reaches to the next crotchet.
    ASSERT_EQ(256, slur.GetDuration());
    const auto xOf = [&](int position) {
        return music.GetScoreBar(1).GetXForPosition(kFullScore, position, true);
    };
    DragPart(slur, Line::EndHandle, xOf(768) - xOf(256), 0);
    EXPECT_EQ(768, slur.GetDuration());
    // The end has taken the position of the new note entirely: no sideways offset is left over
    // from the drag.
    EXPECT_EQ(0, slur.GetRhDx(PartSelection()));
    DragPart(slur, Line::EndHandle, xOf(512) - xOf(768), 0);
    EXPECT_EQ(512, slur.GetDuration());
}

TEST_F(DraggingTest, ASlurPassesWhereItsHandleIsDraggedTo) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFGABCN");
    Key(VK_ESCAPE);
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp);
    // Lasts 1536 units, six crotchets, and so ends in the second bar.
    auto made = std::make_shared<Slur>(int16_t{0}, uint8_t{1}, 1536, style, int16_t{0}, int16_t{0},
                                       int16_t{0}, int16_t{0}, Slur::Magnetic::Yes);
    made->AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
    Slur& slur = Put(0, 1, made);
    const std::string before = Dump();
    SelectWhole(slur);
    const int handle = Slur::GetMidPointHandle(0);
    const POINT from = PlaceOf(slur, handle);
    SavePicture("slur-before");
    DragPart(slur, handle, 60, 2 * kSpace);
    const POINT to = PlaceOf(slur, handle);
    SavePicture("slur-shaped");
    EXPECT_NEAR(from.x + 60, to.x, 6);
    EXPECT_NEAR(from.y + 2 * kSpace, to.y, 4);

    // Flatter than the notes would have it, and back.
    DragPart(slur, handle, 0, -3 * kSpace);
    // Both drags add up: two spaces up and three down leave the point one space below where it
    // began.
    EXPECT_NEAR(from.y - kSpace, PlaceOf(slur, handle).y, 6);
    SavePicture("slur-flat");
    // One step for each of the two drags.
    Undo();
    Undo();
    EXPECT_EQ(before, Dump());

    // More points: each is held where it is seen.
    {
        const ScopedEdit edit(music, String());
        // The slur now has three points between its ends, with the indexes 0 to 2.
        slur.AddShapePoint(Line::EndHandle, slur.GetBar()->Context(edit));
    }
    SelectWhole(slur);
    for (int index : {2, 0, 1}) {
        const int point = Slur::GetMidPointHandle(index);
        // Measured anew before each drag, because moving one point may shift the curve at the
        // others.
        const POINT there = PlaceOf(slur, point);
        DragPart(slur, point, 12, 20);
        EXPECT_NEAR(there.y + 20, PlaceOf(slur, point).y, 8) << index;
    }
    SavePicture("slur-three-points");
}

TEST_F(DraggingTest, SymbolsStandAtTheirNotes) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    const Item& note = *music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(256, 1);
    // Puts a symbol at the second crotchet and then moves it to the default place for its kind,
    // which is what the comparisons below are about.
    const auto put = [&](const WChar* name) -> SymbolItem& {
        const SymbolList& symbols = music.GetHouseStyle().Symbols();
        auto made = std::make_shared<SymbolItem>(&symbols.At(symbols.PositionOfName(name)), 256);
        SymbolItem& symbol = Put(0, 1, made);
        const ScopedEdit edit(music, String());
        symbol.ResetPosition(BitMask192::All(), GetStateAt(symbol, edit),
                             symbol.GetBar()->Context(edit), true, true);
        return symbol;
    };
    SymbolItem& trill = put(u"Trill");
    EXPECT_NEAR(PlaceOf(trill, 0).x, PlaceOf(note, 0).x, 4);
    SymbolItem& fall = put(u"Fall");
    // A fall belongs after its note and a scoop before it, each at least half a space from the
    // notehead's centre; the trill stands straight above.
    EXPECT_GT(PlaceOf(fall, 0).x, PlaceOf(note, 0).x + kSpace / 2);
    EXPECT_NEAR(PlaceOf(fall, 0).y, PlaceOf(note, 0).y, kSpace);
    EXPECT_LT(PlaceOf(put(u"Scoop"), 0).x, PlaceOf(note, 0).x - kSpace / 2);

    // What goes up and down keeps its beat, however far it reaches to the left.
    trill.SetDx(-60, trill.GetBar()->Context(EditContext()));
    SelectWhole(trill);
    Key(VK_UP | KeyCode::kExtended);
    EXPECT_EQ(trill.Position(), 256);
}

TEST_F(DraggingTest, KeysMoveArticulationsVisibly) {
    Click(PointAt(1, 512, 0));
    Type("N5CN");
    Key(VK_ESCAPE);
    ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    auto& note = static_cast<NoteRest&>(*bar.FindNoteRestAt(0, 1));
    constexpr int staccato = 1;
    // The part number of an articulation is its index added to the base, while SetArtic takes a
    // mask with the bit of that index.
    constexpr int mark = NoteRestPart::Articulations + staccato;
    {
        const ScopedEdit edit(music, String());
        note.SetArtic(1 << staccato, bar.Context(edit));
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, note, mark, edit);
    }
    const int32_t before = PlaceOf(note, mark).y;
    Key(VK_UP | KeyCode::kExtended);
    // One pixel is the least that can be seen, so a smaller step would look as if the key did
    // nothing.
    EXPECT_GE(PlaceOf(note, mark).y, before + view->GetViewTransform().PixelsToScoreLength(1));
}

TEST_F(DraggingTest, ObjectsOfTheSystemGoWhereTheyAreDragged) {
    MakeRoomAboveFirstLine();
    auto& mark = PutOnSystem(2, std::make_shared<RehearsalMark>());
    constexpr int sign = 1;
    auto& segno = PutOnSystem(2, std::make_shared<SystemSymbolItem>(
                                     &music.GetHouseStyle().Symbols().At(sign), 0, 0, kSpace));
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineSystemRepeat1st);
    ASSERT_TRUE(style);
    auto& ending = PutOnSystem(
        1, std::make_shared<RepeatTimeLine>(0, 1024, style, 0, 5 * kSpace, 0, 5 * kSpace));
    const std::string before = Dump();
    SavePicture("system-before");

    // Everything goes as far as the pointer.
    const POINT markWas = PlaceOf(mark, 0);
    DragPart(mark, 0, 0, 3 * kSpace);
    EXPECT_EQ(markWas.y + 3 * kSpace, PlaceOf(mark, 0).y);
    DragPart(mark, 0, 0, -3 * kSpace);
    // Up and back by the same distance has to restore the score exactly, without a remainder in
    // the offsets.
    EXPECT_EQ(before, Dump());

    // Both bars are on the same line of the page, so the difference of their starts is the whole
    // way.
    const int way = music.GetScoreBar(5).GetXForPosition(kFullScore, 0) -
                    music.GetScoreBar(2).GetXForPosition(kFullScore, 0);
    // The 20 units beyond the barline must not turn into a later beat: the sign still belongs to
    // position 0 of bar 5.
    DragPart(segno, 0, way + 20, 0);
    EXPECT_EQ(5, segno.GetBar()->GetIndex());
    EXPECT_EQ(0, segno.Position());
    DragPart(mark, 0, way, 0);
    EXPECT_EQ(5, mark.GetBar()->GetIndex());
    EXPECT_EQ(0, mark.Position());
    SavePicture("system-moved");
    DragPart(mark, 0, -way, 0);
    DragPart(segno, 0, -way - 20, 0);
    EXPECT_EQ(before, Dump());

    // An ending reaches from barline to barline.
    DragPart(ending, Line::EndHandle,
             music.GetScoreBar(2).GetXForPosition(kFullScore, 900) -
                 music.GetScoreBar(2).GetXForPosition(kFullScore, 0),
             0);
    // The pointer stops at 900 in the second bar, short of its end, and the line is drawn out to
    // the barline: two bars of 1024.
    EXPECT_EQ(2048, ending.GetDuration());
    Undo();
    EXPECT_EQ(1024, ending.GetDuration());

    SelectWhole(ending);
    const int height = ending.GetYPositions()->GetDy(PartSelection(), 0);
    // With Ctrl the arrow key moves by a whole space.
    Key(VK_UP | KeyCode::kExtended | KeyCode::kCtrl);
    EXPECT_EQ(height + kSpace, ending.GetYPositions()->GetDy(PartSelection(), 0));
    SavePicture("system-after");
    Undo();
    EXPECT_EQ(before, Dump());
}

// Into the next system: they stay under the pointer.
TEST_F(DraggingTest, ObjectsOfTheSystemGoToOtherSystems) {
    {
        const ScopedEdit edit(music, String());
        // Bar 6 thereby stands on the second line of the page, below bar 2.
        music.GetScoreBar(4).SetBreakType(BarBreak::EndOfSystem, edit);
    }
    auto& mark = PutOnSystem(2, std::make_shared<RehearsalMark>());
    const std::string before = Dump();
    const ScoreGeometry& geometry = view->GetGeometry();
    // Heights grow upwards, so this is negative, as DragPart expects for a way down.
    const int down = geometry.GetStaveCentreY(0, 6) - geometry.GetStaveCentreY(0, 2);
    const int across = music.GetScoreBar(6).GetXForPosition(kFullScore, 0) -
                       music.GetScoreBar(2).GetXForPosition(kFullScore, 0);
    DragPart(mark, 0, across, down);
    EXPECT_EQ(6, mark.GetBar()->GetIndex());
    // The height is counted from the mark's own system, so after the move to the same place in
    // another one hardly any offset may remain.
    EXPECT_NEAR(0, mark.GetYPositions()->GetDy(PartSelection(), 0), 4);
    DragPart(mark, 0, -across, -down);
    EXPECT_EQ(2, mark.GetBar()->GetIndex());
    Undo();
    Undo();
    EXPECT_EQ(before, Dump());
}

TEST_F(DraggingTest, CopiesOfObjectsOfTheSystemStandWhereTheyAreClicked) {
    MakeRoomAboveFirstLine();
    const HouseStyle& house = music.GetHouseStyle();
    const auto lineStyle = house.LineStyles().Find(StyleIds::LineSystemTempoRit);
    const StyledString presto(u"Presto", house.TextStyles().Find(StyleIds::TextSystemTempo));
    constexpr int segno = 1;
    // Says for each kind whether its copy takes the height of the click or stays at the height of
    // the original.
    const struct {
        std::shared_ptr<Item> item;
        bool keepsHeight;
    } cases[] = {
        {std::make_shared<SystemTextItem>(0, presto), false},
        {std::make_shared<SystemLine>(0, 1024, lineStyle, 0, 5 * kSpace, 0, 5 * kSpace), false},
        {std::make_shared<SystemSymbolItem>(&house.Symbols().At(segno), 0, 0, 5 * kSpace), true},
    };
    constexpr int halfSpaces = 26;
    constexpr int tolerance = 8; // pixels
    for (const auto& [item, keepsHeight] : cases) {
        SCOPED_TRACE(item->TypeId());
        PutOnSystem(2, item);
        SelectWhole(*item);
        // In pixels, taken before the click, as the copy is selected afterwards.
        const int usual = PointOn(*item).y;
        const POINT clicked = PointAt(4, 512, halfSpaces);
        Click(clicked, kLeftButton, KeyCode(KeyCode::kAlt));
        // The new copy is what the Alt click leaves selected.
        const Item& copy = *music.GetSelectionList().GetFirst(PartSelection())->GetItem();
        EXPECT_EQ(copy.GetBar()->GetIndex(), 4);
        EXPECT_NEAR(PointOn(copy).y, keepsHeight ? usual : clicked.y, tolerance);
        // Takes the copy away again, so that the next kind is clicked into a free bar.
        Undo();
    }
}

TEST_F(DraggingStavesTest, EndsOfBracketsAndBarlinesTakeStavesIn) {
    {
        const ScopedEdit edit(music, String());
        auto& instruments = music.GetInstruments();
        // The bracket begins with staves 0 and 1; the barlines begin separately, one for each of
        // the four staves.
        auto& bracket = instruments.GetBrackets().Append(
            std::make_shared<Bracket>(BracketType::Bracket, music.GetStaveAt(0)), edit);
        bracket.InsertStaveAtIndex(music.GetStaveAt(1), 1, edit);
        for (int stave = 0; stave < 4; ++stave)
            instruments.GetBarlines().Append(std::make_shared<Barline>(music.GetStaveAt(stave)),
                                             edit);
    }
    InstrumentList& instruments = music.GetInstruments();
    const std::string before = Dump();
    // The way between two stave centres, negative when it leads down. The geometry is fetched at
    // each call, since a drag may have changed it.
    const auto spaceTo = [&](int from, int to) {
        const ScoreGeometry& geometry = view->GetGeometry();
        return geometry.GetStaveCentreY(to, 1) - geometry.GetStaveCentreY(from, 1);
    };
    constexpr int top = 0;
    constexpr int bottom = 2;
    Bracket& bracket = instruments.GetBrackets()[0];
    // The lower end goes from stave 1 to stave 3, so the bracket takes in all four.
    DragPart(bracket, bottom, 0, spaceTo(1, 3));
    EXPECT_EQ(4, bracket.GetNumStaves());
    SavePicture("bracket");
    DragPart(bracket, top, 0, spaceTo(0, 2));
    EXPECT_EQ(2, bracket.GetNumStaves());
    EXPECT_EQ(&music.GetStaveAt(2), bracket.GetStaves().front());
    // Takes back only the drag of the top, so the bracket spans four staves again before its lower
    // end returns.
    Undo();
    DragPart(bracket, bottom, 0, spaceTo(3, 1));
    EXPECT_EQ(before, Dump());

    // One sign for each gap between neighbouring staves, from the top: "++ " means that staves 0,
    // 1 and 2 are joined and stave 3 stands alone.
    const auto joins = [&] {
        std::string text;
        for (int stave = 0; stave < 3; ++stave)
            text += instruments.AreBarlinesJoined(stave) ? '+' : ' ';
        return text;
    };
    Barline& upper = instruments.GetBarlines()[0];
    DragPart(upper, bottom, 0, spaceTo(0, 2));
    EXPECT_EQ("++ ", joins());
    SavePicture("barlines");
    DragPart(upper, bottom, 0, spaceTo(2, 1));
    EXPECT_EQ("+  ", joins());
    // Fetched from the list again instead of through upper, as the drags before have joined and
    // parted barlines.
    DragPart(*instruments.GetBarlines().begin()->get(), bottom, 0, spaceTo(1, 0));
    EXPECT_EQ("   ", joins());
    DragPart(instruments.GetBarlines()[3], top, 0, spaceTo(3, 1));
    // The top of the lowest barline goes up to stave 1, which joins 1, 2 and 3 and leaves stave 0
    // out.
    EXPECT_EQ(" ++", joins());
    // One step for each of the four drags of barlines.
    for (int i = 0; i < 4; ++i)
        Undo();
    EXPECT_EQ(before, Dump());
}

TEST_F(DraggingStavesTest, ATextChangesItsStaveAtTheLinesOfAnother) {
    TextStyle& style = *music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffExpression);
    Text& text = Put(1, 2, std::make_shared<Text>(0, StyledString(u"p", &style), uint8_t{1}));
    const ScoreGeometry& geometry = view->GetGeometry();
    const int way = geometry.GetStaveCentreY(1, 2) - geometry.GetStaveCentreY(2, 2);
    // The outer lines lie two spaces from the centre, so three spaces from it is just outside, and
    // the text still belongs to the stave it came from.
    DragPart(text, 0, 0, -(way - 3 * kSpace)); // a space above the lines of the stave below
    EXPECT_EQ(&text.GetBar()->GetStave(), &music.GetStaveAt(1));
    DragPart(text, 0, 0, -2 * kSpace);
    EXPECT_EQ(&text.GetBar()->GetStave(), &music.GetStaveAt(2));
    // Back above the lines, it keeps its new stave: leaving a stave's lines isn't enough, it has
    // to reach those of another.
    DragPart(text, 0, 0, 3 * kSpace);
    EXPECT_EQ(&text.GetBar()->GetStave(), &music.GetStaveAt(2));
}

TEST_F(DraggingStavesTest, AKeyOfAllStavesMovesOnAllOfThem) {
    {
        const ScopedEdit edit(music, String());
        // Added to one stave only; the checks below expect it on all four and on the system stave.
        ItemPlacer(music, edit).Add(music.GetStaveAt(1), 3, std::make_shared<KeySignature>(2));
    }
    Paint();
    constexpr int bar = 2; // at its end, before the barline
    const auto find = [&](int stave, int inBar) {
        return music.GetStave(stave).GetBarAt(inBar)->FindItem(TypeCode::KeySignature, kBarStart,
                                                               kBarEnd);
    };
    ASSERT_TRUE(find(1, bar));
    // The key stands at the barline before bar 3, and this way leads to 900 in bar 4, near its
    // end.
    DragPart(*find(1, bar), 0,
             music.GetScoreBar(4).GetXForPosition(kFullScore, 900) -
                 music.GetScoreBar(3).GetXForPosition(kFullScore, 0),
             0);
    // Starts from the number of the system stave, so that it is checked along with the staves.
    for (int stave = Music::kSystemStaveNumber; stave < 4; ++stave) {
        EXPECT_FALSE(find(stave, bar)) << stave;
        EXPECT_TRUE(find(stave, 4)) << stave;
    }
}

TEST_F(DraggingTest, APictureKeepsAMillimetre) {
    constexpr int width = 40;
    TVArray<GuiColor> pixels(width * 20);
    pixels.Fill(0xC04040);
    GraphicData& data =
        KeepGraphic(music.GetExtras().graphics,
                    GraphicData(pixels, width, GraphicData::kNoDensity, GraphicData::kNoDensity));
    Graphic& picture = Put(0, 2, std::make_shared<Graphic>(&data, 0, 0, 80));
    SelectWhole(picture);
    SavePicture("picture");
    const PartSelection score;
    DragPart(picture, Graphic::ResizeHandle, 80, -40);
    // The picture is 160 by 80 units at full size: 240 / 160 and 120 / 80 both give 1.5.
    EXPECT_NEAR(1.5, picture.GetXScale(score), 0.05);
    EXPECT_EQ(picture.GetXScale(score), picture.GetYScale(score));
    // Ctrl frees the sides from each other: 320 / 160 = 2 across, while the height keeps its 1.5.
    DragPart(picture, Graphic::ResizeHandle, 80, 0, KeyCode(KeyCode::kCtrl));
    EXPECT_NEAR(2, picture.GetXScale(score), 0.05);
    EXPECT_NEAR(1.5, picture.GetYScale(score), 0.05);
    for (const KeyCode keys : {KeyCode(), KeyCode(KeyCode::kCtrl)}) {
        // The drag is far longer than the picture, so without a lower limit its size would turn to
        // nothing or go negative. Both sides are checked, with and without Ctrl.
        DragPart(picture, Graphic::ResizeHandle, -2000, 2000, keys);
        EXPECT_GE(picture.GetXScale(score) * 160, 18.28);
        EXPECT_GE(picture.GetYScale(score) * 80, 18.28);
    }
    DragPart(picture, Graphic::ResizeHandle, 80, -40); // it can still be taken
    EXPECT_GT(picture.GetXScale(score), 0.5);
}

TEST_F(DraggingTest, AGraceNoteGoesToAnotherBeat) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    // Stands at the same position as an ordinary crotchet; being a grace note, it is drawn apart
    // from it.
    auto made = std::make_shared<NoteRest>(int16_t{256}, uint8_t{1}, kQuarterNote / 2);
    made->BuildNotes().Insert(Note(35, NaturalPitch(35)));
    made->StoreGraceNote(true);
    NoteRest& grace = Put(0, 1, made);
    ASSERT_EQ(256, grace.Position());
    const auto xOf = [&](int position) {
        return music.GetScoreBar(1).GetXForPosition(kFullScore, position);
    };
    // The way is the distance between the two beats, so the grace note keeps its place beside the
    // beat and only the beat changes.
    DragPart(grace, 0, xOf(768) - xOf(256), 0);
    EXPECT_EQ(768, grace.Position());
    SavePicture("grace");
    Undo();
    EXPECT_EQ(256, grace.Position());
}

TEST_F(DraggingTest, VelocitiesAreDrawnAcrossTheirBars) {
    Click(PointAt(1, 512, 0));
    Type("N5CDEFN");
    Key(VK_ESCAPE);
    Key(VK_ESCAPE);
    const auto chordAt = [&](int position) -> NoteRest& {
        ::Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
        return *bar.FindNoteRestAt(static_cast<int16_t>(position), kAllVoices);
    };
    {
        const ScopedEdit edit(music, String());
        music.GetSelectionList().SetRangeMode(true, edit);
        music.GetSelectionList().SelectRange(SelectionRange(music, 1), edit);
        // Gives every note the same known velocity, so that a changed one stands out from 20.
        LivePlaybackEditor(music, edit).SetVelocities(20);
        music.GetSelectionList().Clear(edit);
        music.GetPlaybackData().options.SetLiveMode(true, edit);
    }
    owner.viewOptions.noteVelocities = true;
    view->Refresh();
    Paint();
    // The bar of a velocity begins at the bottom of its region and rises one unit for each step,
    // so a value can be added to the bottom directly.
    const auto pointOn = [&](int position, int value) {
        for (const VisiblePage& page : view->GetVisiblePages())
            for (const DrawnRegion& region : page.regions)
                if (region.item == &chordAt(position) &&
                    region.shape == DrawnRegion::Shape::Velocity)
                    return view->GetViewTransform().ScoreToPixel(
                        {page.x + (region.left + region.right) / 2, region.bottom + value});
        ADD_FAILURE() << "no velocity at " << position;
        return POINT{};
    };
    const int steps = CountSteps();
    // Draws a slope from 40 at the first crotchet to 120 at the third; the second lies halfway and
    // gets 80. The fourth lies beyond the end and keeps its 20.
    Drag(pointOn(0, 40), pointOn(512, 120));
    const auto velocityAt = [&](int position) {
        return chordAt(position).Notes()[0].LiveVelocity();
    };
    // A pixel covers 8 steps of velocity, so a value can't be hit more closely; on the slope twice
    // that is allowed.
    constexpr int pixel = 8; // units
    EXPECT_NEAR(velocityAt(0), 40, pixel);
    EXPECT_NEAR(velocityAt(256), 80, 2 * pixel);
    EXPECT_NEAR(velocityAt(512), 120, pixel);
    EXPECT_EQ(velocityAt(768), 20);
    // The whole stroke is one step, however many notes it passes.
    EXPECT_EQ(CountSteps(), steps + 1);
    Undo();
    EXPECT_EQ(velocityAt(0), 20);
    Paint();
    Click(pointOn(256, 60), kLeftButton, KeyCode(KeyCode::kCtrl));
    EXPECT_TRUE(music.GetSelectionList().FindEntry(PartSelection(), chordAt(256)));
    Paint();
    const POINT from = pointOn(256, 60);
    constexpr int way = 40; // pixels up, of all bars
    // With Ctrl the drag shifts the drawn bars instead of changing values: the one at 768 moves
    // too, though it isn't touched, and the velocity stays at 20.
    Drag(from, {from.x, from.y - way}, KeyCode(KeyCode::kCtrl));
    Paint();
    EXPECT_NEAR(pointOn(768, 60).y, from.y - way, 1);
    EXPECT_EQ(velocityAt(256), 20);
    // The new height of the bars can be undone like other edits.
    Undo();
    Paint();
    EXPECT_NEAR(pointOn(768, 60).y, from.y, 1);
}

} // namespace
