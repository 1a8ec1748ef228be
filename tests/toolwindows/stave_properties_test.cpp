/*
 * Checks how the stave properties read and change what is selected, and how undo takes that back.
 * The fixture puts a change of stave type into bar 3, and the tests select either that change or a
 * note in bar 4. One test follows the name of the stave type, the other the limits of an
 * instrument's range.
 */
#include "toolwindows/properties/stave_properties.h"

#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/instrument.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"
#include "view/editing_fixture.h"

namespace {

class StavePropertiesTest : public EditingTest {
protected:
    StavePropertiesTest() {
        const EditContext building;
        StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
        // The member initialisers have run by now, so the stave is already bound here and the null
        // pointer is replaced. The change uses the second type of the house style, index 1.
        change = ItemPlacer(music, building)
                     .Add(stave, 3, std::make_shared<StaveTypeChange>(types.begin()[1].get(), 256));
    }
    String NameOfType(int index) const {
        return music.GetHouseStyle().StaveTypes().begin()[index]->GetName();
    }

    Stave& stave = music.GetStaveAt(0);
    Item* change = nullptr;
};

TEST_F(StavePropertiesTest, AStaveTypeChangeShowsAndSetsItsOwnType) {
    const String first = stave.GetInitialStaveType()->GetName();
    // If these names were equal, the comparisons below could not tell the change's type from the
    // stave's.
    ASSERT_NE(NameOfType(1), first);
    ASSERT_NE(NameOfType(2), first);
    music.GetSelectionList().SelectItem(stave, *change->GetBar(), *change, 0, EditContext());
    EXPECT_EQ(StaveProperties(*view).GetStaveTypeName(), NameOfType(1));

    StaveProperties(*view).SetStaveType(NameOfType(2));
    EXPECT_EQ(StaveProperties(*view).GetStaveTypeName(), NameOfType(2)); // the new one is selected
    EXPECT_EQ(stave.GetInitialStaveType()->GetName(), first);
    music.GetHistory().Undo();
    EXPECT_EQ(StaveProperties(*view).GetStaveTypeName(), NameOfType(1));

    // With a note selected, the stave's initial type is shown, although the note's bar comes after
    // the change in bar 3.
    const auto& note = *stave.GetBarAt(4)->Items().begin();
    music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(4), *note, 0, EditContext());
    EXPECT_EQ(StaveProperties(*view).GetStaveTypeName(), first);
}

TEST_F(StavePropertiesTest, TheComfortableRangeStaysWithinTheOneThatCanBePlayed) {
    const auto [top, bottom, comfTop, comfBottom] = StaveProperties::kLimitLists;
    Instrument flute(music);
    // The instrument is a local of this test, so the stave has to let go of it before the end.
    stave.SetInstrument(&flute);
    const auto& note = *stave.GetBarAt(4)->Items().begin();
    music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(4), *note, 0, EditContext());
    StaveProperties properties(*view);
    properties.SetLimit(top, 180);
    // 190 lies above the playable top of 180, so it is cut down to 180.
    properties.SetLimit(comfTop, 190);
    EXPECT_EQ(properties.GetLimit(comfTop), 180);
    properties.SetLimit(comfBottom, 110);
    // Raising the bottom to 120 pulls the comfortable bottom up with it, from 110 to 120.
    properties.SetLimit(bottom, 120);
    EXPECT_EQ(properties.GetLimit(comfBottom), 120);
    // A single undo brings back the 110, so the pulled limit belongs to the same step as the one
    // that was set.
    music.GetHistory().Undo();
    EXPECT_EQ(properties.GetLimit(comfBottom), 110);
    stave.SetInstrument(nullptr);
}

} // namespace
