/*
 * Checks how lines, slurs, trills, glissandi and hairpins keep, limit, flip, draw and undo their
 * values. Each fixture test starts with a music whose house style is filled, so styles can be
 * found by id, and with one transaction that collects the edits made through the fixture's
 * contexts. A typical test builds a line on the stack, changes it through such a context, reads it
 * back and then rolls everything back in one go. Storage tests send the item through a store and
 * load round trip instead, and compare the results.
 */
#include "score/bit_mask192.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/lines/box_line.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/staves/stave_state.h"
#include "score/undo/transaction.h"
#include "stored_item.h"
#include "support/drawing.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

namespace {

// Values read or written with the first selection are those of the score; the second stands for a
// single part, whose values may differ from the score's.
const PartSelection kScore;
const PartSelection kPart(3);

class LinesTest : public testing::Test {
protected:
    LinesTest() { FillDefaultHouseStyle(music.GetHouseStyle()); }

    LineStyle* FindStyle(const StyleId& id) { return music.GetHouseStyle().LineStyles().Find(id); }

    // Setters given this context record into the shared transaction, which is what lets UndoAll
    // reach them later.
    BarEditContext In(const PartSelection& part) {
        return BarEditContext(EditContext(part, &edits), 2);
    }
    BarEditContext context() { return In(kScore); }
    // The undo runs with a context that carries no transaction, so rolling back is not itself
    // recorded in edits.
    void UndoAll() { edits.Undo(EditContext()); }

    Music music;
    Transaction edits{u"Edit"};
};

// Points are appended without a context, so they are not part of the transaction: after UndoAll a
// slur is back at the points given here, not empty.
Slur MakeSlur(std::initializer_list<SlurMidPoint> points,
              Slur::Magnetic magnetic = Slur::Magnetic::No) {
    Slur slur(0, 1, 512, nullptr, 0, 0, 0, 0, magnetic);
    for (const SlurMidPoint& point : points)
        slur.AppendMidPoint(point);
    return slur;
}

// Flattens the points into plain pairs of position and height, as the score has them, so that
// whole shapes can be compared at once.
std::vector<std::pair<int, int>> PointsOf(const Slur& slur) {
    std::vector<std::pair<int, int>> points;
    for (int i = 0; i < slur.CountMidPoints(); ++i)
        points.emplace_back(slur.GetMidPoint(i).GetPosition(kScore),
                            slur.GetMidPoint(i).GetDy(kScore));
    return points;
}

TEST_F(LinesTest, ResettingTheirPlaceLeavesSomethingOfThem) {
    StaveState state(kScore, nullptr);
    state.SetEngravingRules(&music.GetEngravingRules());
    // Gives the heights of the left and right end after a reset. The arpeggio is built with 40 and
    // 200 and comes out as -80 and 80, still 160 apart but centred on zero; the highlight comes
    // out flat.
    const auto reset = [&](Line&& line) {
        line.ResetPosition(BitMask192::All(), state, context(), true, true);
        return std::pair<int, int>(line.GetDy(kScore), line.GetRhDy(kScore));
    };
    using Ends = std::pair<int, int>;
    EXPECT_EQ(reset(ArpeggioLine(0, 1, FindStyle(StyleIds::LineStaffArpeggio), 0, 40, 200)),
              Ends(-80, 80));
    EXPECT_EQ(reset(BoxLine(0, 1, 512, FindStyle(StyleIds::LineStaffBox))), Ends(-64, 64));
    EXPECT_EQ(reset(HighLight(0, 1, 512, FindStyle(StyleIds::LineStaffPlain))), Ends(0, 0));
    // This line starts with its right end 90 off the left one. Only the levelling is checked, not
    // the height at which both ends settle.
    const Ends level = reset(Line(0, 1, 512, FindStyle(StyleIds::LineStaffPlain), 0, 0, 0, 90));
    EXPECT_EQ(level.first, level.second);
}

TEST_F(LinesTest, NoStrokeLeadsBackThroughWordsThatAreLongerThanTheirLine) {
    const LineStyle& style = *FindStyle(StyleIds::LineSystemTempoRallMolto);
    const OctavaLine line(0, 1);
    // Draws the style over the given length and looks for a line shape among the regions. The
    // Drawing object is never named again, but must live through Draw, as it ties the painter to
    // the list of regions.
    const auto hasStroke = [&](int length) {
        MusicPainter painter{kScore, PrintPainting};
        DrawnRegionList regions;
        const Drawing drawing(painter, music, regions);
        PagePoint to{length, 0};
        style.Draw({0, 0}, to, painter, {.line = &line, .subPart = 1});
        return std::ranges::any_of(regions, [](const DrawnRegion& region) {
            return region.shape == DrawnRegion::Shape::Line;
        });
    };
    EXPECT_TRUE(hasStroke(800));
    // At 100 the words already take up more than the line, so a stroke to the end would have to
    // run backwards; none may be drawn.
    EXPECT_FALSE(hasStroke(100));
}

TEST_F(LinesTest, GlissandiKnowHowTheyArePlayed) {
    GlissandoLine line(0, 1, 256);
    line.SetUserProperty(ItemCreateSpec::FromInteger(66, static_cast<int>(GlissType::WhiteNotes)),
                         context());
    line.SetUserProperty(ItemCreateSpec::FromInteger(67, 2), context());
    // The 99 does not stick: the property still reads 2 below, and the type set through 66 is
    // untouched.
    line.SetUserProperty(ItemCreateSpec::FromInteger(65, 99), context());
    EXPECT_EQ(line.GetGlissType(), GlissType::WhiteNotes);
    EXPECT_EQ(line.GetUserProperty(65, kScore).AsInt(), 2);
    // Has to come before the undo, while the values still differ from the defaults; a lost field
    // would otherwise go unnoticed.
    ExpectStoredWhole(line, music);
    UndoAll();
    EXPECT_EQ(line.GetGlissType(), GlissType::Default);
    EXPECT_EQ(line.GetCurve(), GlissandoLine::Curve::Linear);
}

TEST_F(LinesTest, EveryKindIsStoredWhole) {
    LineStyle* style = FindStyle(StyleIds::LineStaffPlain);
    ASSERT_TRUE(style);
    // The values are unlike each other and mostly not zero, so that a dropped or swapped field
    // shows. Some are then set for the part alone, so part values are stored beside those of the
    // score.
    Line line(256, 2, 1024, style, 3, -40, 5, 60);
    line.SetRhDy(-77, In(kPart));
    line.SetDx(9, In(kPart));
    line.SetFirstSegmentOffset({-12, 34}, In(kPart));
    line.SetSecondSegmentOffset({56, -78}, context());
    line.Hide(In(kPart));
    ExpectStoredWhole(line, music);

    Slur slur(0, 4, 700, FindStyle(StyleIds::LineStaffSlurUp), 0, 0, 0, 0, Slur::Magnetic::Flipped,
              1, 2);
    slur.AppendMidPoint({100, 300});
    // The score's slur stays flipped while the part's is not, so both answers have to survive.
    slur.SetMagneticSlurFlipped(false, In(kPart));
    ExpectStoredWhole(slur, music);

    TrillLine trill(0, 1, 256);
    trill.SetDeltaQuarterTones(4, context());
    trill.SetNoteAbove(true, context());
    ExpectStoredWhole(trill, music);

    DiminuendoLine hairpin(128, 1, 512, FindStyle(StyleIds::LineStaffHairpinDiminuendo));
    hairpin.SetFinalVolume(-20, context());
    ExpectStoredWhole(hairpin, music);
}

TEST_F(LinesTest, OlderFilesKeepWhatTheyKnow) {
    // One constructor value carries two facts, magnetic and flipped, and both are asked for
    // separately after loading.
    Slur slur = MakeSlur({{127, 256}}, Slur::Magnetic::Flipped);
    slur.SetSlideFlipped(true);
    ScoreOutForm older;
    older.saveKind = 3;
    const auto read = LoadItem(StoreItem(slur, older), music);
    const auto& same = static_cast<const Slur&>(*read);
    EXPECT_TRUE(same.IsMagnetic());
    EXPECT_TRUE(same.IsMagneticSlurFlipped(kScore));
    EXPECT_TRUE(same.IsSlideFlipped());
    EXPECT_EQ(PointsOf(same), PointsOf(slur));
}

TEST_F(LinesTest, TextFormKeepsNamesAndOffsets) {
    Line line(256, 2, 1024, FindStyle(StyleIds::LineStaffPlain), 3, -40);
    line.SetFirstSegmentOffset({-12, 34}, context());
    ScoreOutForm text;
    text.text = true;
    const auto read = LoadItem(StoreItem(line, text), music);
    // Both lines are stored again in the default form and compared there, which covers whatever is
    // stored rather than a few chosen getters.
    EXPECT_EQ(StoreItem(*read), StoreItem(line));
}

TEST_F(LinesTest, RightEndOfAVerticalLineStaysAboveItsLeftEnd) {
    LineStyle vertical;
    vertical.Vertical = true;
    // With a vertical style the right end answers with the left end's 7, whatever was given for
    // itself; without a style the given 90 counts.
    EXPECT_EQ(Line(0, 1, 256, &vertical, 7, 0, 90).GetRhDx(kScore), 7);
    EXPECT_EQ(Line(0, 1, 256, nullptr, 7, 0, 90).GetRhDx(kScore), 90);
    // The temporary line above is gone by the end of its statement and must have given up its hold
    // on the style.
    EXPECT_FALSE(vertical.IsInUse());
}

TEST_F(LinesTest, StylesOfLinesThatOnlyUndoKeepsAreUnused) {
    LineStyle style;
    Line line(0, 1, 256, &style);
    line.SetUsesStyles(false);
    EXPECT_FALSE(style.IsInUse());
    line.SetUsesStyles(true);
    // Exactly one use: switching back on must not count the same line twice.
    EXPECT_EQ(style.UseCount(), 1);
}

TEST_F(LinesTest, SettersRecordChangesAlone) {
    Line line(0, 1, 256);
    // Both calls set what the line already has, so nothing may be recorded.
    line.SetDuration(256, context());
    line.SetRhDx(0, context());
    EXPECT_EQ(edits.GetCount(), 0);
    // Offsets stop at 256 either way, so 300 and -300 are kept as 256 and -256.
    line.SetFirstSegmentOffset({300, -300}, context());
    EXPECT_EQ(line.GetFirstSegmentOffset(kScore), (LineOffset{256, -256}));
    line.SetRhDx(50, In(kPart));
    line.SetDuration(512, context());
    UndoAll();
    EXPECT_EQ(line.GetFirstSegmentOffset(kScore), LineOffset());
    EXPECT_EQ(line.GetRhDx(kPart), 0);
    EXPECT_EQ(line.GetDuration(), 256);
    // Equal storage shows that the undo leaves no trace of the part's own value, which a getter
    // could hide by answering with an equal number.
    EXPECT_EQ(StoreItem(line), StoreItem(Line(0, 1, 256)));
}

// Walks through the bars of a stave pass over those that nothing reaches out of.
TEST_F(LinesTest, LinesThatBecomeLongerAreSeenInLaterBars) {
    ScoreSketch sketch;
    sketch.AddBars(2);
    Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    const auto line = std::make_shared<Line>(0, 1, 256);
    bar.AddItem(line);
    EXPECT_FALSE(bar.ChangesDrawState());
    // The context comes from the bar, since it is the bar that must notice that its line now
    // reaches beyond it.
    line->SetDuration(2 * kWholeNote, bar.Context(EditContext()));
    EXPECT_TRUE(bar.ChangesDrawState());
}

// They must not turn round.
TEST_F(LinesTest, ValuesThatAreTooLargeStopAtTheirLimit) {
    Slur slur = MakeSlur({{127, 256}});
    // Cut down to 16 bits, 40000 would turn into -25536 and 70000 into 4464; cut down to 8 bits,
    // 300 would turn into 44. Each has to stop at the nearest limit instead.
    const struct {
        int id;
        int typed;
        int kept;
    } cases[] = {{UserProperty::SlurHeight, 40000, 32767},
                 {UserProperty::SlurPosition, 300, 255},
                 {UserProperty::Dx, -40000, -32768},
                 {UserProperty::LineEndDy, 70000, 32767}};
    for (const auto& each : cases) {
        slur.SetUserProperty(ItemCreateSpec::FromInteger(each.id, each.typed), context());
        EXPECT_EQ(slur.GetUserProperty(each.id, kScore).AsInt(), each.kept) << each.id;
    }
    Note note;
    for (const int offset : {200, -200}) {
        note.SetAccidentalOffset(offset);
        // The limits are not symmetric: 200 is kept as 124, but -200 as -128.
        EXPECT_EQ(note.GetAccidentalOffset(), offset > 0 ? 124 : -128);
    }
}

TEST_F(LinesTest, TheBrokenEndsOfASlurWithArcsCanBeMoved) {
    const Music music;
    Slur slur = MakeSlur({{60, 256}, {127, 0}, {190, -256}});
    // Gives the heights at which one piece of the broken slur starts and ends. The slur is
    // captured by reference, so the same call before and after the offsets shows what they moved.
    const auto ends = [&](uint8_t from, uint8_t to) {
        const LinePiece piece{
            .startX = 100, .startY = 80, .endX = 900, .endY = 80, .from = from, .to = to};
        const PointList curve = slur.GetCurve(piece, kScore, music.GetEngravingRules());
        return std::pair(curve.front().y, curve.back().y);
    };
    const auto first = ends(0, 100);
    const auto last = ends(100, LinePiece::kWhole);
    // The first offset moves the end of the first piece by 40, the second the start of the last
    // piece by -30. The outer ends stay where they were.
    slur.SetFirstSegmentOffset({0, 40}, context());
    slur.SetSecondSegmentOffset({0, -30}, context());
    constexpr int nearly = 4; // the arcs lean with the slur
    EXPECT_NEAR(ends(0, 100).first, first.first, nearly);
    EXPECT_NEAR(ends(0, 100).second, first.second + 40, nearly);
    EXPECT_NEAR(ends(100, LinePiece::kWhole).first, last.first - 30, nearly);
    EXPECT_NEAR(ends(100, LinePiece::kWhole).second, last.second, nearly);
}

TEST_F(LinesTest, FlippedSlursSpeakOfWhatIsSeen) {
    Slur slur = MakeSlur({{127, 256}}, Slur::Magnetic::Yes);
    // The flip is set without a context, so it is still in force when the edits are undone.
    slur.SetLayoutFlip(kScore, true);
    slur.SetDy(20, context());
    slur.SetUserProperty(ItemCreateSpec::FromInteger(54, 100), context());
    EXPECT_EQ(slur.GetDy(kScore), 20);
    EXPECT_EQ(slur.GetUserProperty(54, kScore).AsInt(), 100);
    // A second change to the same value: the undo has to pass through 20 to get back to 0.
    slur.SetDy(30, context());
    UndoAll();
    EXPECT_EQ(slur.GetDy(kScore), 0);
    EXPECT_EQ(PointsOf(slur).front().second, 256);
}

TEST_F(LinesTest, ShapePointsComeAndGoInPairs) {
    using Points = std::vector<std::pair<int, int>>;
    Slur atEnd = MakeSlur({{127, 256}});
    atEnd.AddShapePoint(Line::EndHandle, context());
    // The old arc stays, a joint at height 0 follows, and a new arc of opposite height lies
    // halfway between 127 and 255, at 191. At the start it is the mirror image, with 127 halved to
    // 63.
    EXPECT_EQ(PointsOf(atEnd), (Points{{127, 256}, {127, 0}, {191, -256}}));
    Slur atStart = MakeSlur({{127, 256}});
    atStart.AddShapePoint(Line::StartHandle, context());
    EXPECT_EQ(PointsOf(atStart), (Points{{63, -256}, {127, 0}, {127, 256}}));

    Slur five = MakeSlur({{1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}});
    // One removal takes two neighbouring points, so five become three and the count stays odd.
    EXPECT_TRUE(five.RemoveSelectedShapePoints(BitMask192(18), context()));
    EXPECT_EQ(PointsOf(five), (Points{{1, 1}, {4, 4}, {5, 5}}));
    UndoAll();
    EXPECT_EQ(five.CountMidPoints(), 5);
    // The addition to this slur went into the same transaction, so the one undo above reverted it
    // too.
    EXPECT_EQ(PointsOf(atEnd), (Points{{127, 256}}));
}

TEST_F(LinesTest, HairpinVolumesCarryOver) {
    CrescendoLine hairpin(0, 1, 512);
    // The answer is false for 80, which is kept as given, and true for -20 further down, which a
    // crescendo keeps as 20.
    EXPECT_FALSE(hairpin.SetFinalVolume(80, context()));
    hairpin.SetIsDelta(true, context());
    // Switching to a delta takes the 80 along rather than starting from 0.
    EXPECT_EQ(hairpin.GetDeltaVolume(), 80);
    UndoAll();
    EXPECT_FALSE(hairpin.IsDelta());
    EXPECT_EQ(hairpin.GetDeltaVolume(), 0);
    EXPECT_EQ(hairpin.GetFinalVolume(), 0);
    EXPECT_TRUE(hairpin.SetFinalVolume(-20, context()));
    EXPECT_EQ(hairpin.GetFinalVolume(), 20);
}

} // namespace
