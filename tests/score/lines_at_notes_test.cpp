// Where ties, slurs, slides, tuplets and arpeggios stand.
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/tie_placement.h"
#include "score/engraving_fixture.h"
#include "score/housestyle/default_noteheads.h"
#include "score/housestyle/note_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/line_kinds.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/lines/slur_mid_point.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/clef.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/system_stave.h"
#include "support/drawing.h"
#include "support/score_sketch.h"
#include <climits>

namespace {

TEST_F(EngravingTest, TiesCurveAwayFromTheStems) {
    // Gives one sign for each tie, beginning with the lowest note: ^ for a tie above, v for one
    // below. With a lower voice, it looks at the chord of that voice, which Engrave returns
    // second.
    const auto sides = [&](const char* upper, const char* lower = "") {
        const std::vector<EngravedChord> chords = Engrave(upper, lower);
        std::string above;
        for (const PlacedTie& tie : PlaceTies(chords[lower[0] ? 1 : 0], styles))
            above += tie.above ? '^' : 'v';
        return above;
    };
    // The stem of e4 points up and its tie goes below; e5 is the reverse. In a chord the ties
    // part, and the middle one follows the side away from the stem.
    EXPECT_EQ(sides("e4/4~"), "v");
    EXPECT_EQ(sides("e5/4~"), "^");
    EXPECT_EQ(sides("c5+e5+g5/4~"), "v^^");
    EXPECT_EQ(sides("c4+e4+g4/4~"), "vv^");
    // The same chord alone gave "vv^". Below another voice its top tie may no longer curve up into
    // that voice.
    EXPECT_EQ(sides("e5/4", "c4+e4+g4/4~"), "vvv");
    // Behind the dots.
    const std::vector<EngravedChord> dotted = Engrave("e4/4.~");
    EXPECT_GT(PlaceTies(dotted[0], styles)[0].start, dotted[0].dotsX);
}

TEST_F(EngravingTest, TiesOfChordsFollowTheirRules) {
    // The rules belong to the sketch and stay changed, so each check below also runs under the
    // settings made before it. The helpers engrave the notes afresh at each call and so see the
    // latest ones.
    MusicOptions& rules = sketch.music.GetEngravingRules();
    const EditContext edit;
    const auto place = [&](const char* notes) { return PlaceTies(Engrave(notes)[0], styles); };
    const auto starts = [&] {
        std::vector<int> x;
        for (const PlacedTie& tie : place("c4+e4+g4/4~"))
            x.push_back(tie.start);
        return x;
    };
    // Without alignment the ties start at different places; with it, all three share the start of
    // the first.
    EXPECT_NE(starts()[0], starts()[1]);
    rules.SetTiesInChordsAlignLeft(true, edit);
    EXPECT_EQ(starts(), std::vector(3, starts()[0]));

    // A head left of the stem stands before the others in the next chord, too.
    EXPECT_GT(place("c5+d5/4~")[0].endGap, Engrave("c5+d5/4~")[0].layout.headWidth);

    // Those of a cluster have a space each.
    const auto distance = [&] {
        // The distance between the two lowest ties of four neighbouring notes. It shrinks once the
        // ties need no longer have a space each.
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
    // Here the tie runs from the right edge of the head to the next head, with the same gap at
    // either end and no regard for stem or height.
    EXPECT_EQ(tie.start, Engrave("e4/4~")[0].layout.headWidth + rules.GetNoteTieGap());
    EXPECT_EQ(tie.endGap, rules.GetNoteTieGap());
}

TEST_F(EngravingTest, SignsStandOutsideTies) {
    // The sign of the second chord, where the tie arrives. Heights grow upwards, so "outside"
    // means greater above the note and smaller below it.
    const auto heightOfAccent = [&](const char* notes) {
        return Engrave(notes)[1].articulations.signs.at(0).y;
    };
    // The same note with and without a tie: above g5 the accent must rise, below e4 it must sink.
    EXPECT_GT(heightOfAccent("g5/4~ g5/4!5"), heightOfAccent("g5/4 g5/4!5"));
    EXPECT_LT(heightOfAccent("e4/4~ e4/4!5"), heightOfAccent("e4/4 e4/4!5"));
}

TEST_F(EngravingTest, ANarrowHeadStandsInTheMiddleOfAChordWithoutAStem) {
    sketch.Write(0, 1, 1, "e4+a4/1");
    const Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    auto& chord = *static_cast<NoteRest*>(bar.FindItem(TypeCode::NoteRest, 0, 0));
    // The note is changed as a copy and put back with ReplaceNote, so the chord learns of its new
    // head.
    Note harmonic = chord.Notes()[1];
    harmonic.SetNoteStyle(static_cast<uint8_t>(Notehead::Harmonic));
    chord.ReplaceNote(1, harmonic, BarEditContext(EditContext(), 1));
    sketch.Respace();
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    StaveDrawer(painter, styles)
        .DrawBars({&sketch.music.GetStaveAt(0), 200, 0, sketch.LayOut(1, 1, 100), 1, 1});
    int centres[2] = {};
    // For a chord, the kinds from 0 up are the heads of its notes, counted from the lowest. With
    // two notes, 0 and 1 are the ones to compare.
    for (const DrawnRegion& region : regions)
        if (region.item == &chord && region.kind < 2)
            centres[region.kind] = (region.left + region.right) / 2;
    // Two heads that were never found would both have their centre at 0 and pass the comparison
    // below.
    EXPECT_GT(centres[0], 0);
    EXPECT_NEAR(centres[0], centres[1], 1);
}

// They break off before it, and at none that the view leaves out.
TEST_F(EngravingTest, TiesFollowTheirNoteBehindANewClef) {
    sketch.Write(0, 1, 1, "e4/2~ e4/2");
    // Gives the system notes at 256 too, where the alto clef stands and the upper stave has no
    // note of its own.
    sketch.Write(1, 1, 1, "e4/4 e4/4 e4/2");
    sketch.SetClef(0, StyleIds::ClefAlto, 1, 256);
    Item* const ofAPart =
        sketch.music.GetStaveAt(0).GetBarAt(1)->FindItem(TypeCode::Clef, 256, 256);
    // The default EditContext means the full score, so it is this view that leaves the alto clef
    // out. The tie must run past it without a break.
    static_cast<Clef*>(ofAPart)->SetEnabledInPart(false, BarEditContext(EditContext(), 1));
    sketch.SetClef(0, StyleIds::ClefBass, 1, 512);
    sketch.Respace();
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    const int right = sketch.LayOut(1, 1, 100);
    constexpr int middle = 200;
    StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), middle, 0, right, 1, 1});
    const Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    const Item& clef = *bar.FindItem(TypeCode::Clef, 512, 512);
    // The column of position 512 plus the shift of the clef itself, which stands left of the note
    // there.
    const int clefX =
        bar.GetSpacing().GetXForPosition(kFullScore, 512, true) + clef.GetDx(PartSelection());
    int lowest = INT16_MAX;
    int highest = 0;
    int endBeforeClef = 0;
    for (const DrawnRegion& region : regions) {
        if (region.kind != NoteRestPart::TieMiddles) continue;
        lowest = std::min<int>({lowest, region.top, region.bottom});
        highest = std::max<int>({highest, region.top, region.bottom});
        // Each piece must lie wholly on one side of the clef; one that crossed it would end right
        // of clefX and begin left of it.
        EXPECT_TRUE(region.right <= clefX || region.left > clefX);
        if (region.right <= clefX) endBeforeClef = std::max<int>(endBeforeClef, region.right);
    }
    constexpr int gap = 16;
    // Were the tie broken off at the hidden clef as well, nothing would reach this far unless a
    // further piece were drawn at the wrong height, which the two checks below would show.
    EXPECT_NEAR(endBeforeClef, clefX, gap);
    constexpr int besideHead = 48;
    EXPECT_NEAR(lowest, middle - 4 * 16, besideHead);  // the lowest line of the treble clef
    // A step is 16 units. E 4 is four steps below the middle line in the treble clef and eight
    // above it in the bass clef, so the heights are 200 - 64 = 136 and 200 + 128 = 328.
    EXPECT_NEAR(highest, middle + 8 * 16, besideHead); // above the bass clef
}

// A tie over the end of a system is drawn on both.
TEST_F(EngravingTest, TiesRunOnInTheNextSystem) {
    sketch.Write(0, 1, 1, "c5/2 e5/2~");
    sketch.Write(0, 2, 1, "e5/2 c5/2");
    sketch.Respace();
    const Stave& stave = sketch.music.GetStaveAt(0);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    // Each bar is laid out as a system of its own, which cuts the tie at the barline.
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
        // In the first system the tie leaves the note at 512; in the second it arrives at the one
        // at 0.
        const int noteX =
            stave.GetBarAt(bar)->GetSpacing().GetXForPosition(kFullScore, bar == 1 ? 512 : 0, true);
        EXPECT_GT(tieLeft, bar == 1 ? noteX : 90) << bar;
        // The first half runs to the right edge of its system, the second to its note, with 24
        // units of room for gaps.
        EXPECT_NEAR(tieRight, bar == 1 ? right : noteX, 24) << bar;
    }
}

// The second time, the music comes from the same note.
TEST_F(EngravingTest, TiesGoOnIntoLaterEndings) {
    sketch.Write(0, 1, 1, "c5/2 e5/2~");
    sketch.Write(0, 2, 1, "e5/1");
    sketch.Write(0, 3, 1, "e5/1");
    for (const uint8_t pass : {1, 2}) {
        const auto ending = std::make_shared<RepeatTimeLine>(kBarStart, kWholeNote);
        // The endings stand on the system stave: pass 1 over bar 2, pass 2 over bar 3.
        sketch.music.GetSystemStave().GetBarAt(1 + pass)->AddItem(ending);
        ending->SetPlayTimes(pass, BarEditContext(EditContext(), 1 + pass));
    }
    const Stave& stave = sketch.music.GetStaveAt(0);
    for (const bool isSameNote : {true, false}) {
        // Bar 3 is written anew in each round. With f5 the tied e5 has nothing to go on to, so no
        // tie may appear there.
        sketch.Write(0, 3, 1, isSameNote ? "e5/1" : "f5/1");
        sketch.Respace();
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions);
        const int right = sketch.LayOut(1, 3, 100);
        StaveDrawer(painter, styles).DrawBars({&stave, 200, 0, right, 1, 3});
        const int start = stave.GetBarAt(3)->GetSpacing().GetLayout(kFullScore).x;
        const bool hasTie = std::any_of(regions.begin(), regions.end(), [&](const auto& region) {
            // Looks for a tie that starts no more than 24 before bar 3, so that the ordinary one
            // from bar 1 into bar 2 does not count.
            return region.kind == NoteRestPart::TieMiddles && region.left >= start - 24;
        });
        EXPECT_EQ(hasTie, isSameNote);
    }
}

// They shift grace notes as the notes behind those.
TEST_F(EngravingTest, OctaveLinesBeginAndEndBeforeGraceNotes) {
    const Bar& bar = sketch.Write(0, 1, 1, "c5/4 g:d6/8 c6/4 c6/4 g:d5/8 c5/4");
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    // From 256 to 768: it begins at the note behind the first grace note and ends where the second
    // one stands before its note.
    const Item* const line = sketch.music.GetStaveAt(0).GetBarAt(1)->AddItem(
        std::make_shared<OctavaLine>(int16_t{256}, 1, 512, style));
    const DrawnRegionList regions = DrawFirstBar();
    const auto find = [&](const Item* item) {
        // Serves as a pair here: x is the left edge and y the right edge of what was drawn for the
        // item.
        PagePoint sides{INT_MAX, INT_MIN};
        for (const DrawnRegion& region : regions)
            if (region.item == item)
                sides = {std::min<int>(sides.x, region.left), std::max<int>(sides.y, region.right)};
        return sides;
    };
    std::vector<const Item*> graceNotes;
    for (const Item* const item : bar.Items())
        if (IsGraceNote(*item)) graceNotes.push_back(item);
    ASSERT_EQ(graceNotes.size(), 2u);
    EXPECT_LE(find(line).x, find(graceNotes[0]).x);
    // The second grace note already sounds as written, so the line must end before its left edge.
    EXPECT_LE(find(line).y, find(graceNotes[1]).x);
}

TEST_F(EngravingTest, OctaveLinesBeginBeforeGraceNotesThatFollowAHiddenNote) {
    Bar& bar = sketch.Write(0, 1, 1, "c5/4 c6/16 g:d6/8 g:e6/8 g:d6/8 c6/2 r/8.");
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    const Item* const line = sketch.music.GetStaveAt(0).GetBarAt(1)->AddItem(
        std::make_shared<OctavaLine>(int16_t{256}, 1, 512, style));
    // The line starts at 256 with this note. Hidden, it offers no head to start from, and the
    // grace notes that follow it must still be covered.
    bar.FindNoteRestAt(256, 1)->Hide(bar.Context(EditContext()));
    const DrawnRegionList regions = DrawFirstBar();
    const auto leftOf = [&](const Item& item) {
        // An item without a region keeps INT_MAX, so a line that was not drawn fails the
        // comparison below.
        int left = INT_MAX;
        for (const DrawnRegion& region : regions)
            if (region.item == &item) left = std::min<int>(left, region.left);
        return left;
    };
    for (const Item* const item : bar.Items())
        if (IsGraceNote(*item)) {
            EXPECT_LE(leftOf(*line), leftOf(*item));
        }
}

TEST_F(EngravingTest, SlidesGoFromHeadToHead) {
    const struct {
        const char* notes;
        int lowest, highest; // from the middle of the stave
    } cases[] = {{"a4/2 f5/2", -16, 4 * 16},
                 {"f5/2 f#5/2", 4 * 16 - 14, 4 * 16 + 14}}; // or the stave line would hide it
    constexpr int middle = 200;
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    for (const auto& row : cases) {
        const Bar& bar = sketch.Write(0, 1, 1, row.notes);
        auto& first = static_cast<NoteRest&>(*bar.Items().At(0));
        // A slide is kept as a tie of its first note and drawn under the same kind of region,
        // TieMiddles.
        first.SetTie(0, true, true, bar.Context(EditContext()));
        sketch.Respace();
        const int right = sketch.LayOut(1, 1, 100);
        regions.Clear();
        StaveDrawer(painter, styles)
            .DrawBars({&sketch.music.GetStaveAt(0), middle, 50, right, 1, 1});
        const DrawnRegion* const slide = regions.FindRegionOf(&first, NoteRestPart::TieMiddles);
        ASSERT_TRUE(slide) << row.notes;
        // Heights count from the middle line, 16 to a step: a4 lies one step below it and f5 four
        // above. The two notes on the line of f5 get a slope of 14 either way.
        EXPECT_EQ(slide->top, middle + row.lowest) << row.notes;
        EXPECT_EQ(slide->bottom, middle + row.highest) << row.notes;
        const DrawnRegion* const sharp =
            regions.FindRegionOf(bar.Items().At(1), NoteRestPart::Accidentals);
        // Where the second note has a sharp, the slide must stop before that sign and not run
        // through it to the head.
        EXPECT_LT(slide->right, sharp ? sharp->left : right);
    }
}

TEST_F(EngravingTest, TupletsStandAtTheirBeam) {
    // Three triplets of 256 and two quavers make 1024. The beam of the last triplet is carried on
    // over both quavers behind it.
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
    // Side and bracket are settled by drawing, so these questions make sense after DrawBars and
    // answer for the latest one.
    EXPECT_FALSE(tuplets[0]->IsPlacedAbove()); // its stems point down
    EXPECT_FALSE(tuplets[0]->ShowsBracket());
    EXPECT_TRUE(tuplets[1]->IsPlacedAbove()); // a rest breaks the beam
    EXPECT_TRUE(tuplets[1]->ShowsBracket());
    EXPECT_TRUE(tuplets[2]->ShowsBracket()); // the beam goes on: which notes does it mean?

    // The first note vanishes from the full score, so the beam no longer covers the whole triplet
    // and a bracket must show where it begins.
    bar.FindNoteRestAt(0, 1)->SetVisibility(ItemVisibility::PartsOnly, bar.Context(EditContext()));
    StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 0, 0, 1000, 1, 1});
    EXPECT_TRUE(tuplets[0]->ShowsBracket()) << "the beam begins later";
}

TEST_F(EngravingTest, TupletsOfTwoVoicesStandOnTheirOwnSides) {
    // The second triplet consists of rests and has no stems to go by, so its voice must decide the
    // side.
    const char* const notes = "{3:2 c5/8 r/8 e5/8 } {3:2 r/4 r/4 r/4 } r/4";
    sketch.Write(0, 1, 1, notes);
    // Both voices get the same text in the same bar, which leaves the voice as the one difference
    // between the tuplets.
    Bar& bar = sketch.Write(0, 1, 2, notes);
    DrawFirstBar();
    for (const Item* item : bar.Items()) {
        if (item->TypeId() != TypeCode::Tuplet) continue;
        EXPECT_EQ(static_cast<const Tuplet*>(item)->IsPlacedAbove(), item->Voices() == 1)
            << item->Position();
    }
}

TEST_F(EngravingTest, TupletsOfVisitorsStandAtTheirStems) {
    sketch.Write(0, 1, 1, "c6/1");
    // The triplet belongs to the lower stave but is shown on the upper one, under c6.
    const Bar& bar = sketch.Write(1, 1, 1, "{3:2 c4/4< e4/8< } c3/4 c3/2");
    DrawStaves(1, 1);
    const auto* const tuplet = As<Tuplet>(bar.FindItem(TypeCode::Tuplet, 0, 0));
    ASSERT_TRUE(tuplet && tuplet->ShowsBracket());
    // The visitors are the lower voice there, so their bracket goes below, away from c6.
    EXPECT_FALSE(tuplet->IsPlacedAbove());
}

// The stems of the later notes come from the side where the number stands.
TEST_F(EngravingTest, NumbersAtBeamsBetweenStavesKeepOffTheStems) {
    // Six notes share 256, so the fourth, the first one shown on the upper stave, stands at 128.
    const Bar& bar =
        sketch.Write(1, 1, 1, "{6:4 c4/16= f4/16- a4/16- c4/16-< f4/16-< a4/16-< } c4/4= c4/2");
    const DrawnRegionList regions = DrawStaves(1, 1);
    const DrawnRegion* const number = regions.FindRegionOf(bar.FindItem(TypeCode::Tuplet, 0, 0));
    const DrawnRegion* const stem =
        regions.FindRegionOf(bar.FindNoteRestAt(128, 1), NoteRestPart::Stem);
    ASSERT_TRUE(number && stem);
    // The number must end before the middle of that stem, as the stem crosses the place where the
    // number stands.
    EXPECT_LT(number->right, (stem->left + stem->right) / 2);
}

// To the stave that shows it.
TEST_F(EngravingTest, GlissandiIntoTheNextSystemPointToTheirNote) {
    const struct {
        const char* from;
        const char* to;
        bool endsAbove;
    } cases[] = {
        {"r/2. c4/4", "g4/1<", true}, {"r/2. g4/4<", "c4/1", false}, {"r/2. g4/4<", "c4/1<", true}};
    LineStyle& style =
        *sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffGlissStraight);
    for (const auto& row : cases) {
        Bar& bar = sketch.Write(1, 1, 1, row.from);
        sketch.Write(1, 2, 1, row.to);
        // Begins at 768 and lasts 256, so it ends with bar 1, at the first note of bar 2.
        Item* const line = bar.AddItem(MakeLine(style, {768, 1, 256, {}, {}}));
        AimAtItsNotes(*line, EditContext());
        // Draws bar 1 alone. The target lies in the next system, and the end to look at is the one
        // where the line breaks off.
        const DrawnRegionList regions = DrawStaves(1, 1);
        const DrawnRegion* const end = regions.FindRegionOf(line, Line::BreakEndHandle);
        ASSERT_TRUE(end);
        // The height halfway between the two staves decides to which one the end belongs.
        EXPECT_EQ(end->top > kTopStave - kStaveBelow / 2, row.endsAbove)
            << row.from << " to " << row.to;
        // Taken out again, so that the next row has no line but its own in this bar.
        bar.DeleteItemNoUndo(*line);
    }
}

TEST_F(EngravingTest, TupletsKeepAwayFromTheNotesOfTheOtherHand) {
    // The stave column says to which stave the tuplet belongs, not where its notes are shown.
    const struct {
        const char* upper;
        const char* lower;
        int stave; // of the tuplet
        bool isAbove;
    } cases[] = {
        {"c6/1", "{3:2 c4/4< e4/4< g4/4< } c4/2", 1, false},
        {"c6/1", "{3:2 c4/4 e4/4 g4/4< } c4/2", 1, false},       // from stave to stave: at home
        {"", "{3:2 c4/4< e4/4< g4/4< } c4/2", 1, false},         // which has a bar rest
        {"a5/2> a5/2>", "{3:2 c5/4 d5/4 e5/4 } c5/2", 1, false}, // under visitors
        {"{3:2 c5/4 c4/4> c5/4 } c5/2", "c3/1", 0, true},
    };
    // Bar 1 of both staves is rewritten for each row; an empty text leaves the upper stave with
    // its bar rest.
    for (const auto& row : cases) {
        SCOPED_TRACE(row.lower);
        sketch.Write(0, 1, 1, row.upper);
        sketch.Write(1, 1, 1, row.lower);
        DrawStaves(1, 1);
        const Item* const tuplet =
            sketch.music.GetStaveAt(row.stave).GetBarAt(1)->FindItem(TypeCode::Tuplet, 0, 0);
        EXPECT_EQ(static_cast<const Tuplet*>(tuplet)->IsPlacedAbove(), row.isAbove);
    }
}

TEST_F(EngravingTest, BracketsOverTheNextStaveStandOutsideItsNotes) {
    const Bar& upper = sketch.Write(0, 1, 1, "c6/4 e6/4 c6/2");
    sketch.Write(1, 1, 1, "{3:2 c4/4 e4/4< g4/4< } c4/2");
    const Bar& lower = sketch.Write(1, 1, 2, "a3/1"); // keeps the tuplet above
    const DrawnRegionList regions = DrawStaves(1, 1);
    // The head of e6, the highest note within the tuplet's span, which runs from 0 to 512.
    const DrawnRegion* const high = regions.FindRegionOf(upper.FindNoteRestAt(256, 1), 0);
    const Item* const tuplet = lower.FindItem(TypeCode::Tuplet, 0, 0);
    ASSERT_TRUE(high && static_cast<const Tuplet*>(tuplet)->IsPlacedAbove());
    for (const DrawnRegion& region : regions) {
        if (region.item != tuplet) continue;
        // Takes the higher of the two edges, whichever way round a piece of the bracket was
        // recorded.
        EXPECT_GT(std::max(region.top, region.bottom), high->top);
    }
}

TEST_F(EngravingTest, NumbersAtBeamsBetweenStavesStandInNoStave) {
    // The notes of the lower stave are so high that the beam lies at the upper one.
    sketch.Write(1, 1, 1, "{3:2 c5/8=< e6/8- e6/8- } c4/4 c4/2");
    const DrawnRegionList regions = DrawStaves(1, 1);
    const Item* const tuplet =
        sketch.music.GetStaveAt(1).GetBarAt(1)->FindItem(TypeCode::Tuplet, 0, 0);
    // From the middle line to the outer line of a stave: four steps of 16.
    constexpr int half = 64;
    int numbers = 0;
    for (const DrawnRegion& region : regions) {
        if (region.item != tuplet) continue;
        ++numbers;
        // Even the top of the number must not rise above the lowest line of the upper stave.
        EXPECT_LE(region.top, kTopStave - half);
    }
    // Without this, a tuplet that drew nothing would pass the loop.
    EXPECT_GT(numbers, 0);
}

TEST_F(EngravingTest, SlursAndBracketsLeadOverAccidentals) {
    Bar& bar = sketch.Write(0, 1, 1, "{3:2 b4/4 ab5/4 b4/4 } f5/8 g5/8 gb5/8 f5/8");
    // Lasts from f5 at 512 to the last note at 896, with the g flat at 768 beneath it.
    const auto slur = std::make_shared<Slur>(
        512, 1, 384, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp), 0,
        0, 0, 0, Slur::Magnetic::Yes);
    slur->AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
    bar.AddItem(slur);
    const DrawnRegionList regions = DrawFirstBar();
    // The flats and what passes over them: the a flat is the second of three notes in 512, hence
    // 170.
    const std::pair<int, int> flats[] = {{170, TypeCode::Tuplet}, {768, TypeCode::Slur}};
    for (const auto& [position, over] : flats) {
        const DrawnRegion* const flat =
            regions.FindRegionOf(bar.FindNoteRestAt(position, 1), NoteRestPart::Accidentals);
        ASSERT_TRUE(flat);
        // The lowest edge of the pieces that share some width with the flat. Pieces further along
        // may lie lower without touching it.
        int lowest = INT_MAX;
        for (const DrawnRegion& region : regions)
            if (region.item->TypeId() == over && region.left < flat->right &&
                region.right > flat->left)
                lowest = std::min<int>({lowest, region.top, region.bottom});
        EXPECT_GT(lowest, flat->top) << position;
        // INT_MAX is left when no piece passes over the flat, and it would satisfy the check
        // above.
        EXPECT_LT(lowest, INT_MAX) << position;
    }
}

// Stems all go down there, of a lone voice too.
TEST_F(EngravingTest, TupletsStandOutsideKeysAndGraceNotesBetweenTheirNotes) {
    // The same triplet with something high behind its first note: a key at 170 in the first round,
    // a grace note in the second.
    for (const bool isKey : {true, false}) {
        Bar& bar = sketch.Write(
            0, 1, 1, isKey ? "{3:2 c5/4 c5/4 c5/4 } c5/2" : "{3:2 c5/4 g:d6/8 c5/4 c5/4 } c5/2");
        const auto key = std::make_shared<KeySignature>(4, true, int16_t{170});
        if (isKey) bar.AddItem(key);
        // The key was added straight to the bar, so the states worked out from bar 1 on have to be
        // found again.
        sketch.music.GetStaveAt(0).InvalidateStates(1);
        const DrawnRegionList regions = DrawFirstBar();
        int highest = INT_MIN;
        int number = INT_MAX;
        for (const DrawnRegion& region : regions) {
            // A region may belong to something that is no Item, hence the cast with a test.
            const auto* const item = dynamic_cast<const Item*>(region.item);
            if (!item) continue;
            if (item == key.get() || IsGraceNote(*item))
                highest = std::max<int>(highest, region.top);
            // Of the regions of a tuplet, the rectangle is its number; its middle is compared.
            if (item->TypeId() == TypeCode::Tuplet && region.shape == DrawnRegion::Shape::Rect)
                number = (region.top + region.bottom) / 2;
        }
        // Fails if neither key nor grace note was drawn, as INT_MIN is then left.
        EXPECT_GT(highest, 0);
        EXPECT_GT(number, highest);
        EXPECT_LT(number, INT_MAX);
        // The second round writes new notes into the same bar and must not find the key there.
        if (isKey) bar.DeleteItemNoUndo(*key);
    }
}

TEST_F(EngravingTest, TupletsFollowTheStemsOfTheirStaveType) {
    // By the usual rule the a4 would favour a stem up; the stave type turns the whole voice down,
    // and the tuplet must go along to the lower side.
    sketch.music.GetStaveAt(0).GetInitialStaveType()->Stems = StaveType::AllVoice1StemsDown;
    Bar& bar = sketch.Write(0, 1, 1, "{3:2 a4/8 b4/8 c5/8 } r/4 r/2");
    DrawFirstBar();
    const Item* const tuplet = bar.FindItem(TypeCode::Tuplet, 0, 0);
    ASSERT_TRUE(tuplet);
    EXPECT_FALSE(static_cast<const Tuplet*>(tuplet)->IsPlacedAbove());
    // The beam joins exactly the notes of the tuplet, so the number is enough.
    EXPECT_FALSE(static_cast<const Tuplet*>(tuplet)->ShowsBracket());
}

TEST_F(EngravingTest, ATupletStandsOutsideTheOneWithinIt) {
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    Bar& bar = sketch.Write(0, 1, 1, "{3:2 c5/4 c5/4 c5/4 } c5/2");
    auto* const whole = static_cast<Tuplet*>(bar.FindItem(TypeCode::Tuplet, 0, 0));
    // A copy of the outer tuplet, moved to its middle third: 170 long from 170. It keeps the other
    // settings, so the nesting alone can set the two apart.
    const auto within = std::make_shared<Tuplet>(*whole);
    within->StorePosition(170);
    within->StoreLength(170);
    bar.AddItem(within);
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    // Draws afresh each time and finds the tuplet by its address, as both have the same type.
    const auto draw = [&](const Tuplet& tuplet) {
        regions.Clear();
        StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 200, 0, right, 1, 1});
        PagePoint corner{INT_MIN, INT_MIN}; // top right
        for (const DrawnRegion& region : regions)
            if (region.item == &tuplet)
                corner = {std::max<int>(corner.x, region.right),
                          std::max<int>(corner.y, region.top)};
        return corner;
    };
    const PagePoint outer = draw(*whole);
    // The outer one must clear the inner one by at least a step of 16.
    EXPECT_GE(outer.y, draw(*within).y + 16);
    // It lasts as long as its time: up to the next note.
    whole->SetFixedSpan(true, bar.Context(EditContext()));
    // The bracket usually ends with its last note. With a fixed span it runs on towards the note
    // at 512, at least 20 units further.
    EXPECT_GT(draw(*whole).x, outer.x + 20);
}

TEST_F(EngravingTest, BracketsOfTupletsStandOutsideTheirSlurs) {
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    Bar& bar = sketch.Write(0, 1, 1, "{3:2 c5/4 e5/4 c5/4 } c5/2");
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    // Draws the bar and returns the highest lower edge among the regions of one type, so for a
    // bracket it tells how far up its underside lies.
    const auto heightOf = [&](int type) {
        regions.Clear();
        StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 200, 0, right, 1, 1});
        int height = 0;
        for (const DrawnRegion& region : regions)
            if (region.item->TypeId() == type) height = std::max<int>(height, region.bottom);
        return height;
    };
    // Measured before the slur goes in, as the height to compare with.
    const int alone = heightOf(TypeCode::Tuplet);
    // Lasts up to the third note, so it spans the same notes as the bracket.
    bar.AddItem(std::make_shared<Slur>(
        0, 1, 340, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp), 0, 0,
        0, 0, Slur::Magnetic::Yes));
    EXPECT_GT(heightOf(TypeCode::Tuplet), alone);
    // It is not enough that the bracket rose: more than 8 units must stay free above the slur.
    EXPECT_GT(heightOf(TypeCode::Tuplet), heightOf(TypeCode::Slur) + 8);
}

// To its first note.
TEST_F(EngravingTest, SlursAndHeldSyllablesReachTheNextSystem) {
    Bar& first = sketch.Write(0, 1, 1, "c5/2 e5/2");
    sketch.Write(0, 2, 1, "e5/1");
    // The syllable is sung on the first note and held over the next two, the last of which is in
    // bar 2.
    sketch.Sing(0, 1, u"la _ _");
    // Begins at 512 and lasts 512, so its end is position 0 of bar 2.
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
            // The rightmost point drawn for the item in this system; it stays 0 if the item is
            // missing there, which fails the first check.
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
    // The a5 carries sign 4, an accent, and sign 12, a pause; the slur has to pass between them.
    sketch.Write(0, 1, 1, "g5/2 a5/2!4!12");
    sketch.Respace();
    sketch.LayOut(1, 1, 0);
    const Stave& stave = sketch.music.GetStaveAt(0);
    painter.AttachMusic(&sketch.music);
    // Done by hand instead of through StaveDrawer, to get at the signs and the curve before they
    // are painted.
    NoteEngraver notes(painter, styles);
    DrawnStaveState state(stave.GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart));
    // Has to be set before the items are drawn: the chords then gather in the engraver, and Place
    // puts them in order once the bar is complete.
    state.SetNoteEngraver(&notes);
    for (const Item* item : stave.GetBarAt(1)->Items())
        item->DrawOnStave(item->Position(), painter, state);
    notes.Place();
    LinesInProgress lines;
    lines.BeginSystem({0, 1024, 0, 1024, 0});
    const Slur slur(0, 1, 512, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes);
    lines.Add(slur, 0);
    // The order matters. The lines must know the notes and their signs before the pauses can be
    // pushed outside them, and the ends are asked for last.
    notes.HandOverTo(lines);
    notes.KeepPausesOutside(lines);
    const auto ends = lines.FindSlurEnds(PartSelection(), styles.Rules());
    ASSERT_EQ(ends.size(), 2u);
    // The last point of the curve at the second end, over a5.
    const int end = ends[1].curve.back().y;
    for (const ArticulationSign& sign : notes.Chords()[1].articulations.signs) {
        // The accent lies within the slur, so its outer edge is compared; the pause lies outside,
        // so its own height must be beyond the end.
        if (sign.bit == accent)
            EXPECT_GT(end, sign.outerEdge);
        else
            EXPECT_GT(sign.y, end);
    }
}

TEST_F(EngravingTest, SlursOfBothVoicesStayWithinTheirPauses) {
    constexpr int fermata = 12;
    sketch.Write(0, 1, 1, "e5/4!12 g5/4 e5/2");
    Bar& bar = sketch.Write(0, 1, 2, "c5/4!12 f4/4 c5/2");
    LineStyle* const style =
        sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp);
    // Both slurs have the same style and span, from 0 to 512; the voice decides the side on which
    // each one lies.
    for (const uint8_t voice : {1, 2})
        bar.AddItem(std::make_shared<Slur>(0, voice, 512, style, 0, 0, 0, 0, Slur::Magnetic::Yes));
    sketch.Respace();
    const int right = sketch.LayOut(1, 1, 100);
    DrawnRegionList regions;
    constexpr int unitsPerPixel = 2; // all of it is seen
    const Drawing drawing(painter, sketch.music, regions, unitsPerPixel);
    StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), 400, 0, right, 1, 1});
    for (const uint8_t voice : {1, 2}) {
        // Each sign has a kind of its own, counted from Articulations by its number.
        const DrawnRegion* const pause = regions.FindRegionOf(
            bar.FindNoteRestAt(0, voice), NoteRestPart::Articulations + fermata);
        ASSERT_TRUE(pause);
        int pieces = 0;
        for (const DrawnRegion& region : regions) {
            const bool isSlur = region.item->TypeId() == TypeCode::Slur &&
                                static_cast<const Item*>(region.item)->SharesVoice(voice);
            // Leaves out the pieces that begin right of the pause, where the slur may swing as
            // high as it likes.
            if (!isSlur || region.left >= pause->right) continue;
            ++pieces;
            // Voice 1 has its pause above and the slur below it; for voice 2 it is the other way
            // round.
            EXPECT_TRUE(voice == 1 ? region.top < pause->bottom : region.bottom > pause->top);
        }
        EXPECT_GT(pieces, 0);
    }
}

TEST_F(EngravingTest, ArpeggiosReachTheNextStaveAndCanBeMovedThere) {
    sketch.Write(0, 1, 1, "c5+e5/1");
    sketch.Write(1, 1, 1, "c5+e5/1");
    sketch.Respace();
    sketch.LayOut(1, 1, 100);
    // The last two numbers move the ends: -350 takes the lower one far down, 60 is the shift of
    // the upper one, read below as GetRhDy.
    const auto arpeggio = std::make_shared<ArpeggioLine>(
        0, 1, sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffArpeggio), 0, -350,
        60);
    sketch.music.GetStaveAt(0).GetBarAt(1)->AddItem(arpeggio);
    constexpr int origin = 390;
    constexpr int stavesApart = 200;
    // Draws the arpeggio into fresh regions and returns its lowest point from the middle of its
    // own stave, so a negative result lies below it.
    const auto findBottom = [&] {
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions);
        painter.SetYOrigin(origin, 0);
        DrawnStaveState state(
            sketch.music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart));
        LinesInProgress lines;
        lines.BeginSystem({0, 1024, 0, 900, 0});
        // No stave above, and the next one 200 lower. Without this neighbour the line would not
        // know how far apart the two are.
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
    // Deeper than the middle of the lower stave, so the line does reach into it.
    EXPECT_LT(before, -stavesApart);
    const BarEditContext edit(EditContext(), 1);
    MoveArpeggioEnd(*arpeggio, false, 40, edit);
    // A drag of 40 must move the drawn end by 40, also on the other stave.
    EXPECT_NEAR(findBottom(), before + 40, 2);
    MoveArpeggioEnd(*arpeggio, true, 40, edit); // on its own stave
    // 60 from the start and 40 from the move.
    EXPECT_EQ(arpeggio->GetRhDy(PartSelection()), 100);
}

// One of the two staves is small.
TEST_F(EngravingTest, ArpeggiosOfVisitorsAreAsHighAsTheirChords) {
    LineStyle& style = *sketch.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffArpeggio);
    // A chord of the lower stave that is shown on the upper one.
    Bar& bar = sketch.Write(1, 1, 1, "g3+b3+d4/1<");
    Item* const line = bar.AddItem(MakeLine(style, {0, 1, 0, {}, {}}));
    AimAtItsNotes(*line, EditContext());
    for (const int small : {0, 1}) {
        // In each round one stave is small and the other full size, so the size of either stave
        // taken by mistake would show.
        for (const int stave : {0, 1})
            sketch.music.GetStaveAt(stave).SetSmall(stave == small, EditContext());
        const DrawnRegionList regions = DrawStaves(1, 1);
        const DrawnRegion* const arpeggio = regions.FindRegionOf(line);
        const DrawnRegion* const lowest = regions.FindRegionOf(bar.FindNoteRestAt(0, 1), 0);
        const DrawnRegion* const highest = regions.FindRegionOf(bar.FindNoteRestAt(0, 1), 2);
        ASSERT_TRUE(arpeggio && lowest && highest);
        // The two ends may be recorded either way round.
        const auto [bottom, top] = std::minmax(arpeggio->top, arpeggio->bottom);
        // Both sums are twice the height of a centre, so 16 allows the centres to be 8 apart.
        EXPECT_NEAR(bottom + top, lowest->bottom + highest->top, 16) << small;
    }
}

TEST_F(EngravingTest, HighlightsLieUnderTheStavesTheyReach) {
    Bar& bar = sketch.Write(0, 1, 1, "c5/2 e5/2");
    sketch.Write(0, 2, 1, "e5/2 c5/2");
    // From 512 in bar 1 for 1024, so it ends in the middle of bar 2 and crosses the break between
    // the systems.
    const Item* const band = bar.AddItem(std::make_shared<HighLight>(512, kAllVoices, 1024));
    sketch.Respace();
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions);
    for (int system = 1; system <= 2; ++system) {
        regions.Clear();
        const int right = sketch.LayOut(system, system, 100);
        // Calls DrawLines and not DrawBars, as the band is drawn in the pass for the stave lines,
        // beneath the notes.
        StaveDrawer(painter, styles)
            .DrawLines({&sketch.music.GetStaveAt(0), 200, 50, right, system, system});
        EXPECT_TRUE(regions.FindRegionOf(band, Line::WholeHandle)) << system;
    }
}

} // namespace
