#include "score/lines/trill_line.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/showing_stave.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

namespace {

class ShowingStave : public testing::Test {
protected:
    ShowingStave() { sketch.Write(2, 1, 1, "c4/4< c4/4 c4/2"); }

    Stave& StaveAt(int index) { return sketch.music.GetStaveAt(index); }
    NoteRest& Visitor() { return *StaveAt(2).GetBarAt(1)->FindNoteRestAt(0, 1); }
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
    StaveAt(1).GetBarAt(0)->AddItem(
        std::make_shared<StaveTypeChange>(sketch.music.GetHouseStyle().GetDefaultStaveType()));
    EXPECT_EQ(FindNumber(), 0);
    StaveAt(2).SetSmall(true, edit);
    StaveAt(2).GetBarAt(0)->AddItem(
        std::make_shared<StaveTypeChange>(sketch.music.GetHouseStyle().GetDefaultStaveType()));
    EXPECT_EQ(FindNumber(), 2) << "what an ossia has stays there";
}

TEST_F(ShowingStave, IsTheirOwnWhereTheNextOneIsNotSeenOrOfAnotherKind) {
    StaveAt(1).SetShowInFocus(false, edit);
    EXPECT_EQ(FindNumber(), 1);
    sketch.music.GetEngravingRules().SetFocusOnStaves(true, edit);
    EXPECT_EQ(FindNumber(), 2);
    EXPECT_EQ(FindNumber(StavesInForce::All), 1) << "in sound and files";
    sketch.music.GetEngravingRules().SetFocusOnStaves(false, edit);
    const StyleTable<StaveType>& types = sketch.music.GetHouseStyle().StaveTypes();
    const auto tablature =
        std::ranges::find_if(types, [](const auto& type) { return type->IsTab(); });
    ASSERT_NE(tablature, types.end());
    StaveAt(1).SetInitialStaveType(&**tablature);
    EXPECT_EQ(FindNumber(), 2);
}

TEST_F(ShowingStave, IsNotEmptyWhereItShowsNotes) {
    const PartSelection score;
    for (Stave* const stave : {&StaveAt(0), &StaveAt(1)})
        stave->GetBarAt(1)->SetMakesStaveVisible(false, edit);
    EXPECT_FALSE(StaveAt(0).GetBarAt(1)->MakesStaveVisible(score));
    EXPECT_TRUE(StaveAt(1).GetBarAt(1)->MakesStaveVisible(score));
}

TEST_F(ShowingStave, ADeletedVisitorLeavesItsRestAtHomeUnlessABeamGoesOverIt) {
    const auto deleteNote = [&](int position) {
        NoteRest& chord = *StaveAt(2).GetBarAt(1)->FindNoteRestAt(position, 1);
        chord.MakeRest(chord.GetBar()->Context(edit));
        return chord.CrossStaveType() != 0;
    };
    EXPECT_FALSE(deleteNote(0));
    sketch.Write(2, 1, 1, "c4/8=< d4/8-< e4/8-< f4/8-< c4/2");
    EXPECT_TRUE(deleteNote(128));
    EXPECT_FALSE(deleteNote(384));
}

// F sharp on the first beat of the upper stave, then a visitor's E.
TEST_F(ShowingStave, SaysWhichNoteATrillGoesTo) {
    constexpr int wholeTone = 4; // quarter tones
    sketch.Write(1, 1, 1, "f#4/4 r/4 r/2");
    sketch.Write(2, 1, 1, "r/4 e4/4< e4/2");
    const Bar& bar = *StaveAt(2).GetBarAt(1);
    EXPECT_EQ(GetStepAbove(*bar.FindNoteRestAt(256, 1)), wholeTone);
    EXPECT_EQ(GetStepAbove(*bar.FindNoteRestAt(512, 1)), wholeTone / 2);
}

} // namespace
