// How chords, stems, accidentals and two voices are placed.
#include "graphics/memory_surface.h"
#include "score/engraving/beam_line.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/tie_placement.h"
#include "score/engraving/voice_offsets.h"
#include "score/housestyle/note_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/line_kinds.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/slur.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/stave_state.h"
#include "support/print_text.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// While it lasts, what is drawn leaves its places in the list.
class Drawing {
public:
    Drawing(MusicPainter& painter, Music& music, DrawnRegionList& regions) : painter_(painter) {
        painter.SetSurface(&surface_);
        painter.AttachMusic(&music);
        painter.SetViewport(1000, 400, 1000, 400);
        painter.SetRegionList(&regions);
    }
    ~Drawing() {
        painter_.SetRegionList(nullptr);
        painter_.SetSurface(nullptr);
    }
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

private:
    MusicPainter& painter_;
    MemorySurface surface_{1000, 400};
};

// Places the notes of one bar, and answers them in their order.
class EngravingTest : public testing::Test {
protected:
    std::vector<EngravedChord> Engrave(const std::string& first, const std::string& second = "",
                                       const std::string& third = "") {
        return EngraveStave(0, first, second, third);
    }
    std::vector<EngravedChord> EngraveStave(int index, const std::string& first,
                                            const std::string& second = "",
                                            const std::string& third = "") {
        sketch.Write(index, 1, 1, first);
        if (!second.empty()) sketch.Write(index, 1, 2, second);
        if (!third.empty()) sketch.Write(index, 1, 3, third);
        sketch.Respace();
        sketch.LayOut(1, 1, 0);
        const Stave& stave = sketch.music.GetStaveAt(index);
        painter.AttachMusic(&sketch.music);
        NoteEngraver engraver(painter, styles);
        NoteEngraver::Neighbour above, below;
        if (index > 0) above = {&sketch.music.GetStaveAt(index - 1), kStaveBelow};
        if (index + 1 < sketch.music.GetNumStaves())
            below = {&sketch.music.GetStaveAt(index + 1), -kStaveBelow};
        engraver.SetNeighbours(above, below);
        StaveState state = stave.GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart);
        state.SetNoteEngraver(&engraver);
        for (const Item* item : stave.GetBarAt(1)->Items())
            item->DrawOnStave(stave.GetBarAt(1)->GetSpacing().GetXForPosition(
                                  kFullScore, item->Position(), true) +
                                  item->GetDx(PartSelection()),
                              painter, state);
        engraver.Finish();
        return {engraver.Chords().begin(), engraver.Chords().end()};
    }

    static constexpr int kStaveBelow = 320;
    ScoreSketch sketch{3};
    EngravingStyles styles{sketch.music, PartSelection()};
    MusicPainter painter{PartSelection(), ScreenPainting};
};

TEST_F(EngravingTest, StemsPointToTheMiddleAndTouchTheirHeads) {
    const std::vector<EngravedChord> chords = Engrave("c4/4 a4/4 b4/4 a5/8| c6/8|");
    const int positions[] = {-6, -1, 0, 6, 8};
    const bool stemsUp[] = {true, true, false, false, false};
    ASSERT_EQ(chords.size(), 5u);
    for (size_t i = 0; i < chords.size(); ++i) {
        const ChordLayout& layout = chords[i].layout;
        EXPECT_EQ(layout.heads[0].position, positions[i]);
        EXPECT_EQ(layout.IsStemUp(), stemsUp[i]) << i;
        const int stemX = layout.StemX(styles.StemWidth());
        const int outerEdge = stemX + (stemsUp[i] ? 1 : -1) * styles.StemWidth() / 2;
        EXPECT_EQ(outerEdge, stemsUp[i] ? layout.headWidth : 0) << i;
        EXPECT_LT(std::abs(chords[i].stemStart - layout.heads[0].y), 16) << i;
        // Three and a half spaces, or as far as the middle line.
        const int length = std::abs(chords[i].stemEnd - layout.heads[0].y);
        EXPECT_GE(length, 88) << i;
        EXPECT_LE(length, 8 * 16) << i;
    }
}

TEST_F(EngravingTest, SecondsStandOnBothSidesOfTheStem) {
    const auto reversed = [&](const char* notes) {
        const std::vector<EngravedChord> chords = Engrave(notes);
        std::string sides;
        for (const Notehead& head : chords[0].layout.heads)
            sides += head.isReversed ? 'r' : '-';
        return sides;
    };
    EXPECT_EQ(reversed("c4+d4+e4/1"), "-r-");
    EXPECT_EQ(reversed("c4+d4+e4+f4/4"), "-r-r");
    EXPECT_EQ(reversed("a5+b5/4"), "r-"); // stem down: the lower one is on its left
}

TEST_F(EngravingTest, VoicesAtOnePlaceKeepClear) {
    const auto offsets = [&](const char* upper, const char* lower) {
        const std::vector<EngravedChord> chords = Engrave(upper, lower);
        return std::pair(chords[0].offset, chords[1].offset);
    };
    const int head = Engrave("c5/4")[0].layout.headWidth;
    const struct {
        const char* upper;
        const char* lower;
        int upperOffset;
        int lowerOffset;
    } cases[] = {
        {"c5/4", "c5/4", 0, 0},        // one head with two stems
        {"e5/4", "c5/4", 0, 0},        // a third apart
        {"d5/4", "c5/4", 0, head - 4}, // a second
        {"c5/4", "c5/2", 0, head + 8}, // heads that differ
        {"c#5/4", "c5/4", 0, head + 8}, {"c5/4.", "c5/4", head + 4, 0},
        {"c5/2.", "c5/4", head + 4, 0}, // dots stand behind both heads
        {"c5+e5/4", "a4+c5/4", 0, 0},   // the unison where they meet is shared
        {"a4/4", "e5/4", 16, 0},        // crossed voices
    };
    for (const auto& row : cases)
        EXPECT_EQ(offsets(row.upper, row.lower), std::pair(row.upperOffset, row.lowerOffset))
            << row.upper << ' ' << row.lower;

    const std::vector<EngravedChord> crossed = Engrave("d5/8.", "e5/4");
    EXPECT_GT(crossed[0].offset + crossed[0].dotsX, crossed[1].offset + head);
}

TEST_F(EngravingTest, DotsShowBesideNotesOfTheNeighbourStave) {
    const struct {
        const char* guests;
        bool hideDot;
    } cases[] = {{"c5/8< e4/8<", true}, {"b5/8< a5/8<", false}, {"c5/8 d5/8", false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.guests);
        EngraveStave(0, "b4/4.");
        const std::vector<EngravedChord> guests = EngraveStave(1, row.guests);
        const EngravedChord own = EngraveStave(0, "b4/4.")[0];
        EXPECT_EQ(own.dotsX > 2 * own.layout.headWidth, row.hideDot);
        EXPECT_LT(own.x + own.dotsX + 8, guests[1].x) << "the next note";
    }
}

TEST_F(EngravingTest, StemsPointAwayFromNotesOfTheNeighbourStave) {
    const struct {
        const char* guests;
        bool isHostUp;
        bool isGuestUp;
    } cases[] = {
        {"f4/4< f4/4<", true, false},
        {"f5/4< g5/4<", false, true},          // the hands cross
        {"c4/8 g4/8< c5/8< g5/8<", true, false}, // a beam between the staves
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.guests);
        EngraveStave(0, "b4/2");
        EXPECT_EQ(EngraveStave(1, row.guests).back().layout.IsStemUp(), row.isGuestUp);
        EXPECT_EQ(EngraveStave(0, "b4/2")[0].layout.IsStemUp(), row.isHostUp);
    }
}

TEST_F(EngravingTest, AThirdVoiceStandsBesideTheOthers) {
    const struct {
        const char* third;
        bool isMoved;
        bool isMovedWithoutSecond;
    } cases[] = {
        {"f5/2", true, true},   // a second
        {"d5/2", false, true},  // as a chord with the first voice, unless only these two are there
        {"g5/2", false, false}, // the same note
        {"d5/4", true, true},   {"d4/2", true, true},
    };
    for (const auto& row : cases) {
        const std::vector<EngravedChord> chords = Engrave("g5/2", "c4/2", row.third);
        ASSERT_EQ(chords.size(), 3U);
        EXPECT_EQ(chords[2].offset > chords[0].layout.headWidth, row.isMoved) << row.third;
        const std::vector<EngravedChord> withoutSecond = Engrave("g5/2", "", row.third);
        ASSERT_EQ(withoutSecond.size(), 2U);
        EXPECT_EQ(withoutSecond[1].offset > 0, row.isMovedWithoutSecond) << row.third;
    }
}

TEST_F(EngravingTest, AccidentalsStandInAsFewColumnsAsFit) {
    const auto columns = [&](const char* notes) {
        const std::vector<EngravedChord> chords = Engrave(notes);
        std::map<int, int> byX;
        for (const Accidental& accidental : chords[0].accidentals)
            ++byX[accidental.x];
        return byX.size();
    };
    EXPECT_EQ(columns("e#4+c#5/1"), 2u); // a sixth
    EXPECT_EQ(columns("e#4+d#5/1"), 1u); // a seventh
    EXPECT_EQ(columns("c#4+e#4+g#4/1"), 3u);
    EXPECT_EQ(columns("c5+e5/1"), 0u);
}

TEST_F(EngravingTest, AccidentalsHoldToTheEndOfTheBar) {
    const std::vector<EngravedChord> chords = Engrave("f#4/4 f#4/4 f4/4 c4+c#4/4");
    const size_t counts[] = {1, 0, 1, 2}; // two notes on one step tell each other apart
    for (size_t i = 0; i < chords.size(); ++i)
        EXPECT_EQ(chords[i].accidentals.size(), counts[i]) << i;
}

TEST_F(EngravingTest, ATieHoldsItsAccidentalOverTheBarlineAndNoLonger) {
    sketch.Write(0, 1, 1, "c5/2. f#5/4~");
    sketch.Write(0, 2, 1, "f#5/4 f#5/4 f5/4 c5/4");
    const Stave& stave = sketch.music.GetStaveAt(0);
    sketch.Respace();
    sketch.LayOut(1, 2, 0);
    painter.AttachMusic(&sketch.music);
    NoteEngraver engraver(painter, styles);
    StaveState state = stave.GetPartStateAtBar(PartSelection(), 2, kBeforeBarStart);
    state.SetNoteEngraver(&engraver);
    for (const Item* item : stave.GetBarAt(2)->Items())
        item->DrawOnStave(item->Position(), painter, state);
    engraver.Finish();
    const size_t counts[] = {0, 1, 1, 0};
    size_t i = 0;
    for (const EngravedChord& chord : engraver.Chords())
        EXPECT_EQ(chord.accidentals.size(), counts[i++]) << i;

    const auto pitchOfF = [&](int16_t position) {
        return stave.GetPartStateAtBar(PartSelection(), 2, position).GetAccidentalInForce(45);
    };
    EXPECT_EQ(pitchOfF(0), 2);
    EXPECT_EQ(pitchOfF(64), 0);
}

TEST_F(EngravingTest, StemsOfABeamPointOneWayAndMeetIt) {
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
    const std::vector<EngravedChord> chords = Engrave("a4/8> c5/8> e4/8 g4/8 r/2");
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(chords[i].shift, i < 2 ? -kStaveBelow : 0);
        EXPECT_EQ(chords[i].layout.IsStemUp(), i < 2);
        EXPECT_EQ(chords[i].stemEnd + chords[i].shift, chords[0].stemEnd + chords[0].shift);
    }
    // Not on the stave of another player.
    Instrument other(sketch.music);
    sketch.music.GetStaveAt(1).SetInstrument(&other);
    EXPECT_EQ(Engrave("a4/8> c5/8> e4/8 g4/8 r/2")[0].shift, 0);
}

TEST_F(EngravingTest, BeamsAreLevelWhenNotesStandOnBothStavesBeside) {
    for (const char* const notes : {"c5/8> g4/8< a4/8> e5/8< r/2", "c5/8> g4/8< b4/8 b4/8 r/2"}) {
        const std::vector<EngravedChord> chords = EngraveStave(1, notes);
        EXPECT_EQ(chords[0].shift, -kStaveBelow);
        EXPECT_EQ(chords[1].shift, kStaveBelow);
        const int beam = chords[0].stemEnd + chords[0].shift;
        for (size_t i = 0; i < 4; ++i) {
            const int head = chords[i].layout.heads[0].y + chords[i].shift;
            EXPECT_EQ(chords[i].stemEnd + chords[i].shift, beam);
            EXPECT_EQ(chords[i].layout.IsStemUp(), head < beam) << notes << i;
        }
    }
}

TEST_F(EngravingTest, GraceNotesStandClearOfTheirNote) {
    const std::vector<EngravedChord> chords = Engrave("e5/4 g:d5/16 g:e5/16 c#5+a#5/4 r/2");
    ASSERT_EQ(chords.size(), 5u);
    EXPECT_LT(chords[1].x, chords[2].x);
    int left = chords[3].x;
    for (const Accidental& accidental : chords[3].accidentals)
        left = std::min(left, chords[3].x + accidental.x);
    EXPECT_LT(chords[2].x + styles.Scale(chords[2].layout.headWidth, GraceSize), left);
    EXPECT_GT(chords[1].x, chords[0].x + chords[0].layout.headWidth); // the bar makes room
}

TEST_F(EngravingTest, RestsKeepClearOfTheOtherVoice) {
    const struct {
        const char* upper;
        const char* lower;
        int y;
    } cases[] = {
        {"r/4 c5/2.", "f4/4 f4/2.", 64}, // its usual place
        {"r/4 c5/2.", "a5/4 f4/2.", 160},
        {"c4/4 c5/2.", "r/4 f4/2.", -192},
    };
    for (const auto& row : cases) {
        const std::vector<EngravedChord> chords = Engrave(row.upper, row.lower);
        const EngravedChord& rest = chords[chords[0].Item().IsRest() ? 0 : 1];
        EXPECT_EQ(rest.stemEnd, row.y) << row.upper << " over " << row.lower;
    }
}

TEST_F(EngravingTest, RestsMoveClearOfTheBeamOverThem) {
    const std::vector<EngravedChord> chords =
        Engrave("c4/16= r/16- c4/16- e4/16- a5/8= r/8- g5/8-");
    EXPECT_LT(chords[1].highest, chords[0].stemEnd - styles.BeamDistance());
    EXPECT_GT(chords[5].lowest, chords[4].stemEnd);
}

TEST_F(EngravingTest, StemsMakeWayForNotesOfTheOtherStave) {
    sketch.Write(1, 1, 1, "e4/4< c4/4 c4/2");
    const std::vector<EngravedChord> chords = Engrave("e5/4 c5/4 e5/2");
    EXPECT_TRUE(chords[0].layout.IsStemUp());
    EXPECT_TRUE(chords[1].layout.IsStemUp());
    EXPECT_FALSE(chords[2].layout.IsStemUp());
    EXPECT_FALSE(EngraveStave(1, "e4/4< c4/4 c4/2")[0].layout.IsStemUp());
}

TEST_F(EngravingTest, StrokesBetweenSemibrevesLieBetweenTheirHeads) {
    const std::vector<EngravedChord> chords = Engrave("c4/2% e4/2");
    for (const EngravedChord& chord : chords) {
        EXPECT_FALSE(chord.hasStem);
        EXPECT_LT(std::abs(chord.stemEnd - chord.lowest), 32);
    }
}

TEST_F(EngravingTest, TiesCurveAwayFromTheStems) {
    const auto sides = [&](const char* upper, const char* lower = "") {
        const std::vector<EngravedChord> chords = Engrave(upper, lower);
        std::string above;
        for (const PlacedTie& tie : PlaceTies(chords[lower[0] ? 1 : 0], styles))
            above += tie.above ? '^' : 'v';
        return above;
    };
    EXPECT_EQ(sides("e4/4~"), "v");
    EXPECT_EQ(sides("e5/4~"), "^");
    EXPECT_EQ(sides("c5+e5+g5/4~"), "v^^");
    EXPECT_EQ(sides("c4+e4+g4/4~"), "vv^");
    EXPECT_EQ(sides("e5/4", "c4+e4+g4/4~"), "vvv");
    // Behind the dots.
    const std::vector<EngravedChord> dotted = Engrave("e4/4.~");
    EXPECT_GT(PlaceTies(dotted[0], styles)[0].start, dotted[0].dotsX);
}

TEST_F(EngravingTest, SignsStandOutsideTies) {
    const auto heightOfAccent = [&](const char* notes) {
        return Engrave(notes)[1].articulations.signs.at(0).y;
    };
    EXPECT_GT(heightOfAccent("g5/4~ g5/4!5"), heightOfAccent("g5/4 g5/4!5"));
    EXPECT_LT(heightOfAccent("e4/4~ e4/4!5"), heightOfAccent("e4/4 e4/4!5"));
}

TEST_F(EngravingTest, TupletsStandAtTheirBeam) {
    Bar& bar = sketch.Write(0, 1, 1,
                            "{3:2 c5/8 d5/8 e5/8 } {3:2 c4/8 r/8 e4/8 } "
                            "{3:2 c5/8= d5/8- e5/8- } c5/8- c5/8-");
    sketch.Respace();
    sketch.LayOut(1, 1, 0);
    painter.AttachMusic(&sketch.music);
    StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 0, 0, 1000, 1, 1});
    std::vector<const Tuplet*> tuplets;
    for (const Item* item : bar.Items())
        if (item->TypeId() == TypeCode::Tuplet) tuplets.push_back(static_cast<const Tuplet*>(item));
    ASSERT_EQ(tuplets.size(), 3u);
    EXPECT_FALSE(tuplets[0]->IsPlacedAbove()); // its stems point down
    EXPECT_FALSE(tuplets[0]->ShowsBracket());
    EXPECT_TRUE(tuplets[1]->IsPlacedAbove()); // a rest breaks the beam
    EXPECT_TRUE(tuplets[1]->ShowsBracket());
    EXPECT_TRUE(tuplets[2]->ShowsBracket()); // the beam goes on: which notes does it mean?
}

TEST_F(EngravingTest, BracketsOfTupletsStandOutsideTheirSlurs) {
    MemorySurface surface(1000, 400);
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(1000, 400, 1000, 400);
    Bar& bar = sketch.Write(0, 1, 1, "{3:2 c5/4 e5/4 c5/4 } c5/2");
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    const auto heightOf = [&](int type) {
        DrawnRegionList regions;
        painter.SetRegionList(&regions);
        StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 200, 0, right, 1, 1});
        painter.SetRegionList(nullptr);
        int height = 0;
        for (const DrawnRegion& region : regions)
            if (region.item->TypeId() == type) height = std::max<int>(height, region.bottom);
        return height;
    };
    const int alone = heightOf(TypeCode::Tuplet);
    bar.AddItem(std::make_shared<Slur>(
        0, 1, 340, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp), 0, 0,
        0, 0, Slur::Magnetic::Yes));
    EXPECT_GT(heightOf(TypeCode::Tuplet), alone);
    EXPECT_GT(heightOf(TypeCode::Tuplet), heightOf(TypeCode::Slur) + 8);
    painter.SetSurface(nullptr);
}

// To its first note.
TEST_F(EngravingTest, SlursAndHeldSyllablesReachTheNextSystem) {
    Bar& first = sketch.Write(0, 1, 1, "c5/2 e5/2");
    sketch.Write(0, 2, 1, "e5/1");
    sketch.Sing(0, 1, u"la _ _");
    Item* const slur = first.AddItem(std::make_shared<Slur>(
        512, 1, 512, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp), 0,
        0, 0, 0, Slur::Magnetic::Yes));
    Item* const syllable = first.FindItem(TypeCode::LyricItem, 0, 0);
    ASSERT_TRUE(syllable);
    sketch.Respace();
    const Stave& stave = sketch.music.GetStaveAt(0);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    for (int bar = 1; bar <= 2; ++bar) {
        regions.Clear();
        const int right = sketch.LayOut(bar, bar, 100);
        StaveDrawer(painter, styles).DrawBars({&stave, 300, 0, right, bar, bar});
        for (const Item* const item : {slur, syllable}) {
            int reach = 0;
            for (const DrawnRegion& region : regions)
                if (region.item == item) reach = std::max<int>(reach, region.right);
            EXPECT_GT(reach, 100) << bar << (item == slur ? " slur" : " syllable");
            EXPECT_LE(reach, right + 8) << bar; // a click may miss a little
        }
    }
}

TEST_F(EngravingTest, SlursEndOutsideAccentsAndInsidePauses) {
    constexpr int accent = 4;
    sketch.Write(0, 1, 1, "g5/2 a5/2!4!12");
    sketch.Respace();
    sketch.LayOut(1, 1, 0);
    const Stave& stave = sketch.music.GetStaveAt(0);
    painter.AttachMusic(&sketch.music);
    NoteEngraver notes(painter, styles);
    StaveState state = stave.GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart);
    state.SetNoteEngraver(&notes);
    for (const Item* item : stave.GetBarAt(1)->Items())
        item->DrawOnStave(item->Position(), painter, state);
    notes.Place();
    LinesInProgress lines;
    lines.BeginSystem({0, 1024, 0, 1024, 0});
    const Slur slur(0, 1, 512, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes);
    lines.Add(slur, 0);
    notes.HandOverTo(lines);
    notes.KeepPausesOutside(lines);
    const auto ends = lines.FindSlurEnds(PartSelection(), styles.Rules());
    ASSERT_EQ(ends.size(), 2u);
    const int end = ends[1].curve.back().y;
    for (const ArticulationSign& sign : notes.Chords()[1].articulations.signs) {
        if (sign.bit == accent)
            EXPECT_GT(end, sign.outerEdge);
        else
            EXPECT_GT(sign.y, end);
    }
}

TEST_F(EngravingTest, ArpeggiosReachTheNextStaveAndCanBeMovedThere) {
    sketch.Write(0, 1, 1, "c5+e5/1");
    sketch.Write(1, 1, 1, "c5+e5/1");
    sketch.Respace();
    sketch.LayOut(1, 1, 100);
    const auto arpeggio = std::make_shared<ArpeggioLine>(
        0, 1, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffArpeggio), 0, -350,
        60);
    sketch.music.GetStaveAt(0).GetBarAt(1)->AddItem(arpeggio);
    constexpr int origin = 390;
    constexpr int stavesApart = 200;
    const auto findBottom = [&] {
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions);
        painter.SetYOrigin(origin, 0);
        StaveState state =
            sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart);
        LinesInProgress lines;
        lines.BeginSystem({0, 1024, 0, 900, 0});
        lines.SetNeighbours({}, {&sketch.music.GetStaveAt(1), -stavesApart});
        lines.Add(*arpeggio, 0);
        lines.EndSystem(painter, state);
        int bottom = origin;
        for (const DrawnRegion& region : regions)
            if (region.item == arpeggio.get())
                bottom = std::min<int>({bottom, region.top, region.bottom});
        return bottom - origin;
    };
    const int before = findBottom();
    EXPECT_LT(before, -stavesApart);
    const BarEditContext edit(EditContext(), 1);
    MoveArpeggioEnd(*arpeggio, false, 40, edit);
    EXPECT_NEAR(findBottom(), before + 40, 2);
    MoveArpeggioEnd(*arpeggio, true, 40, edit); // on its own stave
    EXPECT_EQ(arpeggio->GetRhDy(PartSelection()), 100);
}

// A tie over the end of a system is drawn on both.
TEST_F(EngravingTest, TiesRunOnInTheNextSystem) {
    sketch.Write(0, 1, 1, "c5/2 e5/2~");
    sketch.Write(0, 2, 1, "e5/2 c5/2");
    sketch.Respace();
    const Stave& stave = sketch.music.GetStaveAt(0);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    for (int bar = 1; bar <= 2; ++bar) {
        regions.Clear();
        const int right = sketch.LayOut(bar, bar, 100);
        StaveDrawer(painter, styles).DrawBars({&stave, 200, 0, right, bar, bar});
        int tieLeft = INT16_MAX;
        int tieRight = 0;
        for (const DrawnRegion& region : regions) {
            if (region.kind != NoteRestPart::TieMiddles) continue;
            tieLeft = std::min<int>(tieLeft, region.left);
            tieRight = std::max<int>(tieRight, region.right);
        }
        const int noteX =
            stave.GetBarAt(bar)->GetSpacing().GetXForPosition(kFullScore, bar == 1 ? 512 : 0, true);
        EXPECT_GT(tieLeft, bar == 1 ? noteX : 90) << bar;
        EXPECT_NEAR(tieRight, bar == 1 ? right : noteX, 24) << bar;
    }
}

TEST_F(EngravingTest, TiesFollowTheirNoteBehindANewClef) {
    sketch.Write(0, 1, 1, "e4/2~ e4/2");
    sketch.SetClef(0, StyleIds::ClefBass, 1, 512);
    sketch.Respace();
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    const int right = sketch.LayOut(1, 1, 100);
    constexpr int middle = 200;
    StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), middle, 0, right, 1, 1});
    int lowest = INT16_MAX;
    int highest = 0;
    for (const DrawnRegion& region : regions) {
        if (region.kind != NoteRestPart::TieMiddles) continue;
        lowest = std::min<int>({lowest, region.top, region.bottom});
        highest = std::max<int>({highest, region.top, region.bottom});
    }
    EXPECT_NEAR(lowest, middle - 4 * 16, 16);  // the lowest line of the treble clef
    EXPECT_NEAR(highest, middle + 8 * 16, 16); // above the bass clef
}

// Nobody wants the warning before the barline; where the staves begin anew the clef is needed.
TEST_F(EngravingTest, AClefThatIsHiddenAtTheEndOfABarIsSeenBehindIt) {
    for (const int bar : {1, 2})
        sketch.Write(0, bar, 1, "c5/1");
    const Stave& stave = sketch.music.GetStaveAt(0);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    for (const int bar : {0, 1}) { // hidden from the first bar on, it is never seen
        sketch.SetClef(0, StyleIds::ClefBass, bar, kBarEnd);
        Bar& place = *stave.GetBarAt(bar);
        Item* const clef = place.FindItem(TypeCode::Clef, kBarEnd, kBarEnd);
        ASSERT_TRUE(clef);
        clef->Hide(place.Context(EditContext()));
        sketch.Respace();
        regions.Clear();
        StaveDrawer(painter, styles).DrawSystemStart({&stave, 200, 0, 900, 2, 2});
        EXPECT_EQ(std::ranges::count(regions, clef, &DrawnRegion::item) > 0, bar == 1) << bar;
    }
}

TEST_F(EngravingTest, SlidesGoFromHeadToHead) {
    const struct {
        const char* notes;
        int lowest, highest; // from the middle of the stave
    } cases[] = {{"a4/2 f5/2", -16, 4 * 16},
                 {"f5/2 f#5/2", 4 * 16 - 14, 4 * 16 + 14}}; // or the stave line would hide it
    MemorySurface surface(600, 300);
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(600, 300, 2400, 1200);
    for (const auto& row : cases) {
        const Bar& bar = sketch.Write(0, 1, 1, row.notes);
        auto& first = static_cast<NoteRest&>(*bar.Items().At(0));
        first.SetTie(0, true, true, bar.Context(EditContext()));
        sketch.Respace();
        const int right = sketch.LayOut(1, 1, 100);
        DrawnRegionList regions;
        painter.SetRegionList(&regions);
        StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 600, 50, right, 1, 1});
        const DrawnRegion* const slide = regions.FindRegionOf(&first, NoteRestPart::TieMiddles);
        ASSERT_TRUE(slide) << row.notes;
        EXPECT_EQ(slide->top, 600 + row.lowest) << row.notes;
        EXPECT_EQ(slide->bottom, 600 + row.highest) << row.notes;
        painter.SetRegionList(nullptr);
    }
    painter.SetSurface(nullptr);
}

TEST_F(EngravingTest, ClicksOnAHeadMeanItsNoteWhereverTheStemIs) {
    MemorySurface surface(1000, 400);
    DrawnRegionList regions;
    sketch.Write(0, 1, 1, "c6/4 a4/4 c5+a5/4 c4/4");
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(1000, 400, 1000, 400);
    painter.SetRegionList(&regions);
    const Stave& stave = sketch.music.GetStaveAt(0);
    StaveDrawer(painter, styles).DrawBars({&stave, 200, 0, right, 1, 1});
    for (const DrawnRegion& head : regions) {
        if (!head.IsSelectable() || head.kind >= NoteRestPart::Accidentals ||
            head.item->TypeId() != TypeCode::NoteRest || head.shape != DrawnRegion::Shape::Rect)
            continue;
        for (int x = head.left; x < head.right; ++x) {
            const DrawnRegion* const hit = regions.FindRegionAt(x, (head.top + head.bottom) / 2, 8);
            ASSERT_TRUE(hit && hit->item == head.item && hit->kind == head.kind)
                << x - head.left << " of " << head.right - head.left;
        }
    }
    painter.SetSurface(nullptr);
}

TEST_F(EngravingTest, TablatureShowsArticulationsToo) {
    constexpr int accent = 4;
    MemorySurface surface(1000, 400);
    DrawnRegionList regions;
    Stave& stave = sketch.music.GetStaveAt(0);
    StaveType* const tablature =
        sketch.music.GetHouseStyle().StaveTypes().Find(StyleIds::StafftypeTab6LuteTrebleDSpanish);
    ASSERT_TRUE(tablature);
    stave.SetInitialStaveType(tablature);
    Bar& bar = sketch.Write(0, 1, 1, "a4/1");
    Item* const chord = bar.FindItem(TypeCode::NoteRest, 0, 0);
    ASSERT_TRUE(chord);
    static_cast<NoteRest*>(chord)->SetArtic(1 << accent, bar.Context(EditContext()));
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(1000, 400, 1000, 400);
    painter.SetRegionList(&regions);
    StaveDrawer(painter, styles).DrawBars({&stave, 200, 0, right, 1, 1});
    EXPECT_TRUE(regions.FindRegionOf(chord, NoteRestPart::Articulations + accent));
    painter.SetRegionList(nullptr);
    painter.SetSurface(nullptr);
}

TEST_F(EngravingTest, RhythmsOfTablatureStandOutsideTheStave) {
    StaveType& type =
        *sketch.music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar.rhythms"));
    sketch.music.GetStaveAt(0).SetInitialStaveType(&type);
    const int edge = type.Height() / 2;
    const std::vector<EngravedChord> alone = Engrave("a4/8| e5/8 g4/4 g:a4/8 c5/4 e4/4");
    const int crotchet = alone[2].stemEnd;
    EXPECT_LT(crotchet, -edge);
    for (const EngravedChord& chord : alone) {
        const bool isGrace = chord.Item().IsGraceNote();
        EXPECT_EQ(chord.hasStem, !isGrace);
        if (isGrace) continue;
        EXPECT_EQ(chord.stemEnd, crotchet);
        EXPECT_LT(chord.stemStart, -edge);
    }
    const int minim = Engrave("c5/2 c5/2")[0].stemEnd;
    EXPECT_LT(minim, -edge);
    EXPECT_GT(minim, crotchet); // shorter
    EXPECT_FALSE(Engrave("c5/1")[0].hasStem);

    const std::vector<EngravedChord> voices = Engrave("e5/4", "e4/4");
    EXPECT_GT(voices[0].stemEnd, edge);
    EXPECT_LT(voices[1].stemEnd, -edge);
    EXPECT_EQ(voices[0].offset + voices[1].offset, 0);

    type.StemsAboveOrBelowStave = false;
    const EngravedChord atFret = Engrave("a4/4 c5/4 c5/2")[0];
    EXPECT_EQ(atFret.stemEnd, crotchet);
    EXPECT_LT(std::abs(atFret.stemStart - atFret.lowest), type.StaveLineSeparation);
    type.ShowRhythms = false;
    EXPECT_FALSE(Engrave("a4/4 c5/4 c5/2")[0].hasStem);
}

TEST_F(EngravingTest, OneSlashGoesThroughBeamedGraceNotes) {
    const std::vector<EngravedChord> chords = Engrave("g:a4/16/ g:b4/16/ c5/4 g:d5/8/ c5/4 c5/2");
    const bool hasSlash[] = {true, false, false, true, false, false};
    ASSERT_EQ(chords.size(), std::size(hasSlash));
    for (size_t i = 0; i < chords.size(); ++i)
        EXPECT_EQ(chords[i].hasSlash, hasSlash[i]) << i;
}

TEST_F(EngravingTest, HighlightsLieUnderTheStavesTheyReach) {
    Bar& bar = sketch.Write(0, 1, 1, "c5/2 e5/2");
    sketch.Write(0, 2, 1, "e5/2 c5/2");
    const Item* const band = bar.AddItem(std::make_shared<HighLight>(512, kAllVoices, 1024));
    sketch.Respace();
    MemorySurface surface(1000, 400);
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetViewport(1000, 400, 1000, 400);
    for (int system = 1; system <= 2; ++system) {
        DrawnRegionList regions;
        painter.SetRegionList(&regions);
        const int right = sketch.LayOut(system, system, 100);
        StaveDrawer(painter, styles)
            .DrawLines({&sketch.music.GetStaveAt(0), 200, 50, right, system, system});
        EXPECT_TRUE(regions.FindRegionOf(band, Line::WholeHandle)) << system;
    }
    painter.SetRegionList(nullptr);
    painter.SetSurface(nullptr);
}

TEST(BeamLine, FollowsItsOuterNotesGently) {
    Music music;
    FillDefaultHouseStyle(music.GetHouseStyle());
    const EngravingStyles styles(music, PartSelection());
    const auto rise = [&](std::vector<int> positions) {
        std::vector<BeamStem> stems;
        for (int position : positions)
            stems.push_back({static_cast<int>(stems.size()) * 100, position, position * 16 + 104});
        const BeamLineEnds line = PlaceBeam(stems, 1, styles);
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
    EXPECT_EQ(rise({3, 1, -1, -4}), -32); // the same chord where stems are shorter

    const EditContext edit;
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetAngledBeamThreshold(12, edit);
    EXPECT_EQ(rise({-4, -3}), 0);
    EXPECT_EQ(rise({-4, -2}), 16);
    rules.SetNewBeamPositionRule(false, edit); // half a space a step, a space in two at most
    rules.SetBeamMaxGradientFloat(2, edit);
    EXPECT_EQ(rise({-4, -2}), 32);
    EXPECT_EQ(rise({-4, 4}), 48);
}

TEST_F(EngravingTest, RestsEndBeamsWhereTheRulesWantThat) {
    const char* const notes = "c5/8= r/8- d5/8- r/8 c5/2";
    EXPECT_TRUE(Engrave(notes)[0].isBeamed);
    sketch.music.GetEngravingRules().SetAllowBeamsAfterRests(false, EditContext());
    EXPECT_FALSE(Engrave(notes)[0].isBeamed);
}

TEST_F(EngravingTest, TiesOfChordsFollowTheirRules) {
    MusicOptions& rules = sketch.music.GetEngravingRules();
    const EditContext edit;
    const auto place = [&](const char* notes) { return PlaceTies(Engrave(notes)[0], styles); };
    const auto starts = [&] {
        std::vector<int> x;
        for (const PlacedTie& tie : place("c4+e4+g4/4~"))
            x.push_back(tie.start);
        return x;
    };
    EXPECT_NE(starts()[0], starts()[1]);
    rules.SetTiesInChordsAlignLeft(true, edit);
    EXPECT_EQ(starts(), std::vector(3, starts()[0]));

    // Those of a cluster have a space each.
    const auto distance = [&] {
        const std::vector<PlacedTie> ties = place("c4+d4+e4+f4/4~");
        return ties[1].y - ties[0].y;
    };
    const int apart = distance();
    rules.SetTiesSpacePerLine(false, edit);
    EXPECT_LT(distance(), apart);

    // Each beside its note, as old scores have it.
    rules.SetTieVersion(0, edit);
    rules.SetTiesHeadsideOffsetOnSingleNotes(false, edit);
    const PlacedTie tie = place("e4/4~")[0];
    EXPECT_EQ(tie.start, Engrave("e4/4~")[0].layout.headWidth + rules.GetNoteTieGap());
    EXPECT_EQ(tie.endGap, rules.GetNoteTieGap());
}

} // namespace
