// How heads, accidentals, rests and several voices are placed.
#include "score/bit_mask192.h"
#include "score/edits/item_state.h"
#include "score/edits/new_line.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/stave_signs.h"
#include "score/engraving/tie_placement.h"
#include "score/engraving_fixture.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/note_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/transposition.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"
#include "support/drawing.h"
#include "support/score_sketch.h"
#include <climits>
#include <map>

namespace {

// Heads are listed from the lowest up, and each gives one letter, 'r' where it stands on the other
// side of the stem. Semibreves have no stem but alternate as if it went up.
TEST_F(EngravingTest, SecondsStandOnBothSidesOfTheStem) {
    const auto reversed = [&](const char* notes) {
        const std::vector<EngravedChord> chords = Engrave(notes);
        std::string sides;
        for (const ChordHead& head : chords[0].layout.heads)
            sides += head.isReversed ? 'r' : '-';
        return sides;
    };
    EXPECT_EQ(reversed("c4+d4+e4/1"), "-r-");
    EXPECT_EQ(reversed("c4+d4+e4+f4/4"), "-r-r");
    EXPECT_EQ(reversed("a5+b5/4"), "r-"); // stem down: the lower one is on its left
}

TEST_F(EngravingTest, SecondsHaveRoomWhereABeamTurnsTheirStem) {
    // A quaver is 128 long, so the seconds stand at 0 + 128 and 512 + 128. The high C turns the
    // first stem down, which puts the A on its left; the low C turns the second up, which puts the
    // C sharp on its right.
    Bar& bar = sketch.Write(0, 1, 1, "c6/8= a4+bb4/8- r/4 c4/8= b4+c#5/8- eb4/8- r/8");
    const DrawnRegionList regions = DrawFirstBar();
    const auto edgesAt = [&](int position) {
        std::pair<int, int> edges{INT_MAX, INT_MIN};
        for (const DrawnRegion& region : regions) {
            // Ties are left out, as they reach over to other notes and would widen the edges.
            const bool isSign = region.kind < NoteRestPart::TieLeftEnds;
            if (region.item != bar.FindNoteRestAt(position, 1) || !isSign) continue;
            edges.first = std::min<int>(edges.first, region.left);
            edges.second = std::max<int>(edges.second, region.right);
        }
        return edges;
    };
    EXPECT_GT(edgesAt(128).first, edgesAt(0).second) << "heads left of the stem";
    EXPECT_GT(edgesAt(768).first, edgesAt(640).second) << "heads right of it";
}

TEST_F(EngravingTest, VoicesAtOnePlaceKeepClear) {
    const auto offsets = [&](const char* upper, const char* lower) {
        const std::vector<EngravedChord> chords = Engrave(upper, lower);
        return std::pair(chords[0].offset, chords[1].offset);
    };
    // The widths come from single notes, so the offsets below follow the font instead of fixed
    // numbers.
    const int head = Engrave("c5/4")[0].layout.headWidth;
    const int minimHead = Engrave("c5/2")[0].layout.headWidth;
    // The offsets show who makes way and by how much. Heads a second apart overlap by 4 units, the
    // width of a stem: head - 4. An upper chord with a second takes two heads, so the lower voice
    // goes to 2 * head - 4. Heads that cannot touch keep 8 units of air. With dots in the upper
    // voice, that voice moves instead, by head + 4. Crossed voices move only 16, since just the
    // stems have to pass each other.
    const struct {
        const char* upper;
        const char* lower;
        int upperOffset;
        int lowerOffset;
    } cases[] = {
        {"c5/4", "c5/4", 0, 0},        // one head with two stems
        {"e5/4", "c5/4", 0, 0},        // a third apart
        {"d5/4", "c5/4", 0, head - 4}, // a second
        {"c5+c#5/4", "b4/4", 0, 2 * head - 4},
        {"c5/4", "c5/2", 0, head + 8}, // heads that differ
        {"c#5/4", "c5/4", 0, head + 8},
        {"c5/4.", "c5/4", head + 4, 0},
        {"c5/2.", "c5/4", head + 4, 0},                   // dots stand behind both heads
        {"e5+f5/4.", "f5/4", head + 4, 0},                // a head right of the upper stem
        {"c5+e5/4", "a4+c5/4", 0, 0},                     // the unison where they meet is shared
        {"a4/4", "e5/4", 16, 0},                          // crossed voices
        {"d5/2.", "a4+d5+e5/4", 0, minimHead + head + 8}, // a head left of the lower stem
    };
    for (const auto& row : cases)
        EXPECT_EQ(offsets(row.upper, row.lower), std::pair(row.upperOffset, row.lowerOffset))
            << row.upper << ' ' << row.lower;

    // Dots count from their chord's own offset, so both are added before voices are compared.
    const std::vector<EngravedChord> crossed = Engrave("d5/8.", "e5/4");
    EXPECT_GT(crossed[0].offset + crossed[0].dotsX, crossed[1].offset + head);
    const std::vector<EngravedChord> second = Engrave("b3+c4/4", "d4/4.");
    EXPECT_GT(second[1].offset + second[1].dotsX, second[0].offset + 2 * head - 4)
        << "behind the head on the right of the stem";
}

TEST_F(EngravingTest, VoicesOfTwoSizesKeepClear) {
    // The first two voices have the bits 1 and 2, which equal their numbers, so the same value
    // serves to find the note. Writing both voices anew in each pass takes away the small size of
    // the pass before.
    for (const uint8_t smallVoice : {1, 2}) {
        Bar& bar = sketch.Write(0, 1, 1, "c#5/4");
        sketch.Write(0, 1, 2, "cb5/2");
        bar.FindNoteRestAt(0, smallVoice)->SetCueNoteSize(true, bar.Context(EditContext()));
        const std::vector<EngravedChord> chords = EngraveWritten(0);
        // A small chord's measures are scaled. Only on the page can they be compared with those of
        // a chord of another size.
        const auto pageX = [&](const EngravedChord& chord, int x) {
            return chord.PageX(x, styles);
        };
        const int gap = pageX(chords[1], 0) - pageX(chords[0], chords[0].layout.headWidth);
        // Around the usual 8 units of air; the range allows for rounding of the scaled widths.
        EXPECT_GE(gap, 4);
        EXPECT_LE(gap, 12);
        for (const EngravedChord& chord : chords) {
            ASSERT_EQ(chord.accidentals.size(), 1U) << "which is drawn at the chord's size";
            const Accidental& sign = chord.accidentals[0];
            EXPECT_EQ(sign.noteRest, &chord.Item());
            // Both signs stand left of the first voice's head, the one of the second voice
            // included, although its own head is further right.
            EXPECT_LT(pageX(chord, sign.x + styles.Extents(*sign.symbol).right),
                      pageX(chords[0], 0));
        }
    }
}

TEST_F(EngravingTest, VoicesInUnisonShareAHeadOfOneSize) {
    Bar& bar = sketch.Write(0, 1, 1, "e5/4");
    sketch.Write(0, 1, 2, "e5/4");
    EXPECT_EQ(EngraveWritten(0)[1].offset, 0);
    // Now the heads differ in size, so one head can no longer serve both stems, and the second
    // voice has to begin behind the first.
    bar.FindNoteRestAt(0, 1)->SetCueNoteSize(true, bar.Context(EditContext()));
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    EXPECT_GT(chords[1].PageX(0, styles), chords[0].PageX(chords[0].layout.headWidth, styles));
}

TEST_F(EngravingTest, BracketsGoRoundAllThatBelongsToTheirNotes) {
    // The chord has something on each side of the bracketed F: a sharp before it, and the G and
    // the dots behind it.
    Bar& bar = sketch.Write(0, 1, 1, "f#4+g4/4.");
    NoteRest& chord = *bar.FindNoteRestAt(0, 1);
    chord.BuildNotes()[0].SetWideOption(true);
    const DrawnRegionList regions = DrawFirstBar();
    int left = INT_MAX;
    int right = 0;
    for (const DrawnRegion& region : regions) {
        // Kind 0 covers the first note's head with its brackets; sharp and dots have kinds of
        // their own. If the brackets stood close to the head, the sharp would be left of
        // everything found here.
        if (region.item != &chord || region.kind != 0) continue;
        left = std::min<int>(left, region.left);
        right = std::max<int>(right, region.right);
    }
    const DrawnRegion* const sharp = regions.FindRegionOf(&chord, NoteRestPart::Accidentals);
    const DrawnRegion* const dots = regions.FindRegionOf(&chord, NoteRestPart::Dots);
    ASSERT_TRUE(sharp && dots);
    EXPECT_GT(sharp->left, left);
    EXPECT_LT(dots->right, right);
}

TEST_F(EngravingTest, NotesOfTwoVoicesThatStandCloseShareOnePairOfBrackets) {
    const auto countRegions = [&](const char* lowerNote) {
        Bar& bar = sketch.Write(0, 1, 1, "c5/4");
        sketch.Write(0, 1, 2, lowerNote);
        NoteRest* const chords[] = {bar.FindNoteRestAt(0, 1), bar.FindNoteRestAt(0, 2)};
        for (NoteRest* const chord : chords)
            chord->BuildNotes()[0].SetWideOption(true);
        const DrawnRegionList regions = DrawFirstBar();
        return std::ranges::count_if(regions, [&](const DrawnRegion& region) {
            // Heads and brackets of both lowest notes are counted together. Two separate pairs
            // make four brackets and a common pair makes two, hence the difference of 2.
            return region.kind == 0 && std::ranges::find(chords, region.item) != std::end(chords);
        });
    };
    // A sixth apart, each note keeps its own pair. This is the count the close notes are compared
    // with.
    const auto apart = countRegions("e4/4");
    EXPECT_EQ(countRegions("b4/4"), apart - 2);
    EXPECT_EQ(countRegions("a4/4"), apart - 2);
}

TEST_F(EngravingTest, DotsStandInSpacesWhateverTheLines) {
    // Which notes stand on a line depends on the number of lines, as B is always the middle of the
    // stave. With five lines B is on a line and its dot goes up half a space, 16 units; with four
    // it is in a space and the dot stays level. Ledger lines count too: A above five lines moves
    // its dot, A above four does not.
    const struct {
        int lines;
        const char* note;
        int halfSpacesAbove;
    } cases[] = {{5, "b4/4.", 1}, {5, "c5/4.", 0}, {5, "a5/4.", 1},
                 {4, "b4/4.", 0}, {4, "c5/4.", 1}, {4, "g5/4.", 1},
                 {4, "a5/4.", 0}, {2, "c5/4.", 1}, {2, "d5/4.", 0}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.note);
        // The stave uses the default type of the house style, so changing that type changes the
        // stave itself.
        sketch.music.GetHouseStyle().GetDefaultStaveType()->SetStaveLines(row.lines);
        const NoteRest* const chord = sketch.Write(0, 1, 1, row.note).FindNoteRestAt(0, 1);
        const DrawnRegionList regions = DrawFirstBar();
        const auto middleOf = [&](int part) {
            const DrawnRegion* const region = regions.FindRegionOf(chord, part);
            return region ? (region->top + region->bottom) / 2 : 0;
        };
        EXPECT_NEAR(middleOf(NoteRestPart::Dots) - middleOf(0), row.halfSpacesAbove * 16, 3)
            << row.lines << " lines";
    }
}

TEST_F(EngravingTest, DotsShowBesideNotesOfTheNeighbourStave) {
    // The C of the first guests stands where the dot of the B would be, so the dot goes behind it.
    // Guests high above the stave, or on their own one, leave the dot in its usual place.
    const struct {
        const char* guests;
        bool hideDot;
    } cases[] = {{"c5/8< e4/8<", true}, {"b5/8< a5/8<", false}, {"c5/8 d5/8", false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.guests);
        // The host is written first so that the guests are placed beside it, and engraved again
        // afterwards to see its dot with the guests there.
        EngraveStave(0, "b4/4.");
        const std::vector<EngravedChord> guests = EngraveStave(1, row.guests);
        const EngravedChord own = EngraveStave(0, "b4/4.")[0];
        EXPECT_EQ(own.dotsX > 2 * own.layout.headWidth, row.hideDot);
        // Moving the dot needs more room, and the spacing has to grant it: the dot and 8 units of
        // air end before the guest a quaver later.
        EXPECT_LT(own.x + own.dotsX + 8, guests[1].x) << "the next note";
    }
}

TEST_F(EngravingTest, StemsThatABeamBetweenStavesTurnsHaveRoomBeforeTheBarline) {
    // The A of the first voice goes to the stave below and the F sharp stays, so their beam lies
    // between the staves and turns the F sharp's stem down. It then meets the A of the second
    // voice, at the last semiquaver of the bar.
    const std::vector<EngravedChord> chords =
        Engrave("r/2 r/4 r/8 a3/16> f#5/16", "r/2 r/4 r/8 r/16 a4/16");
    const EngravedChord& lower = chords.back();
    ASSERT_GT(lower.offset, 0) << "both stems are down";
    // The last note has no neighbour to push against, so only the place of the barline shows
    // whether the bar grew.
    const int barline = lower.bar->GetSpacing().GetXForPosition(kFullScore, kBarEnd, true);
    EXPECT_LT(lower.x + lower.offset + lower.layout.headWidth, barline);
}

// The hands cross in the first half of the bar only, and the beam of the right one leads on.
TEST_F(EngravingTest, VisitorsBesideANoteWhoseBeamTurnsItHaveTheirRoom) {
    EngraveStave(0, "d4/4 r/8. e4/16= db4/16- r/8. b5/4");
    // Rests are in the list too, so index 2 is the pair E and F at 448. The flat it could run into
    // belongs to index 3 of the upper stave, one semiquaver later at 512.
    const EngravedChord visitor = EngraveStave(1, "b4/4< r/8. e4+f4/16=< c3/16- r/8. e4/4<")[2];
    // The upper stave is engraved last, when the visitors of the lower one are written.
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    ASSERT_EQ(chords[3].accidentals.size(), 1U);
    EXPECT_LT(visitor.x + visitor.offset + visitor.layout.headWidth,
              chords[3].x + chords[3].accidentals[0].x);
}

TEST_F(EngravingTest, NotesOfTheNeighbourStaveShareNoStem) {
    const char* const notes = "g#4/16< e4/16< c4/16 g3/16 c4/4";
    // Two voices on the upper stave leave the visitor no free stem, so it has to stand behind
    // their heads.
    Engrave("e5/2", "b4/4 a4/4");
    const EngravedChord guest = EngraveStave(1, notes)[0];
    EXPECT_GT(guest.offset, guest.layout.headWidth);
    ASSERT_EQ(guest.accidentals.size(), 1U);
    const Accidental& sharp = guest.accidentals[0];
    // The sign is measured from its own chord, which has moved right, so the offset is added. The
    // result below 0 means it stands left of the whole column and not between the heads.
    EXPECT_LT(guest.offset + sharp.x + styles.Extents(*sharp.symbol).right, 0)
        << "before both heads";
    Engrave("e5/2");
    // With the second voice gone nothing is in the way, and the same visitor keeps its place.
    EXPECT_EQ(EngraveStave(1, notes)[0].offset, 0);
}

TEST_F(EngravingTest, StemsOfVisitorsGoThroughNoSemibreve) {
    sketch.Write(1, 1, 1, "a4/4< c4/4 c4/2");
    sketch.Write(1, 1, 2, "f4/2< c4/2");
    const EngravedChord semibreve = Engrave("c5/1")[0];
    const EngravedChord visitor = EngraveWritten(1)[0];
    // With the stem up, the right edge of the head is where the stem is. Past the semibreve's
    // right edge, it can rise without crossing it.
    ASSERT_TRUE(visitor.layout.IsStemUp());
    EXPECT_GT(visitor.offset + visitor.layout.headWidth,
              semibreve.offset + semibreve.layout.headWidth);
}

// Stems under a beam are a little longer, those of low notes reach the middle line.
TEST_F(EngravingTest, StemsOfAThirdVoiceGoThroughNoSemibreve) {
    // In the first pair the stem under the beam would touch the high C. In the second the G is so
    // low that its stem is lengthened up to the B on the middle line.
    for (const auto& [semibreve, third] :
         {std::pair("c6/1", "a4/8. g4/16 r/4 r/2"), {"b4/1", "g3/4 r/4 r/2"}}) {
        const std::vector<EngravedChord> chords = Engrave(semibreve, "a3/1", third);
        EXPECT_GE(chords[2].offset, chords[0].layout.headWidth) << third;
    }
}

// Of one length with the first they are a chord, unless only these two are there.
TEST_F(EngravingTest, AThirdVoiceStandsAtTheFirstOnesStemOrBesideIt) {
    // The third voice joins the first one's stem when the lengths agree. An F or a G sharp beside
    // the G then needs a head on the other side of the stem, while the same G needs none. The
    // crotchet D cannot share a stem with a minim and stands behind it.
    const struct {
        const char* third;
        bool isBeside;
        bool hasReversedHead;
        bool isBesideWithoutSecond;
    } cases[] = {
        {"d5/2", false, false, true}, {"f5/2", false, true, true},
        {"g#5/2", false, true, true}, {"g5/2", false, false, false}, // the same note
        {"d4/2", false, false, true}, {"d5/4", true, false, true},
    };
    for (const auto& row : cases) {
        const std::vector<EngravedChord> chords = Engrave("g5/2", "c4/2", row.third);
        ASSERT_EQ(chords.size(), 3U);
        EXPECT_EQ(chords[2].offset > chords[0].layout.headWidth, row.isBeside) << row.third;
        // A chord beside the first has its own stem, so the pointer is null in just those rows.
        EXPECT_EQ(chords[2].sharesStemOf == nullptr, row.isBeside) << row.third;
        EXPECT_EQ(chords[0].layout.hasReversedHeads || chords[2].layout.hasReversedHeads,
                  row.hasReversedHead)
            << row.third;
        // Now the third voice is at index 1, as the second is gone. It moves aside in each row but
        // the one with the same note, where one head still serves both.
        const std::vector<EngravedChord> withoutSecond = Engrave("g5/2", "", row.third);
        ASSERT_EQ(withoutSecond.size(), 2U);
        EXPECT_EQ(withoutSecond[1].offset > 0, row.isBesideWithoutSecond) << row.third;
    }
}

TEST_F(EngravingTest, AThirdVoiceStandsClearOfSecondsAtTheFirstOnesStem) {
    const std::vector<EngravedChord> chords = Engrave("b4+c5/2", "c4/2", "c5/4");
    // ReversedX gives the left edge of the C right of the stem, so with a head's width added this
    // is the right edge of the whole chord. The crotchet must begin beyond it.
    EXPECT_GT(chords[2].offset, chords[0].layout.ReversedX(0) + chords[0].layout.headWidth);
}

TEST_F(EngravingTest, SmallNotesAndMovedOnesHaveStemsOfTheirOwn) {
    Engrave("g5/2", "c4/2", "e5/2");
    const Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    // Voices are found by their bit and written by their number: the third voice is 3 for the
    // sketch but 4 here.
    NoteRest& third = *bar.FindNoteRestAt(0, 4);
    third.SetDx(30, bar.Context(EditContext()));
    EXPECT_FALSE(EngraveWritten(0)[2].sharesStemOf);
    // The note is moved back first, so that the small size alone is the reason for the separate
    // stem below.
    third.SetDx(0, bar.Context(EditContext()));
    EXPECT_TRUE(EngraveWritten(0)[2].sharesStemOf);
    third.SetCueNoteSize(true, bar.Context(EditContext()));
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    EXPECT_FALSE(chords[2].sharesStemOf);
    EXPECT_GT(chords[2].offset, chords[0].layout.headWidth);
}

// The third and the fourth voice, a second apart, stand at the stems of the others.
TEST_F(EngravingTest, FourVoicesStandAsTwoChords) {
    // D joins the G of the first voice and C the lower G of the second. Since C and D are a second
    // apart, the lower pair moves right as a whole, which is why the offsets are compared in
    // pairs.
    Engrave("g5/2", "g4/2", "d5/2");
    sketch.Write(0, 1, 4, "c5/2");
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    ASSERT_EQ(chords.size(), 4U);
    EXPECT_EQ(chords[2].offset, chords[0].offset);
    EXPECT_EQ(chords[3].offset, chords[1].offset);
    EXPECT_GT(chords[3].offset, chords[2].offset);
}

TEST_F(EngravingTest, SecondsOfTwoVoicesHaveRoomAtTheirStem) {
    // E and D share a stem at the start, so one head stands on its other side. The next note
    // follows a semiquaver later, at 64, and brings a sharp, which needs room in the same gap.
    const std::vector<EngravedChord> chords =
        Engrave("e5/16 d#5/16 r/8 r/4 r/2", "c4/1", "d5/16 b4/16 r/8 r/4 r/2");
    const auto at = [&](int position) {
        return *std::ranges::find_if(chords, [&](const EngravedChord& chord) {
            // The first voice alone is looked for, since another chord may stand at the same
            // position.
            return chord.Item().Position() == position && chord.Item().Voices() == 1;
        });
    };
    const EngravedChord first = at(0);
    const EngravedChord next = at(64);
    ASSERT_TRUE(first.layout.hasReversedHeads);
    ASSERT_EQ(next.accidentals.size(), 1U);
    // The right edge of the head on the far side of the stem, with the stem's own width taken into
    // account.
    const int head = first.layout.ReversedX(styles.StemWidth()) + first.layout.headWidth;
    EXPECT_LT(first.PageX(head, styles), next.PageX(next.accidentals[0].x, styles));
}

TEST_F(EngravingTest, TwoVoicesShareTheirStemsOverABarRest) {
    sketch.Write(0, 1, 1, "g5/2 g5/2");
    Bar& bar = sketch.Write(0, 1, 3, "e5/2 e5/2");
    // The third voice shares the stem only where a second voice is there to need the other
    // direction.
    EXPECT_FALSE(EngraveWritten(0)[1].sharesStemOf);
    // A bar rest in the second voice is enough for that, even though it has no notes. Its voice is
    // given as the bit 2.
    bar.AddItem(std::make_shared<BarRest>(kWholeNote, uint8_t{2}));
    EXPECT_TRUE(EngraveWritten(0)[1].sharesStemOf);
}

TEST_F(EngravingTest, NoBeamLeavesTheCommonStemsHalfWay) {
    // At the second quaver A and B flat are a second apart. If the B flat moved aside, its beam
    // would leave the common stem between two notes, so the A of the second voice has to move.
    const std::vector<EngravedChord> chords =
        Engrave("e5/8 d5/8 r/4 r/2", "g4/8 a4/8 r/4 r/2", "b4/8 bb4/8 r/4 r/2");
    for (const EngravedChord& chord : chords)
        if (chord.Item().HasNotes() && chord.Item().Voices() == 4) {
            // Bit 4 is the third voice. It must share at both quavers, not just where there is
            // room.
            EXPECT_TRUE(chord.sharesStemOf);
        }
    const auto beside =
        std::ranges::find_if(chords, [](const EngravedChord& chord) { return chord.offset > 0; });
    ASSERT_NE(beside, chords.end());
    EXPECT_EQ(beside->Item().Voices(), 2) << "the A makes way for the B flat";
}

TEST_F(EngravingTest, TheThirdVoiceStandsOverTheSecond) {
    // The rest of the first voice is at index 0, so the notes are 1 and 2. The third voice has its
    // stem up and the second down, far apart in pitch, and neither has to move.
    const std::vector<EngravedChord> chords = Engrave("r/1", "c4/2", "g5/2");
    ASSERT_EQ(chords.size(), 3U);
    EXPECT_EQ(chords[1].offset, 0);
    EXPECT_EQ(chords[2].offset, 0);
}

TEST_F(EngravingTest, HiddenChordsTakeNoPlaceInAColumn) {
    const std::vector<EngravedChord> both = Engrave("b4/4.", "a4/4.");
    // One of the two moves for the second between them. The sum is tested, as it does not matter
    // here which.
    EXPECT_GT(both[0].offset + both[1].offset, 0);
    Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    bar.FindNoteRestAt(0, 1)->Hide(bar.Context(EditContext()));
    // With its neighbour hidden the A stands as if alone: no offset, and the dots close behind its
    // own head.
    const EngravedChord seen = EngraveWritten(0)[1];
    EXPECT_EQ(seen.offset, 0);
    EXPECT_LT(seen.dotsX, 2 * seen.layout.headWidth);
}

TEST_F(EngravingTest, AccidentalsStandInAsFewColumnsAsFit) {
    const auto columns = [&](const char* notes) {
        const std::vector<EngravedChord> chords = Engrave(notes);
        // Signs with the same x form one column, so the number of different keys is the number of
        // columns. A sixth is five steps of 16 units, 80 in all, too little for two sharps one
        // above the other; a seventh gives 96 and they fit.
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
    // The second F sharp is covered by the first, and the F after it needs a natural. In the last
    // chord both Cs get a sign, or nobody could tell which one is sharp.
    const size_t counts[] = {1, 0, 1, 2}; // two notes on one step tell each other apart
    for (size_t i = 0; i < chords.size(); ++i)
        EXPECT_EQ(chords[i].accidentals.size(), counts[i]) << i;
}

TEST_F(EngravingTest, AccidentalsHoldOnTheStaveThatShowsThem) {
    // A sign holds on the stave where it is seen, not where its note is written. In the first row
    // the visiting C sharp obliges the upper stave's own C to show a natural. In the second, notes
    // alternate between the staves, so each stave needs its own sharp and its own natural. In the
    // last, the guest from above is covered by the sharp already on the lower stave, and the C
    // left on the upper one needs nothing.
    const struct {
        const char* upper;
        const char* lower;
        std::vector<size_t> onUpper; // how many signs its notes show
        std::vector<size_t> onLower;
    } cases[] = {
        {"r/4 c5/4 r/2", "c#5/4< r/4 r/2", {0, 1, 0}, {1, 0, 0}},
        {"r/1", "c#4/4< c#4/4 c4/4< c4/4", {0}, {1, 1, 1, 1}},
        {"c#5/4 r/4 r/2", "r/4 c5/4< c#5/4< c#5/4<", {1, 0, 0}, {0, 1, 1, 0}},
        {"r/4 c#4/4> c4/4 r/4", "c#4/4 r/4 c4/4 r/4", {0, 0, 0, 0}, {1, 0, 1, 0}},
    };
    // Counts follow the order of the stave where notes are written, and rests give 0.
    const auto countSigns = [&](int stave) {
        std::vector<size_t> counts;
        for (const EngravedChord& chord : EngraveWritten(stave))
            counts.push_back(chord.accidentals.size());
        return counts;
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.lower);
        sketch.Write(0, 1, 1, row.upper);
        sketch.Write(1, 1, 1, row.lower);
        EXPECT_EQ(countSigns(0), row.onUpper);
        EXPECT_EQ(countSigns(1), row.onLower);
    }
}

TEST_F(EngravingTest, AccidentalsAreReadFromLeftToRightInAllVoices) {
    // Where C and C sharp sound together both show signs, and the next C needs a natural again.
    // Two C sharps together need one sign. A grace note is read before the notes at its position,
    // so its sharp makes the C of the other voice show a natural.
    const struct {
        const char* upper;
        const char* lower;
        std::map<std::pair<int, int>, size_t> signs; // by position and voice
    } cases[] = {
        {"c5/4 c5/4 r/2", "c#5/4 r/4 r/2", {{{0, 1}, 1}, {{0, 2}, 1}, {{256, 1}, 1}}},
        {"c#5/4 c#5/4 r/2", "c#5/4 r/4 r/2", {{{0, 1}, 1}, {{0, 2}, 0}, {{256, 1}, 0}}},
        {"c#5/4 c5/4 r/2", "g:c#5/16 a4/4 r/4 r/2", {{{0, 2}, 1}, {{256, 1}, 1}}},
        {"c5/4 r/4 r/2", "g:c#5/16 a4/4 r/4 r/2", {{{0, 1}, 1}}},
    };
    for (const auto& row : cases) {
        std::map<std::pair<int, int>, size_t> signs;
        // A grace note and its main note have the same position and voice, so their signs are
        // added up under one key.
        for (const EngravedChord& chord : Engrave(row.upper, row.lower))
            signs[{chord.Item().Position(), chord.Item().Voices()}] += chord.accidentals.size();
        // Only the places listed in a row are compared; in the third row the upper C sharp at 0 is
        // left open.
        for (const auto& [place, count] : row.signs)
            EXPECT_EQ(signs[place], count) << row.upper << " / " << row.lower << ": " << place.first
                                           << ", voice " << place.second;
    }
}

TEST_F(EngravingTest, HiddenNotesUseUpNoAccidental) {
    Bar& bar = sketch.Write(0, 1, 1, "c#5/4 c#5/4 r/2");
    // Nobody can see the first sharp, so the second C sharp has to show its own.
    bar.FindNoteRestAt(0, 1)->Hide(bar.Context(EditContext()));
    EXPECT_EQ(EngraveWritten(0)[1].accidentals.size(), 1U);
}

// The last chord of the first bar is tied to the first of the second.
TEST_F(EngravingTest, OnlyATieThatIsDrawnSparesTheAccidental) {
    const auto countSigns = [&] {
        std::vector<size_t> counts;
        // The number 2 asks for the bar behind the barline, where the tie arrives.
        for (const EngravedChord& chord : EngraveWritten(0, 2))
            counts.push_back(chord.accidentals.size());
        return counts;
    };
    Bar& before = sketch.Write(0, 1, 1, "r/2. c#5/4~");
    sketch.Write(0, 2, 1, "c#5/2 r/2");
    EXPECT_EQ(countSigns(), (std::vector<size_t>{0, 0}));

    sketch.Write(0, 2, 2, "c#5/4 c5/4 r/2"); // struck beside it
    // The order is by position and then by voice. The held C sharp still shows nothing, the one
    // struck beside it has a sharp, the C at 256 has a natural, and the two rests at 512 have
    // none.
    EXPECT_EQ(countSigns(), (std::vector<size_t>{0, 1, 1, 0, 0}));
    // The second voice is emptied so that the following counts again begin with the held note
    // alone.
    sketch.Write(0, 2, 2, "");

    // With its first note hidden no tie is seen, so the reader needs the sharp in the second bar.
    before.FindNoteRestAt(768, 1)->Hide(before.Context(EditContext()));
    EXPECT_EQ(countSigns()[0], 1U);
    // Shown again, so that the repeat below is the only reason for the sign to come back.
    before.FindNoteRestAt(768, 1)->Show(before.Context(EditContext()));

    sketch.music.GetSystemStave().GetBarAt(1)->AddItem(
        std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    EXPECT_EQ(countSigns()[0], 1U);
}

TEST_F(EngravingTest, SignsOfVisitorsAndHostsFormOneStack) {
    sketch.Write(0, 1, 1, "e#5+g#5/4 r/4 r/2");
    sketch.Write(1, 1, 1, "a#4+f#5/4< r/4 r/2");
    std::vector<PageRect> signs;
    // Both staves are engraved and their signs gathered, as the visitors of the lower stave stand
    // in the same column as the notes of the upper one.
    for (const int stave : {0, 1}) {
        const EngravedChord chord = EngraveWritten(stave)[0];
        for (const Accidental& sign : chord.accidentals) {
            const SymbolExtents& extents = styles.Extents(*sign.symbol);
            const int x = chord.PageX(sign.x, styles);
            // One step is half a space, 16 units, and y rises, so a rectangle's top is the larger
            // number.
            const int y = sign.position * 16;
            signs.push_back(
                {x + extents.left, y + extents.top, x + extents.right, y + extents.bottom});
        }
    }
    ASSERT_EQ(signs.size(), 4U);
    // Two signs may stand in one column if they overlap by no more than 8 units in height;
    // otherwise one has to end before the other begins. Each sign is excused from the comparison
    // with itself.
    for (const PageRect& one : signs)
        for (const PageRect& other : signs)
            EXPECT_TRUE(&one == &other || one.right <= other.left || other.right <= one.left ||
                        one.bottom + 8 >= other.top || other.bottom + 8 >= one.top);
}

TEST_F(EngravingTest, BeamsOfBothHandsBetweenTheirStavesKeepClear) {
    // The inner notes of each hand cross to the other stave, so both beams lie between the staves
    // and compete for the same space.
    sketch.Write(0, 1, 1, "c5/8= e4/8-> c5/8-> c5/8- r/2");
    sketch.Write(1, 1, 1, "c4/8= e5/8-< c4/8-< c4/8- r/2");
    const EngravedChord right = EngraveWritten(0)[0];
    const EngravedChord left = EngraveWritten(1)[0];
    // Stem ends count from the middle of their own stave, so the left hand's is lowered by the
    // distance of the staves before the two are compared.
    EXPECT_GE(std::abs(right.stemEnd - (left.stemEnd - kStaveBelow)),
              styles.BeamDistance() + styles.BeamThickness() / 2);
}

// C sharp major is E flat major for it.
static void WriteForBFlatInstrument(Music& music) {
    MusicOptions& rules = music.GetEngravingRules();
    const BarEditContext building(EditContext(), 0);
    rules.SetTransposingScore(true, building);
    rules.SetAdjustTranspositionIfKeySigWraps(true, building);
    // The interval is one step down and 4 units of pitch, two semitones. It stands in bar 0,
    // before the first notes, so that it holds for the whole sketch.
    music.GetStaveAt(0).GetBarAt(0)->AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}));
}

// D double flat would be F triple flat, and C double flat E with four flats.
TEST_F(EngravingTest, NoKeyMakesATripleAccidental) {
    WriteForBFlatInstrument(sketch.music);
    sketch.SetKey(7);
    // Positions count steps from B on the middle line. D double flat sounds as C; a tone higher is
    // D, written as E double flat at -4. C double flat sounds as B flat; a tone higher is C,
    // written as D double flat at -5.
    const struct {
        const char* note;
        int position;
    } cases[] = {{"dbb4/1", -4}, {"cbb4/1", -5}};
    for (const auto& [note, position] : cases) {
        const EngravedChord chord = Engrave(note)[0];
        EXPECT_EQ(chord.layout.heads[0].position, position) << note;
        ASSERT_EQ(chord.accidentals.size(), 1U);
        // Signs are numbered by their pitch around the natural, two to a semitone, so 4 below it
        // is the double flat.
        EXPECT_EQ(chord.accidentals[0].symbol, &styles.GetSymbol(MusicSymbol::PlainNatural - 4));
        EXPECT_EQ(chord.accidentals[0].position, position);
    }
}

// A file can ask for it, and for notes that nobody plays.
TEST_F(EngravingTest, VoicesMeetAlsoBelowTheLowestOctave) {
    sketch.music.GetEngravingRules().SetTransposingScore(true, BarEditContext(EditContext(), 0));
    // The pitch rises by three semitones while the step stays, which takes the written notes out
    // of the usual range of steps.
    constexpr TransposingInterval upInPitchAlone{0, 6};
    Bar& start = *sketch.music.GetStaveAt(0).GetBarAt(0);
    start.AddItem(std::make_shared<Transposition>(upInPitchAlone, upInPitchAlone));
    for (const uint8_t voice : {1, 2}) {
        sketch.Write(0, 1, voice, "c4/1");
        NoteRest& chord = *sketch.music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, voice);
        // Zero is the lowest pitch and step. The sketch cannot write it, so each note is changed
        // afterwards.
        for (Note& note : chord.BuildNotes())
            note.SetPitch(0, 0);
    }
    const std::vector<EngravedChord> chords = EngraveWritten(0);
    ASSERT_EQ(chords.size(), 2U);
    // The step must really be negative here, or the unison below would show nothing about notes
    // under the lowest octave.
    EXPECT_LT(chords[0].layout.heads[0].step, 0);
    EXPECT_EQ(chords[0].offset, chords[1].offset);
}

TEST_F(EngravingTest, HeldNotesStayOnTheirLineInANewKey) {
    WriteForBFlatInstrument(sketch.music);
    // The note is tied from the first bar through the fourth, and the fifth strikes it again.
    for (const int bar : {1, 2, 3, 4, 5})
        sketch.Write(0, bar, 1, bar < 4 ? "c#5/1~" : "c#5/1");
    // The new key begins in the middle of the tie. C sharp was written as D sharp before; in the
    // new key it would be E flat, one step higher, and the tie would join two different lines.
    sketch.SetKey(7, 2);
    const int position = EngraveWritten(0)[0].layout.heads[0].position;
    for (const int bar : {2, 3, 4})
        EXPECT_EQ(EngraveWritten(0, bar)[0].layout.heads[0].position, position) << bar;
    EXPECT_NE(EngraveWritten(0, 5)[0].layout.heads[0].position, position) << "struck anew";
}

// Their fingerings, ornaments, brackets and slurs, unless somebody put them elsewhere.
TEST_F(EngravingTest, WhatBelongsToVisitorsStandsAtTheStaveThatShowsThem) {
    // The staves are 600 apart, so 900 is the middle between them and tells to which one a sign
    // belongs.
    constexpr int upper = 1200;
    constexpr int lower = 600;
    const HouseStyle& house = sketch.music.GetHouseStyle();
    const PartSelection score;
    sketch.Write(0, 1, 1, "c6/1");
    // The triplet is shown on the upper stave, while the rest of the left hand stays on the lower
    // one.
    Bar& bar = sketch.Write(1, 1, 1, "{3:2 c4/8< e4/8< g4/8< } c3/4 c3/2");
    // The argument is the distance from the usual height. With 0 the sign counts as untouched and
    // follows its note; with 77 somebody has placed it and it stays with its own stave.
    const auto addOrnament = [&](int moved) {
        auto sign = std::make_shared<SymbolItem>(&house.Symbols().At(32), int16_t{0}, uint8_t{1});
        const int usual = sign->DefaultDy(score, sketch.music.GetEngravingRules());
        sign->SetDy(static_cast<int16_t>(usual + moved), BarEditContext(EditContext(), 1));
        return bar.AddItem(std::move(sign));
    };
    const Item* const ornament = addOrnament(0);
    const Item* const moved = addOrnament(77);
    const Item* const slur =
        bar.AddItem(std::make_shared<Slur>(0, 1, 170, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes));
    TextStyle* const digits =
        sketch.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceFingering);
    // The fingering is made at the default height of its text style for a stave 128 high, so it
    // too counts as untouched.
    const Item* const fingering =
        bar.AddItem(std::make_shared<Text>(int16_t{0}, StyledString(u"5", digits), uint8_t{1},
                                           int16_t{0}, digits->GetDefaultY(score, 128)));
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions, 4);
    // The signs are kept here, because the outline of the lower stave is examined after the
    // drawing.
    StaveSigns signs[2];
    const std::vector<DrawnStave> staves{{&sketch.music.GetStaveAt(0), upper, 0, &signs[0]},
                                         {&sketch.music.GetStaveAt(1), lower, 0, &signs[1]}};
    std::vector<StaveDrawer::Stretch> stretches;
    for (const DrawnStave& stave : staves)
        stretches.push_back({stave.stave, stave.y, 0, right, 1, 1, {}, staves});
    StaveDrawer(painter, styles).DrawBars(stretches);
    const Item* const tuplet = bar.FindItem(TypeCode::Tuplet, 0, 0);
    const auto isAtUpperStave = [&](const Item* item) {
        const DrawnRegion* const region = regions.FindRegionOf(item);
        EXPECT_TRUE(region) << item->TypeId();
        // The expectation above goes on after a failure, so the pointer is tested again before it
        // is used.
        return region && region->top > (upper + lower) / 2;
    };
    for (const Item* const item : {ornament, slur, tuplet, fingering})
        EXPECT_TRUE(isAtUpperStave(item)) << item->TypeId();
    EXPECT_FALSE(isAtUpperStave(moved));
    // Above 900 and below 1200: the signs stay under the middle of the upper stave, out of the way
    // of the right hand's high C.
    for (const Item* const item : {ornament, fingering})
        EXPECT_LT(regions.FindRegionOf(item)->top, upper) << "not over the other hand's notes";
    // The lower stave needs no room for them.
    EXPECT_LT(signs[1].TakeOutline().FindTop(0, right), lower + 256);
}

// Two upper voices over a lower one.
TEST_F(EngravingTest, OneStemHasOneBeamAndOneSetOfMarks) {
    // A common stem can carry only one beam, so both voices must agree: beamed alike or both with
    // flags. In the third row they differ, and each voice keeps its own stem.
    const struct {
        const char* first;
        const char* third;
        bool isShared;
    } cases[] = {
        {"g5/8= a5/8- g5/4 r/2", "e5/8= f5/8- e5/4 r/2", true},
        {"g5/8| a5/8| g5/4 r/2", "e5/8| f5/8| e5/4 r/2", true},
        {"g5/8= a5/8- g5/4 r/2", "e5/8| f5/8| e5/4 r/2", false},
        {"g5/8= a5/8- g5/4 r/2", "e5/8= g5/8- e5/4 r/2", true}, // a second beside A
        {"g5/8!0 a5/8 g5/4 r/2", "e5/8!0 f5/8 e5/4 r/2", true},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.third);
        const std::vector<EngravedChord> chords = Engrave(row.first, "c4/1", row.third);
        // Answers a reference into the list, which lives until the end of the pass. The voice is a
        // bit, so 4 is the third.
        const auto at = [&](int position, int voice) -> const EngravedChord& {
            return *std::ranges::find_if(chords, [&](const EngravedChord& chord) {
                return chord.Item().Position() == position && chord.Item().Voices() == voice;
            });
        };
        const EngravedChord& upper = at(128, 1);
        const EngravedChord& inner = at(128, 4);
        EXPECT_EQ(inner.sharesStemOf != nullptr, row.isShared);
        // Chords on one stem stand at the same offset, and those that share none must not.
        EXPECT_EQ(inner.offset == upper.offset, row.isShared);
        if (!row.isShared) continue;
        // The upper voice draws the stem for both, so it has to begin at the inner voice's lowest
        // head; half a space of tolerance allows for where it joins the head.
        EXPECT_LE(upper.stemStart, inner.layout.Lowest().y + 16) << "reaches both heads";
        // The inner voice lists no sign of its own, also where both voices are given the same
        // mark, as in the last row.
        EXPECT_TRUE(at(0, 4).articulations.signs.empty()) << "each kind once";
    }
}

// Whatever the other voice turns, and however soon its next note comes.
TEST_F(EngravingTest, FlagsAndDotsHaveRoomBeforeTheOtherVoicesAccidentals) {
    // The last dotted quaver of the first voice begins at 128 + 512 + 192 = 832, and the quaver
    // with the sharp at 896, just a semiquaver later. In the second row a dotted rest takes the
    // place of the note.
    const std::pair<const char*, const char*> cases[] = {
        {"f5/8| f5/2 f5/8.| d5/8.|", "g4/4 g4/4. a4/4 c5+e#5/8"},
        {"f5/8| f5/2 f5/8.| r/8.", "g4/4 g4/4. a4/4 c5+e#5/8"},
    };
    for (const auto& [upper, lower] : cases) {
        const std::vector<EngravedChord> chords = Engrave(upper, lower);
        const auto at = [&](int position, int voice) -> const EngravedChord& {
            return *std::ranges::find_if(chords, [&](const EngravedChord& chord) {
                return chord.Item().Position() == position && chord.Item().Voices() == voice;
            });
        };
        const EngravedChord& dotted = at(832, 1);
        const EngravedChord& next = at(896, 2);
        // The dot of a rest stands behind the sign itself, so its place is the sign's width and
        // the gap from the engraving rules; that of a note comes with the chord.
        const int dot = dotted.Item().IsRest()
                            ? styles.Extents(styles.GetSymbol(MusicSymbol::Rests + 7)).Width() +
                                  styles.Rules().GetRestDotGap()
                            : dotted.offset + dotted.dotsX;
        // Stops here if the sharp is missing, since the next line takes the first sign.
        ASSERT_FALSE(next.accidentals.empty());
        const Accidental& sign = next.accidentals[0];
        EXPECT_LT(dotted.x + dot + 8,
                  next.x + next.offset + sign.x + styles.Extents(*sign.symbol).left)
            << upper;
    }
}

TEST_F(EngravingTest, OrnamentsOfALowerVoiceStandBelowWhereAnotherSounds) {
    const HouseStyle& house = sketch.music.GetHouseStyle();
    const PartSelection score;
    // The first voice sounds in the first half of the bar only, so the same lower voice has
    // company at 0 and is alone at 512.
    Bar& bar = sketch.Write(0, 1, 1, "g5/2 r/2");
    sketch.Write(0, 1, 2, "e4/2 e4/2");
    const auto isBelow = [&](std::shared_ptr<Item> sign) {
        Item& added = *bar.AddItem(std::move(sign));
        // The usual side depends on the other voices of the bar, so the sign is added first and
        // its position reset afterwards. A negative offset then means below.
        added.ResetPosition(BitMask192::All(), GetStateAt(added, score), bar.Context(EditContext()),
                            true, true);
        return added.GetDy(score) < 0;
    };
    const auto mordent = [&](int position, uint8_t voice) {
        return std::make_shared<SymbolItem>(&house.Symbols().At(32), position, voice);
    };
    LineStyle* const trill = house.LineStyles().Find(StyleIds::LineStaffTrill);
    EXPECT_TRUE(isBelow(mordent(0, 2)));
    // A trill is a line with a length, but takes its side from the voice just as a single sign
    // does.
    EXPECT_TRUE(isBelow(MakeLine(*trill, {0, 2, 512, {}, {}, true})));
    EXPECT_FALSE(isBelow(mordent(0, 1)));
    // Alone in the second half, the lower voice has its ornament above as usual.
    EXPECT_FALSE(isBelow(mordent(512, 2)));
    const auto breath = [&](int position, uint8_t voice) {
        return std::make_shared<SymbolItem>(&house.Symbols().At(MusicSymbol::Comma), position,
                                            voice);
    };
    EXPECT_TRUE(isBelow(breath(0, 2)));
    EXPECT_FALSE(isBelow(breath(0, 1)));
}

TEST_F(EngravingTest, RestsOfThreeVoicesStandClearOfEachOther) {
    const struct {
        const char* first;
        const char* second;
        const char* third;
    } cases[] = {
        {"r/4 g5/2.", "c4/1", "r/2 e5/2"},
        {"g5/1", "r/4 c4/2.", "r/2 e5/2"},
        {"r/4 g5/2.", "r/4 c4/2.", "r/2 e5/2"},
    };
    for (const auto& row : cases) {
        std::vector<EngravedChord> rests = Engrave(row.first, row.second, row.third);
        // Only the rests at the start of the bar are compared, as that is where two or three of
        // them meet.
        std::erase_if(rests, [](const EngravedChord& chord) {
            return chord.Item().HasNotes() || chord.Item().Position() > 0;
        });
        // Rests that meet may touch but not overlap: the bottom of one is at least as high as the
        // top of the other.
        for (const EngravedChord& one : rests)
            for (const EngravedChord& other : rests)
                EXPECT_TRUE(&one == &other || one.lowest >= other.highest ||
                            other.lowest >= one.highest)
                    << row.first << ", " << row.second << ", " << row.third;
    }
    // Two rests of the same length at the same place may fall together, so equal heights are
    // wanted here and not a distance.
    const std::vector<EngravedChord> same = Engrave("r/4 g5/2.", "c4/1", "r/4 e5/2.");
    EXPECT_EQ(same[0].highest, same[2].highest) << "one sign";
}

TEST_F(EngravingTest, ARestUnderABeamTurnsNoStems) {
    // The second voice below obliges the first to have its stems up. A rest inside the beam has to
    // be passed over without changing that.
    const std::vector<EngravedChord> chords = Engrave("c5/16= r/16- e5/16- d5/16- r/2.", "e4/1");
    EXPECT_TRUE(chords[0].layout.IsStemUp());
}

TEST_F(EngravingTest, RestsMakeWayForVisitors) {
    sketch.Write(0, 1, 1, "r/4 r/4 r/2");
    sketch.Write(1, 1, 1, "b4/4< g5/4< r/2");
    const std::vector<EngravedChord> rests = EngraveWritten(0);
    const std::vector<EngravedChord> visitors = EngraveWritten(1);
    // The bottom of each rest stays more than half a space above the visitor. With the G above the
    // stave, the second rest has to go higher than usual.
    for (const size_t i : {0, 1})
        EXPECT_GT(rests[i].lowest, visitors[i].highest + 16) << i;
}

TEST_F(EngravingTest, BarRestsMakeWayForVisitorsAndTheirSigns) {
    // The middle stave holds only its bar rest. In the first row visitors come from both sides and
    // their stems are in the way; in the second it is the sharp of a note from below.
    const struct {
        const char* fromAbove;
        const char* fromBelow;
        int position; // of the note that the rest would meet
        int subPart;
    } cases[] = {{"a4/2> b4/2>", "d4/2< e4/2<", 512, NoteRestPart::Stem},
                 {"c6/1", "c5/4< d5/4< f#5/4< g5/4<", 512, NoteRestPart::Accidentals}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.fromBelow);
        sketch.Write(0, 1, 1, row.fromAbove);
        const Bar& bar = sketch.Write(2, 1, 1, row.fromBelow);
        const DrawnRegionList regions = DrawStaves(1, 1);
        const DrawnRegion* const rest = regions.FindRegionOf(
            sketch.music.GetStaveAt(1).GetBarAt(1)->FindItem(TypeCode::BarRest, 0, 0));
        const DrawnRegion* const sign =
            regions.FindRegionOf(bar.FindNoteRestAt(row.position, 1), row.subPart);
        ASSERT_TRUE(rest && sign);
        // Clear means wholly above or wholly below the sign. Passing at one side would not count,
        // as the rest must leave the height of the sign.
        EXPECT_TRUE(rest->bottom > sign->top || rest->top < sign->bottom);
    }
}

TEST_F(EngravingTest, BarRestsStandClearOfOtherNotes) {
    constexpr int air = 20;
    // The rest is crowded by visitors from the stave below in the first two rows, and by another
    // voice of its own stave in the others. The voice of the rest is a bit: 4 is the third voice.
    const struct {
        const char* upper;
        const char* lower;
        uint8_t voiceOfRest;
    } cases[] = {
        {"", "a4/4< e4/4< c4/4< g4/4<", 1}, // nor between their stems
        {"", "c5/4< e5/4< g5/4< c5/4<", 1},
        {"g3/4 a3/4 g3/4 a3/4", "r/1", 2},
        {"a4/4 a4/4 a4/4 a4/4", "r/1", 4},
    };
    for (const auto& row : cases) {
        Bar& bar = sketch.Write(0, 1, 1, row.upper);
        const Item* const rest =
            bar.AddItem(std::make_shared<BarRest>(kWholeNote, row.voiceOfRest));
        sketch.Write(1, 1, 1, row.lower);
        const DrawnRegionList regions = DrawStaves(1, 1);
        const DrawnRegion* const drawn = regions.FindRegionOf(rest, 0);
        ASSERT_TRUE(drawn);
        for (const DrawnRegion& region : regions) {
            // Only heads and stems count as obstacles here; signs, dots and ties have higher
            // kinds.
            const bool isAtNote =
                dynamic_cast<const NoteRest*>(region.item) && region.kind <= NoteRestPart::Stem;
            // A stem's region can have its top and bottom either way round, so they are put in
            // order first.
            const auto [bottom, top] = std::minmax(region.top, region.bottom);
            // A note is in the way if it overlaps the rest in height and comes within 20 units at
            // either side.
            EXPECT_FALSE(isAtNote && region.left < drawn->right + air &&
                         region.right > drawn->left - air && top > drawn->bottom &&
                         bottom < drawn->top)
                << row.upper << row.lower << region.left;
        }
    }
}

TEST_F(EngravingTest, DrumsHaveNoAccidentals) {
    // The type is set before the note is written, and the F sharp is then just a place on the
    // stave.
    sketch.music.GetStaveAt(0).SetInitialStaveType(
        sketch.music.GetHouseStyle().StaveTypes().Find(StyleIds::StafftypePercussion1SnareDrum));
    EXPECT_TRUE(Engrave("f#4/1")[0].accidentals.empty());
}

TEST_F(EngravingTest, ATieHoldsItsAccidentalOverTheBarlineAndNoLonger) {
    sketch.Write(0, 1, 1, "c5/2. f#5/4~");
    sketch.Write(0, 2, 1, "f#5/4 f#5/4 f5/4 c5/4");
    const Stave& stave = sketch.music.GetStaveAt(0);
    sketch.Respace();
    // Both bars are laid out, because the tie begins in the first.
    sketch.LayOut(1, 2, 0);
    painter.AttachMusic(&sketch.music);
    NoteEngraver engraver(painter, styles);
    DrawnStaveState state(stave.GetPartStateAtBar(PartSelection(), 2, kBeforeBarStart));
    state.SetNoteEngraver(&engraver);
    // The position itself serves as x, since only the number of signs is looked at and not where
    // they stand.
    for (const Item* item : stave.GetBarAt(2)->Items())
        item->DrawOnStave(item->Position(), painter, state);
    // Without this last step the engraver has not finished the final chord of the bar.
    engraver.Finish();
    // The held F sharp needs no sign, but struck again it does. The F after it then needs a
    // natural, and the C was never altered.
    const size_t counts[] = {0, 1, 1, 0};
    size_t i = 0;
    for (const EngravedChord& chord : engraver.Chords())
        EXPECT_EQ(chord.accidentals.size(), counts[i++]) << i;

    const auto pitchOfF = [&](int16_t position) {
        // Step 45 is the F of the notes above. The answer is in units of pitch, so 2 is a sharp
        // and 0 is none.
        return stave.GetPartStateAtBar(PartSelection(), 2, position).GetAccidentalInForce(45);
    };
    EXPECT_EQ(pitchOfF(0), 2);
    // Just behind the start of the bar the sharp has lapsed already, though the held note lasts
    // until 256. That is why the next F sharp gets its own sign.
    EXPECT_EQ(pitchOfF(64), 0);
}

TEST_F(EngravingTest, GraceNotesStandClearOfTheirNote) {
    // In the list the grace notes come before their main note: E, the graces D and E, then the
    // chord with two sharps.
    const std::vector<EngravedChord> chords = Engrave("e5/4 g:d5/16 g:e5/16 c#5+a#5/4 r/2");
    ASSERT_EQ(chords.size(), 5u);
    EXPECT_LT(chords[1].x, chords[2].x);
    // The chord begins where its leftmost sign does. Signs have a negative x from their chord, so
    // the smallest sum counts.
    int left = chords[3].x;
    for (const Accidental& accidental : chords[3].accidentals)
        left = std::min(left, chords[3].x + accidental.x);
    // Grace notes are drawn small, so their head's width is scaled before it is added.
    EXPECT_LT(chords[2].x + styles.Scale(chords[2].layout.headWidth, GraceSize), left);
    EXPECT_GT(chords[1].x, chords[0].x + chords[0].layout.headWidth); // the bar makes room
}

TEST_F(EngravingTest, RestsKeepClearOfTheOtherVoice) {
    // The height of a rest is kept as its stem end. 64 is the top line, two spaces over the
    // middle. The high A of the lower voice stands at 96 and pushes the rest up to 160; in the
    // last row a rest of the lower voice goes down to -192 under the low C.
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
        // The two chords at the start come first in the list, and whichever is a rest is meant.
        const EngravedChord& rest = chords[chords[0].Item().IsRest() ? 0 : 1];
        EXPECT_EQ(rest.stemEnd, row.y) << row.upper << " over " << row.lower;
    }
}

TEST_F(EngravingTest, RestsOfAnInnerVoiceStandUnderTheHeldNote) {
    // The rest belongs to the third voice and fits between the held notes where it can: under the
    // G at 80 it stands in the middle, under the E at 48 a space lower. An A in the second voice
    // leaves no such gap, and the rest goes back to 64.
    const struct {
        const char* upper;
        const char* lower;
        int y;
    } cases[] = {
        {"g5/1", "c4/1", 0}, {"e5/1", "c4/1", -32}, {"g5/1", "a4/1", 64}, // no room between them
    };
    for (const auto& row : cases) {
        const std::vector<EngravedChord> chords = Engrave(row.upper, row.lower, "c5/4 r/4 c5/2");
        const auto rest = std::ranges::find_if(
            chords, [](const EngravedChord& chord) { return chord.Item().IsRest(); });
        ASSERT_NE(rest, chords.end());
        EXPECT_EQ(rest->stemEnd, row.y) << row.upper << " over " << row.lower;
    }
}

TEST_F(EngravingTest, RestsStandOutsideTheStemsOfTheThirdVoice) {
    for (const char* inner : {"g4/4", "d5/4", "g5/4"}) {
        const std::vector<EngravedChord> chords = Engrave("r/4", "c4/4", inner);
        ASSERT_EQ(chords.size(), 3u);
        const EngravedChord& rest = chords[0];
        // The sign depends on the length of the rest, and its ink reaches below the point it is
        // placed at.
        const Symbol& symbol = styles.GetSymbol(MusicSymbol::Rests + rest.Item().DurationCode());
        // The lower edge of the ink has to clear the tip of the inner stem, which rises with each
        // of the three notes.
        EXPECT_GT(rest.stemEnd + styles.Extents(symbol).bottom, chords[2].stemEnd) << inner;
    }
}

// Nobody wants the warning before the barline; where the staves begin anew the clef is needed.
TEST_F(EngravingTest, AClefThatIsHiddenAtTheEndOfABarIsSeenBehindIt) {
    for (const int bar : {1, 2})
        sketch.Write(0, bar, 1, "c5/1");
    const Stave& stave = sketch.music.GetStaveAt(0);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    // Both clefs stand at the end of a bar and are hidden. The one in bar 0 lies before the music,
    // the one in bar 1 just before the bar where the staves begin below.
    for (const int bar : {0, 1}) { // hidden from the first bar on, it is never seen
        sketch.SetClef(0, StyleIds::ClefBass, bar, kBarEnd);
        Bar& place = *stave.GetBarAt(bar);
        Item* const clef = place.FindItem(TypeCode::Clef, kBarEnd, kBarEnd);
        ASSERT_TRUE(clef);
        clef->Hide(place.Context(EditContext()));
        sketch.Respace();
        // The list is used for both passes, so regions of the first must not be counted in the
        // second.
        regions.Clear();
        // Only the start of the staves at bar 2 is drawn, so a region of the clef can come from
        // nowhere else.
        StaveDrawer(painter, styles).DrawSystemStart({&stave, 200, 0, 900, 2, 2});
        EXPECT_EQ(std::ranges::count(regions, clef, &DrawnRegion::item) > 0, bar == 1) << bar;
    }
}

TEST_F(EngravingTest, ClicksOnAHeadMeanItsNoteWhereverTheStemIs) {
    // Stems on both sides and a chord whose stem passes its upper head give each way in which a
    // stem can cover part of a head.
    sketch.Write(0, 1, 1, "c6/4 a4/4 c5+a5/4 c4/4");
    const DrawnRegionList regions = DrawFirstBar();
    for (const DrawnRegion& head : regions) {
        // Accidentals and later parts, other items and regions that are no rectangles are passed
        // over, which leaves the heads.
        if (!head.IsSelectable() || head.kind >= NoteRestPart::Accidentals ||
            head.item->TypeId() != TypeCode::NoteRest || head.shape != DrawnRegion::Shape::Rect)
            continue;
        // Each column of the head is tried at half its height. The stem's region overlaps the edge
        // of the head, and without a preference for heads the outermost columns would select the
        // stem.
        for (int x = head.left; x < head.right; ++x) {
            const DrawnRegion* const hit = regions.FindRegionAt(x, (head.top + head.bottom) / 2, 8);
            ASSERT_TRUE(hit && hit->item == head.item && hit->kind == head.kind)
                << x - head.left << " of " << head.right - head.left;
        }
    }
}

TEST_F(EngravingTest, ATieLeadsToItsNoteInAnotherVoice) {
    const Bar& bar = sketch.Write(0, 1, 1, "r/2 c5/2");
    sketch.Write(0, 1, 2, "c5/2~");
    const DrawnRegionList regions = DrawFirstBar();
    // The tie belongs to the second voice, but its goal at 512 is in the first. Were only its own
    // voice searched, it would end in the empty space behind its note.
    const DrawnRegion* const end =
        regions.FindRegionOf(bar.FindNoteRestAt(0, 2), NoteRestPart::TieRightEnds);
    const DrawnRegion* const head =
        regions.FindRegionOf(bar.FindNoteRestAt(512, 1), NoteRestPart::Notes);
    ASSERT_TRUE(end && head);
    EXPECT_NEAR(end->right, head->left, 32);
}

// What counts is the pitch and not the spelling: G sharp is tied to A flat, but C is not tied to C
// sharp. In a chord it is enough that one of the notes agrees. A tie without a goal is still drawn
// and ends short of the next note.
TEST_F(EngravingTest, TiesReachOnlyTheirOwnPitch) {
    const struct {
        const char* notes;
        bool reachesNext;
    } cases[] = {
        {"c5/4~ c5/4 r/2", true},       {"g#4/4~ ab4/4 r/2", true},
        {"c5/4~ c4/4 r/2", false},      {"c5/4~ c#5/4 r/2", false},
        {"c5/4~ r/4 r/2", false},       {"c5/16~ d5/16 r/8 r/4 r/2", false},
        {"e5/4~ c5+e5+g5/4 r/2", true},
    };
    for (const auto& row : cases) {
        const Bar& bar = sketch.Write(0, 1, 1, row.notes);
        const NoteRest* const first = bar.FindNoteRestAt(0, 1);
        const DrawnRegionList regions = DrawFirstBar();
        const DrawnRegion* const end = regions.FindRegionOf(first, NoteRestPart::TieRightEnds);
        const DrawnRegion* const next =
            regions.FindRegionOf(bar.FindNoteRestItem(1, 1), NoteRestPart::Notes);
        ASSERT_TRUE(end && next);
        // Less than 8 units between the end of the tie and the next head count as reaching it.
        EXPECT_EQ(next->left - end->right < 8, row.reachesNext) << row.notes;
    }
}

TEST_F(EngravingTest, NoTieLeadsIntoTheNextSong) {
    const Bar& bar = sketch.Write(0, 1, 1, "c5/1~");
    Bar& next = sketch.Write(0, 2, 1, "c5/1");
    const auto endsHere = [&] {
        // The list of regions lives until the end of this expression, so the pointer is compared
        // at once and not kept.
        return DrawFirstBar().FindRegionOf(bar.FindNoteRestAt(0, 1), NoteRestPart::TieRightEnds) !=
               nullptr;
    };
    // The tie goes over into the second bar, so the part drawn with the first bar has no right end
    // yet.
    EXPECT_FALSE(endsHere());
    // The end of a section here and a title at the next bar together make a new song begin. The
    // tie then has to end within its own bar.
    sketch.music.GetScoreBar(1).SetSectionEnd(true, EditContext());
    sketch.music.GetSystemStave()
        .GetBarAt(next.GetIndex())
        ->AddItem(std::make_shared<SystemTextItem>(
            0, StyledString(u"Lullaby", sketch.music.GetHouseStyle().TextStyles().Find(
                                            StyleIds::TextSystemPageAlignedTitle))));
    EXPECT_TRUE(endsHere());
}

TEST_F(EngravingTest, NumbersOfVersesStandBelowEachOther) {
    sketch.Write(0, 1, 1, "c5/1");
    Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    TextStyle* const style =
        sketch.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    const Item* verses[] = {nullptr, nullptr};
    // The verses have words of different width behind their numbers, and each line stands 68 units
    // below the one before: -232 and -300. Centred one by one under the note, they would begin at
    // different places.
    for (int i = 0; i < 2; ++i)
        verses[i] = bar.AddItem(std::make_shared<LyricItem>(
            0, StyledString(i == 0 ? u"1. O" : u"2. Through", style), 0, nullptr, -232 - 68 * i));
    const DrawnRegionList regions = DrawFirstBar();
    const auto leftOf = [&](const Item* verse) {
        int left = INT32_MAX;
        for (const DrawnRegion& region : regions)
            if (region.item == verse) left = std::min<int>(left, region.left);
        return left;
    };
    // A verse without any region would keep the starting value, and two missing ones would look
    // aligned.
    EXPECT_LT(leftOf(verses[0]), INT32_MAX);
    EXPECT_EQ(leftOf(verses[0]), leftOf(verses[1]));
}

TEST_F(EngravingTest, BarsOfABreveHaveItsRest) {
    // The length of the bar decides and not how it is written: 4/2 and 2/1 both last two
    // semibreves. Three semibreves are longer than a breve and have the ordinary bar rest again.
    const struct {
        int top, bottom;
        bool hasBreve;
    } cases[] = {{4, 4, false}, {3, 2, false}, {4, 2, true}, {2, 1, true}, {3, 1, false}};
    for (const auto& row : cases) {
        // The metre is given when a sketch is made, so each row needs its own sketch, painter and
        // styles instead of the fixture's.
        ScoreSketch empty(1, row.top, row.bottom);
        empty.AddBars(1);
        empty.Respace();
        const int right = empty.LayOut(1, 1, 100);
        const Item* const rest =
            empty.music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::BarRest, 0, 0);
        DrawnRegionList regions;
        MusicPainter of{PartSelection(), ScreenPainting};
        const Drawing drawing(of, empty.music, regions);
        const EngravingStyles look(empty.music, PartSelection());
        StaveDrawer(of, look).DrawBars({&empty.music.GetStaveAt(0), 200, 0, right, 1, 1});
        const DrawnRegion* const drawn = regions.FindRegionOf(rest, 0);
        ASSERT_TRUE(drawn);
        constexpr int betweenBoth = 24; // a breve's fills its space, a semibreve's half of it
        // The absolute value is taken, as the sign of the difference depends on which edge is
        // higher.
        EXPECT_EQ(std::abs(drawn->top - drawn->bottom) > betweenBoth, row.hasBreve)
            << row.top << "/" << row.bottom;
    }
}

TEST_F(EngravingTest, TablatureShowsArticulationsToo) {
    constexpr int accent = 4;
    Stave& stave = sketch.music.GetStaveAt(0);
    StaveType* const tablature =
        sketch.music.GetHouseStyle().StaveTypes().Find(StyleIds::StafftypeTab6LuteTrebleDSpanish);
    ASSERT_TRUE(tablature);
    stave.SetInitialStaveType(tablature);
    Bar& bar = sketch.Write(0, 1, 1, "a4/1*");
    Item* const chord = bar.FindItem(TypeCode::NoteRest, 0, 0);
    ASSERT_TRUE(chord);
    // Articulations are bits of a mask, so number 4 is set as 16, while its region below is found
    // by the number itself.
    static_cast<NoteRest*>(chord)->SetArtic(1 << accent, bar.Context(EditContext()));
    const DrawnRegionList regions = DrawFirstBar();
    EXPECT_TRUE(regions.FindRegionOf(chord, NoteRestPart::Articulations + accent));
    // A semibreve has no stem, so this part can exist only for the strokes, which must not vanish
    // with it.
    EXPECT_TRUE(regions.FindRegionOf(chord, NoteRestPart::Stem)) << "the strokes of its tremolo";
}

TEST_F(EngravingTest, TablatureWithoutRhythmsHasSlidesButNoTies) {
    // Without rhythms a tied note has nothing to show, so the tie is dropped. A slide tells the
    // player what to do and stays in both kinds of tablature.
    const struct {
        const WChar* type;
        bool isSlide;
        size_t count;
    } cases[] = {{u"stafftype.tab.6.guitar.rhythms", false, 1},
                 {u"stafftype.tab.6.guitar", false, 0},
                 {u"stafftype.tab.6.guitar", true, 1}};
    for (const auto& row : cases) {
        Stave& stave = sketch.music.GetStaveAt(0);
        stave.SetInitialStaveType(
            sketch.music.GetHouseStyle().StaveTypes().Find(StyleId(row.type)));
        Bar& bar = sketch.Write(0, 1, 1, "a4/2 a4/2");
        // The same call makes a tie or a slide, by its third argument.
        bar.FindNoteRestAt(0, 1)->SetTie(0, true, row.isSlide, bar.Context(EditContext()));
        EXPECT_EQ(PlaceTies(EngraveWritten(0)[0], styles).size(), row.count);
    }
}

TEST_F(EngravingTest, RhythmsOfTablatureStandOutsideTheStave) {
    StaveType& type =
        *sketch.music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar.rhythms"));
    sketch.music.GetStaveAt(0).SetInitialStaveType(&type);
    // The middle of the stave is 0, so its lines reach from -edge to edge and anything beyond
    // stands outside.
    const int edge = type.Height() / 2;
    const std::vector<EngravedChord> alone = Engrave("a4/8| e5/8 g4/4 g:a4/8 c5/4 e4/4");
    // Index 2 is the G, the first crotchet behind two quavers. Its stem is the measure for all
    // others.
    const int crotchet = alone[2].stemEnd;
    EXPECT_LT(crotchet, -edge);
    for (const EngravedChord& chord : alone) {
        EXPECT_TRUE(chord.hasStem);
        if (chord.Item().IsGraceNote()) continue; // shorter
        // Quavers and crotchets end at one height whatever their string, which makes the rhythm
        // readable as a row of its own.
        EXPECT_EQ(chord.stemEnd, crotchet);
        EXPECT_LT(chord.stemStart, -edge);
    }
    const int minim = Engrave("c5/2 c5/2")[0].stemEnd;
    EXPECT_LT(minim, -edge);
    // Stems go down here, so a greater y is a shorter stem. That is how a minim is told from a
    // crotchet where there are no heads.
    EXPECT_GT(minim, crotchet); // shorter
    EXPECT_FALSE(Engrave("c5/1")[0].hasStem);
    EXPECT_LT(Engrave("c5/2* c5/2")[0].stemEnd, crotchet) << "its strokes stand clear of the fret";

    const std::vector<EngravedChord> voices = Engrave("e5/4", "e4/4");
    // With two voices the first has its rhythm above the stave and the second below, so the frets
    // need no shift and stay in one column.
    EXPECT_GT(voices[0].stemEnd, edge);
    EXPECT_LT(voices[1].stemEnd, -edge);
    EXPECT_EQ(voices[0].offset + voices[1].offset, 0);

    // The type belongs to the house style and the stave refers to it, so the change holds for
    // everything engraved from here on.
    type.StemsAboveOrBelowStave = false;
    const EngravedChord atFret = Engrave("a4/4 c5/4 c5/2")[0];
    EXPECT_EQ(atFret.stemEnd, crotchet);
    // The stem now begins at the fret, less than the distance of two lines from it, but still ends
    // in the same row below the stave.
    EXPECT_LT(std::abs(atFret.stemStart - atFret.lowest), type.StaveLineSeparation);
    type.ShowRhythms = false;
    // Without rhythms there are no stems at all, wherever they would have stood.
    EXPECT_FALSE(Engrave("a4/4 c5/4 c5/2")[0].hasStem);
}

} // namespace
