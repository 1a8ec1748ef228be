/*
 * Checks stems, beams, rests and note heads as numbers, mostly without drawing: a test writes bars
 * as text, engraves them and compares the chords that result. A chord's heights count from the
 * stave that it stands on; its shift, or ToHome, leads to the stave that its voice belongs to, and
 * kStaveBelow is the way from one stave to the next. Engraving takes in what other voices and
 * staves hold at that moment, so the order of writing and engraving matters. Tests that compare
 * before and after engrave the same items again with EngraveWritten.
 */
#include "score/engraving/beam_line.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/stave_signs.h"
#include "score/engraving_fixture.h"
#include "score/housestyle/note_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "support/score_sketch.h"

namespace {

TEST_F(EngravingTest, StemsPointToTheMiddleAndTouchTheirHeads) {
    const std::vector<EngravedChord> chords = Engrave("c4/4 a4/4 b4/4 a5/8| c6/8|");
    // Steps from the middle line, b4: c4 is six below it and c6 eight above. The note on the line
    // itself has its stem down.
    const int positions[] = {-6, -1, 0, 6, 8};
    const bool stemsUp[] = {true, true, false, false, false};
    ASSERT_EQ(chords.size(), 5u);
    for (size_t i = 0; i < chords.size(); ++i) {
        const ChordLayout& layout = chords[i].layout;
        EXPECT_EQ(layout.heads[0].position, positions[i]);
        EXPECT_EQ(layout.IsStemUp(), stemsUp[i]) << i;
        const int stemX = layout.StemX(styles.StemWidth());
        // StemX is the middle of the stem. Half a width outwards is the edge that has to be flush
        // with the head, at headWidth on the right for stems up and at 0 on the left for stems
        // down.
        const int outerEdge = stemX + (stemsUp[i] ? 1 : -1) * styles.StemWidth() / 2;
        EXPECT_EQ(outerEdge, stemsUp[i] ? layout.headWidth : 0) << i;
        EXPECT_LT(std::abs(chords[i].stemStart - layout.heads[0].y), 16) << i;
        // Three and a half spaces, or as far as the middle line.
        const int length = std::abs(chords[i].stemEnd - layout.heads[0].y);
        // A step is 16 units and a space 32, so three and a half spaces are 112. The c6 is eight
        // steps from the middle line and needs 8 * 16 = 128 to reach it, which is the upper bound.
        EXPECT_GE(length, 88) << i;
        EXPECT_LE(length, 8 * 16) << i;
    }
}

TEST_F(EngravingTest, StemsOfABeamPointOneWayAndMeetIt) {
    // Alone, b4 and d5 would have their stems down. Under one beam they follow the low notes, of
    // which e4 is the farthest from the middle.
    const std::vector<EngravedChord> chords = Engrave("e4/8 g4/8 b4/8 d5/8 r/2");
    ASSERT_EQ(chords.size(), 5u);
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_TRUE(chords[i].isBeamed);
        EXPECT_TRUE(chords[i].layout.IsStemUp());
        EXPECT_GE(chords[i].stemEnd - chords[i].layout.heads[0].y, 80);
    }
    EXPECT_GT(chords[3].stemEnd, chords[0].stemEnd); // the beam rises
}

TEST_F(EngravingTest, BeamsGoBetweenTheStavesOfTheirNotes) {
    // In these strings > puts a note on the stave below and < on the one above, while = begins a
    // beam and - goes on with it. The first two notes stand below with stems up, the others at
    // home with stems down, and the beam is between them.
    const std::vector<EngravedChord> chords = Engrave("a4/8> c5/8> e4/8 g4/8 r/2");
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(chords[i].shift, i < 2 ? -kStaveBelow : 0);
        EXPECT_EQ(chords[i].layout.IsStemUp(), i < 2);
        // Each stem end counts from its chord's own stave, so the shift is added before they are
        // compared. Equal sums mean a level beam that all four stems meet.
        EXPECT_EQ(chords[i].stemEnd + chords[i].shift, chords[0].stemEnd + chords[0].shift);
    }
    // Not on the stave of another player.
    Instrument other(sketch.music);
    // When the stave below belongs to another instrument, the mark > has no effect and the note
    // stays at home.
    sketch.music.GetStaveAt(1).SetInstrument(&other);
    EXPECT_EQ(Engrave("a4/8> c5/8> e4/8 g4/8 r/2")[0].shift, 0);
}

TEST_F(EngravingTest, BeamsBetweenStavesKeepOffTheLinesOfAnOssia) {
    Stave& ossia = sketch.music.GetStaveAt(1);
    ossia.SetSmall(true, EditContext());
    ossia.GetBarAt(0)->AddItem(
        std::make_shared<StaveTypeChange>(sketch.music.GetHouseStyle().GetDefaultStaveType()));
    constexpr int halfStave = 64;
    for (const EngravedChord& chord : EngraveStave(2, "c5/8= e4/8-< c5/8- e4/8-< r/2")) {
        if (chord.Item().IsRest()) continue;
        // ToHome counts from the middle of stave 2. Taking off kStaveBelow makes it count from the
        // middle of the ossia above, where the notes marked < stand.
        EXPECT_GT(std::abs(chord.ToHome(chord.stemEnd, styles) - kStaveBelow), halfStave);
    }
}

TEST_F(EngravingTest, BeamsAreLevelWhenNotesStandOnBothStavesBeside) {
    // Both rows belong to the middle stave. In the first the notes go below and above in turn; in
    // the second two of them stay at home.
    for (const char* const notes : {"c5/8> g4/8< a4/8> e5/8< r/2", "c5/8> g4/8< b4/8 b4/8 r/2"}) {
        const std::vector<EngravedChord> chords = EngraveStave(1, notes);
        EXPECT_EQ(chords[0].shift, -kStaveBelow);
        EXPECT_EQ(chords[1].shift, kStaveBelow);
        const int beam = chords[0].stemEnd + chords[0].shift;
        for (size_t i = 0; i < 4; ++i) {
            const int head = chords[i].layout.heads[0].y + chords[i].shift;
            EXPECT_EQ(chords[i].stemEnd + chords[i].shift, beam);
            // The beam alone decides the direction: heads below it have their stems up and heads
            // above it down, whichever stave they are on.
            EXPECT_EQ(chords[i].layout.IsStemUp(), head < beam) << notes << i;
        }
    }
}

TEST_F(EngravingTest, RestsEndBeamsWhereTheRulesWantThat) {
    // A rest separates c5 from d5, so their beam has to go across it. With the rule off, c5 has no
    // partner left.
    const char* const notes = "c5/8= r/8- d5/8- r/8 c5/2";
    EXPECT_TRUE(Engrave(notes)[0].isBeamed);
    sketch.music.GetEngravingRules().SetAllowBeamsAfterRests(false, EditContext());
    EXPECT_FALSE(Engrave(notes)[0].isBeamed);
}

TEST_F(EngravingTest, RestsMoveClearOfTheBeamOverThem) {
    const std::vector<EngravedChord> chords =
        Engrave("c4/16= r/16- c4/16- e4/16- a5/8= r/8- g5/8-");
    // Semiquavers have a second beam, one BeamDistance nearer to the heads, and the rest has to
    // stay below that one too. The other group has quavers with stems down, so its rest must stay
    // above the single beam.
    EXPECT_LT(chords[1].highest, chords[0].stemEnd - styles.BeamDistance());
    EXPECT_GT(chords[5].lowest, chords[4].stemEnd);
}

// Small letters are notes that the score doesn't show; B is under a beam, F alone with its flag.
TEST_F(EngravingTest, BeamsJoinWhatIsShown) {
    // Four semiquavers make a beat, and beams end with it. In the second row the first note joins
    // the third across the hidden one, which has no hidden neighbour and keeps its flag. In the
    // last row the hidden notes 3 and 4 are neighbours, but 4 is in the next beat and so stands
    // alone.
    const struct {
        const char* looks;
        std::vector<size_t> hidden;
    } cases[] = {{"bbBBBBBB", {0, 1}},
                 {"BfBBBBBB", {1}},
                 {"bbbFBBBB", {0, 1, 2}},
                 {"FbbbfBBB", {1, 2, 3, 4}}};
    for (const auto& row : cases) {
        // Writing the bar anew for each row also brings back the notes that the row before had
        // hidden.
        const Bar& bar =
            sketch.Write(0, 1, 1, "c5/16 d5/16 e5/16 f5/16 c5/16 d5/16 e5/16 f5/16 c5/2");
        for (const size_t i : row.hidden)
            bar.Items()
                .At(static_cast<int>(i))
                ->SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
        const std::vector<EngravedChord> chords = EngraveWritten(0);
        std::string looks;
        for (size_t i = 0; i < 8; ++i) {
            const bool isHidden = std::ranges::count(row.hidden, i) > 0;
            looks += chords[i].isBeamed ? (isHidden ? 'b' : 'B') : (isHidden ? 'f' : 'F');
        }
        EXPECT_EQ(looks, row.looks);
    }
}

// The score shows a rest there, under high notes above their beam and over low ones below it.
TEST_F(EngravingTest, RestsBehindACueMakeWayForTheBeamOverThem) {
    constexpr int middle = 600;
    constexpr int half = 64;
    // Hides the note at 128, which is the third semiquaver or the second quaver, draws the bar and
    // reads the highest and lowest ink at that place, counted from the middle line.
    const auto findEdges = [&](const char* notes) {
        const Bar& bar = sketch.Write(0, 1, 1, notes);
        NoteRest& cue = *bar.FindNoteRestAt(128, 1);
        cue.SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
        cue.SetCueNoteSize(true, bar.Context(EditContext()));
        sketch.Respace();
        const int right = sketch.LayOut(1, 1, 100);
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions, 4);
        StaveSigns signs;
        const DrawnStave stave{&sketch.music.GetStaveAt(0), middle, 0, &signs};
        StaveDrawer(painter, styles)
            .DrawBars({stave.stave, middle, 0, right, 1, 1, {}, {&stave, 1}});
        // The outline holds the ink of the rest only after DrawBars, so it is taken here and not
        // before.
        const StaveOutline outline = signs.TakeOutline();
        const int x = bar.GetSpacing().GetXForPosition(kFullScore, 128, true);
        return std::pair(outline.FindTop(x, x + 16) - middle,
                         outline.FindBottom(x, x + 16) - middle);
    };
    EXPECT_GT(findEdges("a5/16 a5/16 a5/16 a5/16 r/4 r/2").first, half);
    EXPECT_LT(findEdges("c4/16 c4/16 c4/16 c4/16 r/4 r/2").second, -half);
    // The hidden quaver was the only partner of the first one. Without a beam the rest stays
    // within the lines, and the outline is just the stave's 64 and -64.
    EXPECT_EQ(findEdges("a5/8 a5/8 a5/4 r/2"), std::pair(half, -half)) << "no beam over it";
}

// Visitors of the stave that shows them, where their own one is left out: two triplets.
TEST_F(EngravingTest, NoBeamGoesOverNotesThatNobodyShows) {
    const Bar& bar = sketch.Write(0, 1, 1, "c3/8= g5/8- a5/8- c3/8- c4/8- d4/8- r/4");
    NoteEngraver engraver(painter, styles);
    const StaveState state = sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1);
    const auto add = [&](int position, bool isShown) {
        const NoteRest& chord = *bar.FindNoteRestAt(static_cast<int16_t>(position), 1);
        // The engraver is told of a note that isn't shown, so that the notes on both sides of the
        // gap don't pass for neighbours.
        isShown ? engraver.Add(chord, position, state) : engraver.LeaveOut(chord.Voices());
    };
    // Leaves out notes 0 and 3. The chords are then g5, a5, c4 and d4, and a single beam would
    // give them all one direction; a5 down and c4 up show that there are two.
    for (int i = 0; i < 6; ++i)
        add(i * 128, i % 3 != 0);
    engraver.Place();
    const std::span<const EngravedChord> chords = engraver.Chords();
    ASSERT_EQ(chords.size(), 4U);
    EXPECT_FALSE(chords[1].layout.IsStemUp());
    EXPECT_TRUE(chords[2].layout.IsStemUp());
    EXPECT_TRUE(chords[3].isBeamed);
}

// Quavers under semiquavers, and a crotchet under quavers.
TEST_F(EngravingTest, NeitherBeamsNorStemsReachTheBeamOfTheOuterVoice) {
    const struct {
        const char* outer;
        const char* inner;
        int beams;
    } cases[] = {{"d5/16= e5/16- d5/16- e5/16- r/4 r/2", "b4/8= c5/8- r/4 r/2", 2},
                 {"g4/16= g4/16- g4/16- g4/16- r/4 r/2", "e4/8= f4/8- r/4 r/2", 2},
                 {"c5/8= c5/8- r/4 r/2", "c5/4 r/4 r/2", 1},
                 {"c5/16= c5/16- c5/16- c5/16- r/4 r/2", "f5/4 r/4 r/2", 2}};
    for (const auto& row : cases) {
        const std::vector<EngravedChord> chords = Engrave(row.outer, "e4/1", row.inner);
        // Items name their voices by bits, so the outer voice is 1 and the third voice, the inner
        // one, is 4.
        const auto findEnd = [&](int voice) {
            return std::ranges::find_if(chords,
                                        [&](const EngravedChord& chord) {
                                            return chord.Item().Position() == 0 &&
                                                   chord.Item().Voices() == voice;
                                        })
                ->stemEnd;
        };
        // A stem ends in the middle of the outermost beam. The innermost one is beams - 1
        // distances lower, and half a thickness more leads to its lower edge. With a single beam
        // only that half is taken off.
        const int innerEdge =
            findEnd(1) - (row.beams - 1) * styles.BeamDistance() - styles.BeamThickness() / 2;
        EXPECT_LT(findEnd(4) + styles.BeamThickness() / 2, innerEdge) << row.inner;
    }
}

TEST_F(EngravingTest, HiddenNotesMoveNoBeams) {
    // Engraves the bar as it stands, so the three calls measure the same chord with different
    // company.
    const auto findBeam = [&] { return EngraveWritten(0)[0].stemEnd; };
    sketch.Write(0, 1, 1, "d5/16= e5/16- d5/16- e5/16- r/4 r/2");
    sketch.Write(0, 1, 2, "e4/1");
    const int alone = findBeam();
    const Bar& bar = sketch.Write(0, 1, 3, "b4/8= c5/8- r/4 r/2");
    EXPECT_GT(findBeam(), alone);
    // Apart from rests these two quavers are all that the third voice has. Once hidden they must
    // not count, and the beam returns exactly to its first height.
    for (const int16_t position : {0, 128})
        bar.FindNoteRestAt(position, 4)->Hide(bar.Context(EditContext()));
    EXPECT_EQ(findBeam(), alone);
}

TEST_F(EngravingTest, StemsThatTheUserMadeLongerStaySoUnderABeam) {
    Engrave("c5/8= c5/8- r/4 r/2", "e4/1", "c5/4 r/4 r/2");
    const Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    // Found again by its address, so the bar must not be written anew between the two
    // measurements.
    const NoteRest& inner = *bar.FindNoteRestAt(0, 4);
    const auto findEnd = [&] {
        const std::vector<EngravedChord> chords = EngraveWritten(0);
        return std::ranges::find_if(
                   chords, [&](const EngravedChord& chord) { return &chord.Item() == &inner; })
            ->stemEnd;
    };
    const int before = findEnd();
    // The inner stem stops short of the outer voice's beam by itself. A length that the user chose
    // is kept instead, so the end has to rise.
    bar.FindNoteRestAt(0, 4)->SetDy(64, bar.Context(EditContext()));
    EXPECT_GT(findEnd(), before);
}

TEST_F(EngravingTest, BeamsOfTwoVoicesLieOnEachOtherOnTablature) {
    sketch.music.GetStaveAt(0).SetInitialStaveType(
        sketch.music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar.rhythms")));
    // On this stave type both beams may have the same height, whereas on the default stave the
    // inner one has to stay below the outer.
    const std::vector<EngravedChord> chords =
        Engrave("e5/8= f5/8- r/4 r/2", "", "b4/8= c5/8- r/4 r/2");
    ASSERT_TRUE(chords[0].isBeamed && chords[1].isBeamed);
    EXPECT_EQ(chords[0].stemEnd, chords[1].stemEnd);
}

TEST_F(EngravingTest, RestsFollowABeamThatMakesWay) {
    // The rest is the second semiquaver, at position 64. It is under the beam only if beams may go
    // across rests, so the test sets that rule itself.
    sketch.music.GetEngravingRules().SetAllowBeamsAfterRests(true,
                                                             BarEditContext(EditContext(), 0));
    const auto findRest = [&] {
        const std::vector<EngravedChord> chords = EngraveWritten(0);
        return std::ranges::find_if(
                   chords, [](const EngravedChord& chord) { return chord.Item().Position() == 64; })
            ->highest;
    };
    sketch.Write(0, 1, 1, "g4/16= r/16- g4/16- g4/16- r/4 r/2");
    sketch.Write(0, 1, 2, "e3/1");
    const int before = findRest();
    // The third voice pushes the beam of the first one up, and the rest between its notes has to
    // rise too.
    sketch.Write(0, 1, 3, "e4/8= f4/8- r/4 r/2");
    EXPECT_GT(findRest(), before);
}

// The lower one of the upper stave's beams has made way for the other.
TEST_F(EngravingTest, BeamsBetweenStavesKeepClearOfTwoVoicesThere) {
    sketch.Write(0, 1, 1, "e6/1");
    const Bar& above = sketch.Write(0, 1, 2, "e4/16= e4/16- e4/16- e4/16- r/4 r/2");
    sketch.Write(0, 1, 4, "g4/8= g4/8- r/4 r/2");
    sketch.Write(1, 1, 1, "c4/8= c5/8-< r/4 r/2");
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    const auto lowest = std::ranges::find_if(chords, [&](const EngravedChord& chord) {
        return &chord.Item() == above.FindNoteRestAt(0, 2);
    });
    const auto findBetween = [&] {
        // A copy, because the vector that it comes from is gone after this line.
        const EngravedChord between = EngraveWritten(1)[0];
        // Counts from the middle of the upper stave, like the stem end that it is compared with.
        return between.ToHome(between.stemEnd, styles) - kStaveBelow;
    };
    const int y = findBetween();
    EXPECT_GT(lowest->stemEnd - y, 36 + styles.BeamThickness() / 2);

    const Bar& home = *sketch.music.GetStaveAt(1).GetBarAt(1);
    // An offset of only 4 makes the beam's place the user's choice. It then rises by more than 20,
    // so the distance to the voices above is given up and not merely changed by 4.
    for (const int16_t position : {0, 128})
        home.FindNoteRestAt(position, 1)->SetDy(4, home.Context(EditContext()));
    EXPECT_GT(findBetween(), y + 20) << "the user chose its place";
}

// Over one barline, not over a bar of rest or into another ending.
TEST_F(EngravingTest, BeamsEndWhereTheirVoiceStops) {
    // Each bar has just two quavers, one at either end with crotchets between them. The only group
    // possible is the last note of one bar with the first of the next, so finding a group means a
    // beam over the barline.
    const auto joins = [&](int from, int to) {
        std::vector<EngravedChord> chords;
        for (const int index : {from, to}) {
            const Bar& bar = sketch.Write(0, index, 1, "c5/8- c5/4 c5/4 c5/4 c5/8=");
            for (const Item* const item : bar.Items())
                chords.push_back(EngraveChord(
                    *As<NoteRest>(item),
                    sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), index), styles,
                    {}));
        }
        return !FindBeamGroups(chords).empty();
    };
    EXPECT_TRUE(joins(1, 2));
    EXPECT_FALSE(joins(1, 3));
    // The first ending goes into bar 2 and the second into bar 3. Bar 1 still leads into the first
    // ending, so that beam stays, but the music doesn't go on from bar 2 to bar 3.
    for (const uint8_t pass : {1, 2}) {
        const auto ending = std::make_shared<RepeatTimeLine>(kBarStart, kWholeNote);
        sketch.music.GetSystemStave().GetBarAt(1 + pass)->AddItem(ending);
        ending->SetPlayTimes(pass, BarEditContext(EditContext(), 1 + pass));
    }
    EXPECT_TRUE(joins(1, 2));
    EXPECT_FALSE(joins(2, 3));
}

TEST_F(EngravingTest, OnlyTwoNotesOfATremoloLookAsLongAsTheWhole) {
    // Gives a digit for each chord, 1 if its head is a minim's and 0 otherwise. The argument
    // hidden is the index of an item to hide, and -1 hides none.
    const auto looksLonger = [&](const char* notes, int hidden = -1) {
        const Bar& bar = sketch.Write(0, 1, 1, notes);
        if (hidden >= 0) bar.Items().At(hidden)->Hide(bar.Context(EditContext()));
        std::string heads;
        for (const EngravedChord& chord : EngraveWritten(0))
            heads += chord.layout.headSlot == NoteStyle::Minim ? '1' : '0';
        return heads;
    };
    // The mark % joins a note to the next in a tremolo. The last one here has nothing after it,
    // but its note still counts as the second of the pair before.
    EXPECT_EQ(looksLonger("c5/4% e5/4 c5/4% e5/4%"), "1111");
    // A rest or a hidden note can't be the partner, so the first note of such a pair keeps its
    // crotchet head as well.
    EXPECT_EQ(looksLonger("c5/4% r/4 c5/4 e5/4%"), "0000");
    EXPECT_EQ(looksLonger("c5/4% e5/4 c5/4 e5/4", 1), "0000");
}

TEST_F(EngravingTest, StemsMakeWayForNotesOfTheOtherStave) {
    // The visitor is on the upper stave for the first crotchet only. Alone, e5 and c5 would have
    // their stems down, but both turn up, and the minim in the second half of the bar points down
    // again.
    sketch.Write(1, 1, 1, "e4/4< c4/4 c4/2");
    const std::vector<EngravedChord> chords = Engrave("e5/4 c5/4 e5/2");
    EXPECT_TRUE(chords[0].layout.IsStemUp());
    EXPECT_TRUE(chords[1].layout.IsStemUp());
    EXPECT_FALSE(chords[2].layout.IsStemUp());
    EXPECT_FALSE(EngraveStave(1, "e4/4< c4/4 c4/2")[0].layout.IsStemUp());
}

TEST_F(EngravingTest, StemsPointAwayFromNotesOfTheNeighbourStave) {
    // In the first two rows height decides: the host b4 has its stem up over lower guests and down
    // under higher ones. In the third the last guest, g5, is higher than the host but hangs on a
    // beam towards the lower stave, so its stem goes down and the host's up.
    const struct {
        const char* guests;
        bool isHostUp;
        bool isGuestUp;
    } cases[] = {
        {"f4/4< f4/4<", true, false},
        {"f5/4< g5/4<", false, true},            // the hands cross
        {"c4/8 g4/8< c5/8< g5/8<", true, false}, // a beam between the staves
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.guests);
        // Puts the host in place before the guests are engraved, so the result isn't needed. The
        // host is engraved again below, now with the guests beside it.
        EngraveStave(0, "b4/2");
        EXPECT_EQ(EngraveStave(1, row.guests).back().layout.IsStemUp(), row.isGuestUp);
        EXPECT_EQ(EngraveStave(0, "b4/2")[0].layout.IsStemUp(), row.isHostUp);
    }
}

TEST_F(EngravingTest, VisitorsBesideRestsHaveTheStemsOfALowerVoice) {
    // Nothing is written on the upper stave yet, so e4 has the stem of a single voice, up. Beside
    // a written rest and notes it becomes the lower of two voices, and its stem turns down.
    EXPECT_TRUE(EngraveStave(1, "e4/4< c4/2.")[0].layout.IsStemUp()) << "under a bar rest";
    sketch.Write(0, 1, 1, "r/4 c5/2.");
    EXPECT_FALSE(EngraveWritten(1)[0].layout.IsStemUp());
}

TEST_F(EngravingTest, AVoiceThatComesBackToItsStaveTurnsNoStemsOnTheWay) {
    // The second voice is on the stave below until its g4 comes back. Up to there the first voice
    // has the upper stave to itself, yet its e5 must already have the same direction as its f5.
    std::vector<EngravedChord> chords = Engrave("e5/4 f5/4 r/2", "c4/8=> e4/8-> g4/8- e4/8-> r/2");
    std::erase_if(chords, [](const EngravedChord& chord) {
        return chord.Item().IsRest() || chord.Item().Voices() != 1;
    });
    ASSERT_EQ(chords.size(), 2U);
    for (const EngravedChord& chord : chords)
        EXPECT_TRUE(chord.layout.IsStemUp()) << chord.Item().Position();
}

TEST_F(EngravingTest, StrokesBetweenSemibrevesLieBetweenTheirHeads) {
    const std::vector<EngravedChord> chords = Engrave("c4/2% e4/2");
    for (const EngravedChord& chord : chords) {
        EXPECT_FALSE(chord.hasStem);
        // Minims of a tremolo look like semibreves and have no stem, but stemEnd still gives the
        // place of the strokes. It must be within 32 units, one space, of the chord's lowest
        // point.
        EXPECT_LT(std::abs(chord.stemEnd - chord.lowest), 32);
    }
}

TEST_F(EngravingTest, OneSlashGoesThroughBeamedGraceNotes) {
    const std::vector<EngravedChord> chords = Engrave("g:a4/16/ g:b4/16/ c5/4 g:d5/8/ c5/4 c5/2");
    // Both beamed grace notes are marked with a slash and only the first shows it. The single d5
    // has its own.
    const bool hasSlash[] = {true, false, false, true, false, false};
    ASSERT_EQ(chords.size(), std::size(hasSlash));
    for (size_t i = 0; i < chords.size(); ++i)
        EXPECT_EQ(chords[i].hasSlash, hasSlash[i]) << i;
}

TEST(BeamLine, FollowsItsOuterNotesGently) {
    Music music;
    FillDefaultHouseStyle(music.GetHouseStyle());
    const EngravingStyles styles(music, PartSelection());
    // Sets stems 100 apart, each asking to end 104 above its head, and returns how far the beam
    // rises from first to last. For {-4, -2} they ask for 40 and 72, and the beam rises by 16,
    // half of the difference. It needs two positions or more, since the last x is a divisor.
    const auto rise = [&](std::vector<int> positions) {
        std::vector<BeamStem> stems;
        for (int position : positions)
            stems.push_back({static_cast<int>(stems.size()) * 100, position, position * 16 + 104});
        const BeamLineEnds line = PlaceBeam(stems, {}, styles);
        for (const BeamStem& stem : stems) { // no stem gets much shorter than it asked for
            const int width = stems.back().x;
            const int at = line.start + (line.end - line.start) * stem.x / width;
            EXPECT_GE(at, stem.end - 12);
        }
        return line.end - line.start;
    };
    EXPECT_EQ(rise({-4, -4}), 0);
    EXPECT_EQ(rise({-4, -3}), 8);
    EXPECT_EQ(rise({-4, -2}), 16);
    EXPECT_EQ(rise({-2, -3, -4, -5}), -32);
    EXPECT_EQ(rise({-4, 0, -3, 1}), 0); // zigzag
    EXPECT_EQ(rise({-6, 1, 2}), 0);     // the inner note stands in the way
    EXPECT_EQ(rise({-6, -4, -2, 1}), 32);
    EXPECT_EQ(rise({-6, -4, -2, 0}), 32);
    EXPECT_EQ(rise({-6, -4, -2, -1}), 0); // the third note is a little too near
    EXPECT_EQ(rise({-9, -10}), -8);       // where the middle line holds both ends
    EXPECT_EQ(rise({-7, -11}), -8);
    EXPECT_EQ(rise({3, 1, -1, -4}), -32); // the same chord where stems are shorter

    const EditContext edit;
    MusicOptions& rules = music.GetEngravingRules();
    // These settings stay in force for the lines after them. A second now rises by 12, which the
    // threshold of 13 then makes level, while the 16 of {-4, -2} is above it and stays.
    rules.SetBeamSlant2nd(12, edit);
    EXPECT_EQ(rise({-4, -3}), 12);
    rules.SetAngledBeamThreshold(13, edit);
    EXPECT_EQ(rise({-4, -3}), 0);
    EXPECT_EQ(rise({-4, -2}), 16);
    rules.SetNewBeamPositionRule(false, edit); // half a space a step, a space in two at most
    // From -4 to 4 is eight steps, or 128 units. The stems are 100 apart, so one in two allows no
    // more than 50, and the expected 48 keeps within that.
    rules.SetBeamMaxGradientFloat(2, edit);
    EXPECT_EQ(rise({-4, -2}), 32);
    EXPECT_EQ(rise({-4, 4}), 48);
}

TEST_F(EngravingTest, NoOtherStemEndsInABeamBetweenStaves) {
    sketch.Write(0, 1, 1, "e4/8= c4/8-> r/4 r/2");
    sketch.Write(1, 1, 1, "f4/4^ r/4 r/2"); // its stem points up
    const EngravedChord other = EngraveWritten(1)[0];
    const EngravedChord beamed = EngraveWritten(0)[0];
    ASSERT_TRUE(beamed.isBeamBetweenStaves);
    ASSERT_TRUE(other.layout.IsStemUp());
    // The f4 counts from the lower stave, so kStaveBelow is taken off to compare it with the e4,
    // which stands at home on the upper one.
    EXPECT_LT(other.stemEnd - kStaveBelow, beamed.stemEnd - 20);
}

TEST_F(EngravingTest, StemsOfVisitorsReachNoBeamOfTheirHosts) {
    sketch.Write(0, 1, 1, "c4/4> r/4 r/2");
    EngraveStave(1, "c4/8= c4/8- r/4 r/2", "a3/1");
    const EngravedChord visitor = EngraveWritten(0)[0];
    const EngravedChord host = EngraveWritten(1)[0];
    ASSERT_TRUE(visitor.layout.IsStemUp());
    ASSERT_TRUE(host.layout.IsStemUp());
    // The visitor stands on the host's stave, so both ends compare without a shift. It must stop
    // below the lower edge of the beam, half a thickness under the host's stem end.
    EXPECT_LT(visitor.stemEnd, host.stemEnd - styles.BeamThickness() / 2);
}

} // namespace
