#include "noteinput/editing_fixture.h"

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

TEST_F(EditingTest, PlayedKeysTakeThePlaceOfSelectedNotes) {
    Click(PointAt(1, 512, 0));
    Type("N5C4D5EN");
    Key('A' | KeyCode::kCtrl);
    owner.Press(0, 61);
    owner.Press(10, 65);
    owner.Release(200, 61);
    EXPECT_EQ("0 q Db4 F4  256 e D5  384 q E5  640 e r  768 q r", Bar(1));
}

} // namespace
