/*
 * Checks where a slur's two ends and its bulge land for a given row of notes, and the curve
 * arithmetic behind them. The fixture turns a list of heights into SlurAnchor records, hands them
 * to PlaceSlur and returns the LinePiece that this fills in. Several tests then alter the stored
 * anchors and call PlaceSlur again, so Place has to run first. Where the outline matters, the
 * piece is turned back into a curve with MakeSlurCurve and its height is read at the notes. The
 * side taken is read from the slur itself, which keeps it after PlaceSlur.
 */
#include "score/lines/slur_placement.h"

#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

TEST(SlurShape, LongSlursAreFlatterThanShortOnes) {
    // On short slurs the height 256 gives half the width, 32 of 64 and 16 of 32. At 2000 the same
    // height gives 149 instead of 1000.
    EXPECT_EQ(HeightForWidth(64, 256), 32);
    EXPECT_EQ(HeightForWidth(32, 256), 16);
    EXPECT_EQ(HeightForWidth(2000, 256), 149);
    EXPECT_EQ(HeightFromOffset(0, 100), 0);
    // HeightFromOffset is the way back: at width 32 the height 256 reaches 16, so an offset of 10
    // needs 10 * 256 / 16 = 160. At width 0 there is no reach to divide by, and it has to answer
    // 0.
    EXPECT_EQ(HeightFromOffset(32, 10), 160);
    for (int width : {70, 300, 3000})
        EXPECT_NEAR(HeightForWidth(width, HeightFromOffset(width, 60)), 60, 1);
}

TEST(SlurShape, PiecesJoinWithoutAKink) {
    const SlurShapePoint points[] = {{60, 256}, {127, 0}, {190, -256}};
    const PointList curve = MakeSlurCurve({0, 0}, {1000, 0}, points, 6144);
    // Two cubic pieces that share a point have 2 * 3 + 1 = 7 points, so index 3 is the joint, with
    // its control points at 2 and 4.
    ASSERT_EQ(curve.size(), 7u);
    const PagePoint before = curve[2];
    const PagePoint joint = curve[3];
    const PagePoint after = curve[4];
    // Slopes multiplied crosswise: equal products mean that the three points lie on one line, and
    // no distance has to be divided by. The tolerance leaves room for rounded coordinates.
    EXPECT_NEAR((joint.y - before.y) * (after.x - joint.x),
                (after.y - joint.y) * (joint.x - before.x), 200);
    // The outer shape points pull opposite ways, 256 and -256, so the curve is an S, above its
    // ends on the left and below them on the right.
    EXPECT_GT(SlurCurveHeightAt(curve, 250), 60);
    EXPECT_LT(SlurCurveHeightAt(curve, 750), -60);
    const PointList cut = CutSlurCurve(curve, 0, 127);
    EXPECT_NEAR(cut.back().x, 498, 2);
}

// Quarter notes 300 apart on the given heights; those below the middle have their stems up.
class SlurPlacement : public testing::Test {
protected:
    // The anchors stay in the fixture after the call, so that a test can change them and place the
    // slur anew. They all point at the same chord and differ in geometry alone. An empty list
    // leaves no anchors and a range that ends one quarter before it starts. Since tieTop is copied
    // here, it must be set before the call.
    LinePiece Place(std::initializer_list<int> heights, const Slur& slur) {
        anchors.clear();
        int index = 0;
        for (int y : heights) {
            SlurAnchor note;
            note.noteRest = &chord;
            note.position = index * kQuarterNote;
            note.headCentre = index++ * 300;
            note.left = note.headCentre - 19;
            note.right = note.headCentre + 19;
            note.highestHead = note.lowestHead = y;
            note.hasStem = true;
            note.stemUp = y < 0;
            // A stem is 112 long and half a head 16 high. A head at -64 thus reaches from -80 to
            // its stem end at 48, one at 64 from its stem end at -48 to 80.
            note.stemEnd = note.stemUp ? y + 112 : y - 112;
            note.top = note.stemUp ? y + 112 : y + 16;
            note.bottom = note.stemUp ? y - 16 : y - 112;
            note.tieMiddle = note.headCentre + 150;
            note.tieTop = tieTop;
            anchors.push_back(note);
        }
        LinePiece piece;
        PlaceSlur(slur, anchors, {0, (index - 1) * kQuarterNote, kScore}, rules, piece);
        return piece;
    }
    static NoteRest MakeChord() {
        NoteRest chord;
        chord.BuildNotes().Insert(Note::FromPitch(120));
        return chord;
    }

    NoteRest chord = MakeChord();
    std::vector<SlurAnchor> anchors;
    int tieTop = INT_MIN; // of ties between all notes
    MusicOptions rules;
    Slur slur{0, 1, 512, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes};
};

TEST_F(SlurPlacement, GoesToTheSideOfTheHeads) {
    // Low notes have their stems up, so the side of the heads is below them, and that is what
    // IsFlipped reports as true.
    EXPECT_LT(Place({-64, -32, -48}, slur).startY, -64);
    EXPECT_TRUE(slur.IsFlipped(kScore));
    EXPECT_GT(Place({64, 32, 48}, slur).startY, 64);
    EXPECT_FALSE(slur.IsFlipped(kScore));
    EXPECT_GT(Place({-64, 32, -48}, slur).startY, -64); // stems differ

    const Slur flipped(0, 1, 512, nullptr, 0, 0, 0, 0, Slur::Magnetic::Flipped);
    // Told to flip, the slur leaves the heads for the stems, and the first of these ends at -64 +
    // 112 = 48.
    EXPECT_GT(Place({-64, -32, -48}, flipped).startY, 0);
}

// They have no stems, but slurs go where those would let them. Frets have slurs above.
TEST_F(SlurPlacement, SemibrevesHaveItOnTheSideOfTheHeadsToo) {
    // Called for the anchors it leaves behind; the piece it returns is not needed.
    Place({-64, -48}, slur);
    LinePiece piece;
    for (SlurAnchor& note : anchors)
        note.hasStem = false;
    PlaceSlur(slur, anchors, {0, kQuarterNote, kScore}, rules, piece);
    EXPECT_LT(piece.startY, -64);
    for (SlurAnchor& note : anchors)
        note.isOnTablature = true;
    PlaceSlur(slur, anchors, {0, kQuarterNote, kScore}, rules, piece);
    EXPECT_GT(piece.startY, -64);
}

// Their stems always point up, and that of the note after them may point down.
TEST_F(SlurPlacement, GraceNotesHaveItUnderTheirHeads) {
    NoteRest grace = MakeChord();
    grace.StoreGraceNote(true);
    Place({48, 64}, slur);
    anchors[0].noteRest = &grace;
    // At these heights Place has pointed both stems down, so the grace note is turned by hand, and
    // its stem end, top and bottom have to follow. The second note keeps its stem end at 64 - 112
    // = -48, which the check for endY > 0 rules out as the place of the slur's end.
    anchors[0].stemUp = true;
    anchors[0].stemEnd = anchors[0].top = 48 + 80;
    anchors[0].bottom = 48 - 10;
    anchors[1].left = anchors[1].headCentre - 20;
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, kQuarterNote, kScore}, rules, piece);
    EXPECT_LT(piece.startY, 48);
    EXPECT_GT(piece.startY, 0);
    EXPECT_LT(piece.endY, 64);
    EXPECT_GT(piece.endY, 0); // at the head, not at the end of the stem
}

TEST_F(SlurPlacement, CurveClearsTheNotesBetweenItsEnds) {
    const LinePiece piece = Place({32, 96, 200, 96, 32}, slur);
    // PlaceSlur reports the bulge as a distance, while a shape point wants a height that depends
    // on the width, hence the conversion before the curve can be rebuilt.
    const SlurShapePoint shape{127, HeightFromOffset(piece.endX - piece.startX, piece.bulge)};
    const PointList curve = MakeSlurCurve({piece.startX, piece.startY}, {piece.endX, piece.endY},
                                          {&shape, 1}, rules.GetSlurShoulder());
    for (const SlurAnchor& note : anchors)
        EXPECT_GE(SlurCurveHeightAt(curve, note.headCentre), note.top) << note.headCentre;
    const LinePiece free = Place({32, 32}, slur);
    tieTop = 150;
    const LinePiece overTie = Place({32, 32}, slur);
    // Both slurs have level ends, so end plus bulge tells how high the middle gets. The tie's top
    // at 150 lies midway between the two heads at 32.
    EXPECT_GT(overTie.startY + overTie.bulge, free.startY + free.bulge);
    // Place reads this value, so the calls below would otherwise still find a tie in their way.
    tieTop = INT_MIN;

    // A flatter one has to reach out although an ordinary one would not.
    EXPECT_EQ(Place({32, 80, 32}, slur).bulge, 0);
    // With bulge 0 the slur keeps its usual height, which is enough for the middle note's top at
    // 80 + 16 = 96. The copy asks for a height of 40 there, so it needs a bulge of its own to get
    // over the same note.
    Slur flat(slur);
    flat.AppendMidPoint({SlurMidPoint::kMiddle, 40});
    EXPECT_GT(Place({32, 80, 32}, flat).bulge, 0);
}

TEST_F(SlurPlacement, AnEndGoesOutBeforeTheCurveBecomesHalfACircle) {
    // The high note is the last but one, at x = 1800 with its top at 246, where a curve that ends
    // at about 2100 is already coming down. Bulge alone would have to grow far beyond width / 8,
    // about 262 here, so the end has to rise as well.
    const LinePiece piece = Place({32, 32, 32, 32, 32, 32, 230, 32}, slur);
    const int width = piece.endX - piece.startX;
    EXPECT_LE(piece.bulge, width / 8);
    EXPECT_GT(piece.endY, piece.startY + 32);
    const SlurShapePoint shape{127, HeightFromOffset(width, piece.bulge)};
    const PointList curve = MakeSlurCurve({piece.startX, piece.startY}, {piece.endX, piece.endY},
                                          {&shape, 1}, rules.GetSlurShoulder());
    EXPECT_GE(SlurCurveHeightAt(curve, anchors[6].headCentre), anchors[6].top);
}

// Grace notes before its first note are none of its business, unless it names one.
TEST_F(SlurPlacement, BeginsWithTheNoteThatItNames) {
    NoteRest grace = MakeChord();
    grace.StoreGraceNote(true);
    Place({48, 64, 64}, slur);
    anchors[0].noteRest = &grace;
    // Both notes now share one position, as a grace note does with its main note, so the slur's
    // start position alone cannot tell them apart.
    anchors[0].position = anchors[1].position;
    // Number 0 names no note and gives the main note; 1 names the grace note. The heads are 300
    // apart, so a tolerance of 20 is enough to tell which was taken.
    const auto startOf = [&](uint8_t number) {
        const Slur named(0, 1, 512, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes, number);
        LinePiece piece;
        PlaceSlur(named, anchors, {kQuarterNote, 2 * kQuarterNote, kScore}, rules, piece);
        return piece.startX;
    };
    EXPECT_NEAR(startOf(0), anchors[1].headCentre, 20);
    EXPECT_NEAR(startOf(1), anchors[0].headCentre, 20);
}

TEST_F(SlurPlacement, BeginsWithAnOwnNoteWhereOnlyAPartShowsACue) {
    ScoreSketch sketch;
    const Bar& bar = sketch.Write(0, 1, 1, "c5/4 d5/4 e5/2");
    // The sketch supplies just this NoteRest with its visibility and size; heights and places
    // still come from Place. The anchor points into the sketch, which therefore has to outlive the
    // calls below.
    NoteRest& cue = *bar.FindNoteRestAt(0, 1);
    cue.SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
    cue.SetCueNoteSize(true, bar.Context(EditContext()));
    Place({48, 64, 64}, slur);
    anchors[0].noteRest = &cue;
    const auto startIn = [&](const PartSelection& view) {
        LinePiece piece;
        PlaceSlur(slur, anchors, {0, 2 * kQuarterNote, view}, rules, piece);
        return piece.startX;
    };
    EXPECT_NEAR(startIn(kScore), anchors[1].headCentre, 20);
    EXPECT_NEAR(startIn(PartSelection(1)), anchors[0].headCentre, 20);
}

// The slur goes on in the next system.
TEST_F(SlurPlacement, AnOpenEndClearsTheLastNoteToo) {
    Place({16, 32, 160}, slur);
    LinePiece piece;
    piece.to = 128;
    // For a piece that stops at the system's end, endX is given by the caller and has to come back
    // unchanged.
    piece.endX = 700;
    PlaceSlur(slur, anchors, {0, 9 * kQuarterNote, kScore}, rules, piece);
    EXPECT_EQ(piece.endX, 700);
    // A bulge of 0 stands for the standard height, not for a flat line, so it must not go through
    // the conversion.
    const int height = piece.bulge == 0 ? SlurMidPoint::kStandardHeight
                                        : HeightFromOffset(piece.endX - piece.startX, piece.bulge);
    const SlurShapePoint shape{127, height};
    const PointList curve = MakeSlurCurve({piece.startX, piece.startY}, {piece.endX, piece.endY},
                                          {&shape, 1}, rules.GetSlurShoulder());
    EXPECT_GT(SlurCurveHeightAt(curve, anchors[2].headCentre), anchors[2].top);
}

// Where the system ends makes no difference to its side.
TEST_F(SlurPlacement, NotesOnTheNextSystemDecideAboutItsSideToo) {
    Place({-64, -32, 48, 32}, slur);
    ASSERT_FALSE(slur.IsFlipped(kScore));
    const std::span<const SlurAnchor> all = anchors;
    LinePiece piece;
    piece.to = 128;
    // The piece gets the first two notes as its own, and the place carries the other two along for
    // the choice of side. Without them the two low notes decide alone and the slur goes below. The
    // spans look into anchors, which must not grow meanwhile.
    const Line::NotePlace place{0, 3 * kQuarterNote, kScore, all.subspan(2)};
    PlaceSlur(slur, all.first(2), place, rules, piece);
    EXPECT_FALSE(slur.IsFlipped(kScore));
    PlaceSlur(slur, all.first(2), {0, 3 * kQuarterNote, kScore}, rules, piece);
    EXPECT_TRUE(slur.IsFlipped(kScore));
}

// Their beam lies between the staves, so the slur has the outer side.
TEST_F(SlurPlacement, NotesThatVisitTheOtherStaveLeaveItOutside) {
    Place({-64, 300, -48}, slur);
    EXPECT_FALSE(slur.IsFlipped(kScore));
    // Its stem points down and had brought the slur above. As a visitor it no longer counts, and
    // the two low notes are left to decide.
    anchors[1].isElsewhere = true;
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, 2 * kQuarterNote, kScore}, rules, piece);
    EXPECT_TRUE(slur.IsFlipped(kScore));
}

TEST_F(SlurPlacement, FromOneStaveToTheNextItBeginsAtItsFirstNote) {
    constexpr int first = -480; // on the stave below
    Place({first, 32, 48}, slur);
    for (const size_t i : {1, 2}) {
        anchors[i].isElsewhere = true;
        anchors[i].middleThere = 320;
    }
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, 2 * kQuarterNote, kScore}, rules, piece);
    // The first note's stem ends at -480 + 112 = -368, so the limit of -320 leaves 48 for air
    // above it.
    constexpr int stemAndAir = 160;
    EXPECT_LT(piece.startY, first + stemAndAir);
    EXPECT_NEAR(piece.endY, 48, stemAndAir);
}

// What their own stave has meanwhile is not beside them.
TEST_F(SlurPlacement, AllNotesOnTheOtherStaveHaveItAtTheirStems) {
    Place({300, 320, 300}, slur);
    for (SlurAnchor& anchor : anchors)
        anchor.isElsewhere = anchor.meetsOtherHand = true;
    NoteRest other(0, 2, kWholeNote);
    other.BuildNotes().Insert(Note(30, 50));
    // The extra record has the place of the first note but belongs to the slur's own stave. If it
    // counted, the notes would no longer all be elsewhere, and the slur would not go below to the
    // stems.
    anchors.push_back(anchors.front());
    anchors.back().noteRest = &other;
    anchors.back().isElsewhere = false;
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, 2 * kQuarterNote, kScore}, rules, piece);
    EXPECT_TRUE(slur.IsFlipped(kScore));
}

TEST_F(SlurPlacement, BetweenTwoNotesOfTwoStavesItTakesTheShortWay) {
    constexpr int upper = 480;
    // The lower stem goes up to 80 and the upper one down to 368, so the short way runs between
    // the heads, above the first and below the second.
    Place({-32, upper}, slur);
    anchors.back().isElsewhere = anchors.back().meetsOtherHand = true;
    anchors.back().middleThere = upper;
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, kQuarterNote, kScore}, rules, piece);
    EXPECT_GT(piece.startY, -32);
    EXPECT_LT(piece.endY, upper);
    anchors.front().halfBeam = anchors.back().halfBeam = 8;
    PlaceSlur(slur, anchors, {0, kQuarterNote, kScore}, rules, piece);
    EXPECT_EQ(piece.startY, -32) << "a beam stands there: it begins beside the head";
    EXPECT_GT(piece.startX, anchors.front().right);
}

// A steep one from the left hand's low notes to a chord under those of the right hand.
TEST_F(SlurPlacement, FromOneStaveToTheNextItTakesTheSideWhereHeadsLeaveRoom) {
    Place({-100, -60, -12, 380}, slur);
    // At 110 instead of 300 apart the slur becomes steep. Edges and stem are derived from the
    // centre and have to move with it.
    for (size_t i = 0; i < anchors.size(); ++i) {
        const int x = static_cast<int>(i) * 110;
        anchors[i].headCentre = anchors[i].stem = x;
        anchors[i].left = x - 19;
        anchors[i].right = x + 19;
    }
    anchors.back().isElsewhere = anchors.back().meetsOtherHand = true;
    anchors.back().middleThere = 480;
    LinePiece piece;
    PlaceSlur(slur, anchors, {0, 3 * kQuarterNote, kScore}, rules, piece);
    const int width = piece.endX - piece.startX;
    const int height =
        piece.bulge == 0 ? SlurMidPoint::kStandardHeight : HeightFromOffset(width, piece.bulge);
    const SlurShapePoint shape{127, height};
    const PointList curve = MakeSlurCurve({piece.startX, piece.startY}, {piece.endX, piece.endY},
                                          {&shape, 1}, rules.GetSlurShoulder());
    // The test leaves the side open, and the factor makes one comparison serve both. For the head
    // at -60 the curve has to be above -48 on the upper side or below -72 on the lower.
    const int side = slur.IsFlipped(kScore) ? -1 : 1;
    for (const size_t i : {1, 2})
        for (const int x : {anchors[i].left, anchors[i].right})
            EXPECT_GT(side * SlurCurveHeightAt(curve, x), side * anchors[i].highestHead + 12) << i;
}

// Its first drawing finds the side, and has to show it as every later one.
TEST_F(SlurPlacement, WithoutNotesItsEndsStandOnTheSideJustFound) {
    const Slur alone(0, 1, 512, nullptr, 0, 10, 0, 20, Slur::Magnetic::Flipped);
    // The offsets 10 and 20 change sign with the side. A drawing that applied them before it knew
    // the side would differ from the second one.
    for (int drawing = 1; drawing <= 2; ++drawing) {
        const LinePiece piece = Place({}, alone);
        EXPECT_EQ(piece.startY, -10) << drawing;
        EXPECT_EQ(piece.endY, -20) << drawing;
    }
}

} // namespace
