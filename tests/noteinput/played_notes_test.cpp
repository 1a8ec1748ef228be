#include "score/housestyle/stave_type.h"
#include "view/editing_fixture.h"

namespace {

// Keys that go down within 80 ms of each other are one chord, entered when the first comes up.
TEST_F(EditingTest, PlayedKeysBecomeChords) {
    Click(PointAt(1, 512, 0));
    Type("N5");
    const int steps = CountSteps();
    owner.Press(0, 60);
    owner.Press(30, 64);
    owner.Press(110, 67);
    EXPECT_EQ("0 BarRest", Bar(1));
    owner.Release(300, 60);
    owner.Release(310, 64);
    EXPECT_EQ("0 q C4 E4 G4  256 q r  512 h r", Bar(1));
    EXPECT_EQ(CountSteps(), steps + 1);

    owner.Press(1000, 62);
    owner.Press(1081, 65); // too late: another chord
    EXPECT_EQ("0 q C4 E4 G4  256 q D4  512 h r", Bar(1));
    owner.Release(1200, 62);
    EXPECT_EQ("0 q C4 E4 G4  256 q D4  512 q F4  768 q r", Bar(1));
    owner.Press(1300, 80);
    owner.Release(1305, 80); // only brushed
    EXPECT_EQ("0 q C4 E4 G4  256 q D4  512 q F4  768 q r", Bar(1));
}

// Fingers stay on a chord until the next one is there.
TEST_F(EditingTest, NotesAndChordsArePlayedLegato) {
    Click(PointAt(1, 512, 0));
    Type("N5");
    owner.Press(0, 60);
    owner.Press(500, 62);
    owner.Release(505, 60);
    owner.Press(1000, 64);
    owner.Release(1030, 62);
    owner.Press(1040, 67);
    owner.Release(1500, 64);
    EXPECT_EQ("0 q C4  256 q D4  512 q E4 G4  768 q r", Bar(1));
}

// Chords are played as a whole: the caret doesn't wait for other strings.
TEST_F(EditingTest, OnATablaturePlayedNotesFollowEachOther) {
    music.GetStaveAt(0).SetInitialStaveType(
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar")));
    Click(PointAt(1, 512, 0));
    Type("N");
    for (const int key : {64, 59, 55}) {
        owner.Press(1000 * key, key);
        owner.Release(1000 * key + 300, key);
    }
    EXPECT_EQ("0 q E4  256 q B3  512 q G3  768 q r", Bar(1));
}

TEST_F(EditingTest, PlayedKeysTakeThePlaceOfSelectedNotes) {
    Click(PointAt(1, 512, 0));
    Type("N5C4D5EN");
    Key('A' | KeyCode::kCtrl);
    owner.Press(0, 61);
    owner.Press(10, 65);
    owner.Release(200, 61);
    EXPECT_EQ("0 q Db4 F4  256 e D5  384 q E5  640 e r  768 q r", Bar(1));
}

// A cymbal that is played again as a drum loses its cross.
TEST_F(EditingTest, PlayedDrumsHaveTheirOwnNoteheads) {
    StaveType* const drums =
        music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset"));
    int cross = 0, plain = 0; // keys
    for (int place = 0; place < drums->GetPitchMap()->Count(); ++place)
        for (const DrumKitSound& sound : drums->GetPitchMap()->At(place))
            (sound.NoteHead ? cross : plain) = sound.MIDIInputPitch / 2;
    ASSERT_TRUE(cross && plain);
    music.GetStaveAt(0).SetInitialStaveType(drums);
    Click(PointAt(1, 512, 0));
    Type("N5");
    owner.Press(0, cross);
    owner.Release(200, cross);
    const auto notehead = [&] {
        return music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1)->Notes()[0].NoteStyle();
    };
    EXPECT_NE(notehead(), 0);
    Type("N");
    Key('A' | KeyCode::kCtrl);
    owner.Press(1000, plain);
    owner.Release(1200, plain);
    EXPECT_EQ(notehead(), 0);
}

} // namespace
