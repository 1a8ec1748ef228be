/*
 * Tests notes that are written on one stave but shown on the one above it, here called visitors.
 * The fixture writes a bar on the lowest of three staves whose first note, marked "<", is such a
 * visitor. The tests then ask which stave shows it while the staves' size, type and visibility
 * change. Others follow the effects on rests, spacing, drawn extent, slurs and trills.
 */
#include "score/engraving/stave_drawer.h"
#include "score/engraving/stave_signs.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/music_parts.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/showing_stave.h"
#include "support/drawing.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

namespace {

class ShowingStave : public testing::Test {
protected:
    ShowingStave() { sketch.Write(2, 1, 1, "c4/4< c4/4 c4/2"); }

    Stave& StaveAt(int index) { return sketch.music.GetStaveAt(index); }
    NoteRest& Visitor() { return *StaveAt(2).GetBarAt(1)->FindNoteRestAt(0, 1); }
    // Looks the visitor up anew and gives the number of the stave that shows it: 1 is the next one
    // up, 2 is its own.
    int FindNumber(StavesInForce staves = StavesInForce::Shown) {
        return sketch.music.GetStaveNumber(FindShowingStave(Visitor(), PartSelection(), staves));
    }

    ScoreSketch sketch{3};
    const EditContext edit;
};

TEST_F(ShowingStave, IsTheNextOneAndNoOssia) {
    EXPECT_EQ(FindNumber(), 1);
    StaveAt(1).SetSmall(true, edit);
    EXPECT_EQ(FindNumber(), 1) << "a small right hand";
    // Being small is not enough to be passed over. A small stave with a type change in bar 0 is,
    // and the visitor goes on to stave 0.
    StaveAt(1).GetBarAt(0)->AddItem(
        std::make_shared<StaveTypeChange>(sketch.music.GetHouseStyle().GetDefaultStaveType()));
    EXPECT_EQ(FindNumber(), 0);
    StaveAt(2).SetSmall(true, edit);
    StaveAt(2).GetBarAt(0)->AddItem(
        std::make_shared<StaveTypeChange>(sketch.music.GetHouseStyle().GetDefaultStaveType()));
    // The visitor's own stave now has both marks too, so the note is shown at home.
    EXPECT_EQ(FindNumber(), 2) << "what an ossia has stays there";
}

TEST_F(ShowingStave, IsTheirOwnWhereTheNextOneIsNotSeenOrOfAnotherKind) {
    // This setting has no effect until the score focuses on staves, hence the unchanged result.
    StaveAt(1).SetShowInFocus(false, edit);
    EXPECT_EQ(FindNumber(), 1);
    sketch.music.GetEngravingRules().SetFocusOnStaves(true, edit);
    EXPECT_EQ(FindNumber(), 2);
    // With All, the hidden stave counts as well.
    EXPECT_EQ(FindNumber(StavesInForce::All), 1) << "in sound and files";
    sketch.music.GetEngravingRules().SetFocusOnStaves(false, edit);
    const StyleTable<StaveType>& types = sketch.music.GetHouseStyle().StaveTypes();
    const auto tablature =
        std::ranges::find_if(types, [](const auto& type) { return type->IsTab(); });
    // Ends the test if no tablature type is found, since the iterator is dereferenced next.
    ASSERT_NE(tablature, types.end());
    StaveAt(1).SetInitialStaveType(&**tablature);
    EXPECT_EQ(FindNumber(), 2);
}

TEST_F(ShowingStave, IsNotEmptyWhereItShowsNotes) {
    const PartSelection score;
    // Both upper staves are told not to count as visible for their own sake. Stave 1 still does,
    // because the visitor appears on it.
    for (Stave* const stave : {&StaveAt(0), &StaveAt(1)})
        stave->GetBarAt(1)->SetMakesStaveVisible(false, edit);
    EXPECT_FALSE(StaveAt(0).GetBarAt(1)->MakesStaveVisible(score));
    EXPECT_TRUE(StaveAt(1).GetBarAt(1)->MakesStaveVisible(score));
}

TEST_F(ShowingStave, ADeletedVisitorLeavesItsRestAtHomeUnlessABeamGoesOverIt) {
    // Turns the chord into a rest and tells whether it is still placed on another stave.
    const auto deleteNote = [&](int position) {
        NoteRest& chord = *StaveAt(2).GetBarAt(1)->FindNoteRestAt(position, 1);
        chord.MakeRest(chord.GetBar()->Context(edit));
        return chord.CrossStaveType() != 0;
    };
    EXPECT_FALSE(deleteNote(0));
    sketch.Write(2, 1, 1, "c4/8=< d4/8-< e4/8-< f4/8-< c4/2");
    // The eighths stand at 0, 128, 256 and 384. The second has beamed notes on both sides and
    // stays with the beam; the last has none after it and goes home.
    EXPECT_TRUE(deleteNote(128));
    EXPECT_FALSE(deleteNote(384));
}

// A part of the two upper staves: what the lowest one has on the middle one is read there.
TEST_F(ShowingStave, ShowsAndSpacesVisitorsAlsoWhereTheirOwnStaveIsLeftOut) {
    constexpr int y = 2000;
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Write(1, 1, 1, "c5/1");
    sketch.Write(2, 1, 1, "c4/4 d4/8=< c3/8-< c4/2");
    const PartSelection part(sketch.music.GetParts().Add({&StaveAt(0), &StaveAt(1)}, edit));
    sketch.UpdateSpacing(1);
    // The staves of the part hold just whole notes, so entries at 256 and 384 can come from
    // nowhere but the visitors.
    const SpacingList& spacing = sketch.music.GetScoreBar(1).GetSpacings(part.part);
    EXPECT_TRUE(spacing.FindAt(256));
    EXPECT_TRUE(spacing.FindAt(384));
    int right = 100;
    BarSpacing& bar = sketch.music.GetScoreBar(1);
    bar.EditLayout(part.part).x = static_cast<int16_t>(right);
    // Places the entries one after the other by their gaps. Afterwards right is the place of the
    // last entry and serves as the end of the stretch to draw.
    for (Spacing& entry : bar.LayoutSpacings(part.part))
        entry.SetX(right += entry.GetGapBefore());

    const EngravingStyles styles(sketch.music, part);
    MusicPainter painter(part, ScreenPainting);
    DrawnRegionList regions;
    const Drawing drawing(painter, sketch.music, regions, 4);
    // Draws one stave by itself and measures how far its signs reach below its middle line. Down
    // is negative, so a smaller result means lower.
    const auto findBottom = [&](int stave) {
        StaveSigns signs;
        const std::vector<DrawnStave> staves{{&StaveAt(stave), y, 0, &signs}};
        const StaveDrawer::Stretch stretch{&StaveAt(stave), y, 0, right, 1, 1, {}, staves};
        StaveDrawer(painter, styles).DrawBars(stretch);
        return signs.TakeOutline().FindBottom(0, right) - y;
    };
    constexpr int edge = -64;
    // C3 lies 13 steps below the middle line of a treble stave, at 16 a step: 13 * 16 = 208. The
    // note's head reaches lower still, so the outline has to pass this.
    constexpr int lowC = -208;
    EXPECT_GE(findBottom(0), edge);
    EXPECT_LT(findBottom(1), lowC);
    EXPECT_FALSE(regions.FindRegionOf(StaveAt(2).GetBarAt(1)->FindNoteRestAt(256, 1)))
        << "it is edited where its stave is";

    // Slurs from home lead from the first visitor to the last.
    const int notes = findBottom(1);
    // Measures stave 1 with a slur that starts on the home note at 0, then removes the slur so
    // that the next measurement begins without it.
    const auto findWithSlur = [&](int16_t end) {
        Bar& home = *StaveAt(2).GetBarAt(1);
        Item* const slur = home.AddItem(
            std::make_shared<Slur>(0, uint8_t{1}, end, nullptr, 0, 0, 0, 0, Slur::Magnetic::Yes));
        const int bottom = findBottom(1);
        home.DeleteItemNoUndo(*slur);
        return bottom;
    };
    // Up to 256 the slur meets a single visitor and adds nothing here. Up to 512 it passes both,
    // at 256 and 384, and is drawn below them.
    EXPECT_EQ(findWithSlur(256), notes);
    EXPECT_LT(findWithSlur(512), notes);
}

// F sharp on the first beat of the upper stave, then a visitor's E.
TEST_F(ShowingStave, SaysWhichNoteATrillGoesTo) {
    constexpr int wholeTone = 4; // quarter tones
    sketch.Write(1, 1, 1, "f#4/4 r/4 r/2");
    sketch.Write(2, 1, 1, "r/4 e4/4< e4/2");
    const Bar& bar = *StaveAt(2).GetBarAt(1);
    // The visitor at 256 takes its upper neighbour from the stave it is shown on, where F is
    // sharp. The E at 512 is at home, where F is natural and half as far away.
    EXPECT_EQ(GetStepAbove(*bar.FindNoteRestAt(256, 1)), wholeTone);
    EXPECT_EQ(GetStepAbove(*bar.FindNoteRestAt(512, 1)), wholeTone / 2);
}

} // namespace
