/*
 * Fills a new house style with the built-in defaults for each fixture test and checks that the ids
 * the program looks up are there, that named signs have ink and that their measures suit the
 * stave. The tests of PitchMap need no house style and build their own maps. The test of old names
 * also leaves the fixture's style alone and fills an empty table of stave types step by step,
 * because the answers depend on what has been added so far.
 */
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/housestyle/text_style.h"

#include <gtest/gtest.h>

namespace {

class DefaultHouseStyle : public testing::Test {
protected:
    // GoogleTest makes a new fixture object for each test, so what one test does to the style
    // cannot reach the next.
    DefaultHouseStyle() { FillDefaultHouseStyle(house); }
    const SymbolExtents& Extents(int symbol) const {
        return house.Symbols().At(symbol).GetExtents(PartSelection());
    }
    HouseStyle house;
};

TEST_F(DefaultHouseStyle, HasEveryEntryThatTheProgramNames) {
    // The tables hold different types, so the parameter is generic. Find is tested for null before
    // IsCompulsory is asked, so a missing id fails with its text in the message instead of a
    // crash.
    const auto expectAll = [](const auto& table, std::span<const StyleId> ids) {
        for (const StyleId& id : ids)
            EXPECT_TRUE(table.Find(id) && table.Find(id)->IsCompulsory())
                << testing::PrintToString(id.Text());
    };
    expectAll(house.PenStyles(), StyleIds::Pens());
    expectAll(house.ClefStyles(), StyleIds::Clefs());
    // Lines of the system and of the staves share one table, which is why it is held against two
    // lists of ids.
    expectAll(house.LineStyles(), StyleIds::SystemLines());
    expectAll(house.LineStyles(), StyleIds::StaveLines());
    expectAll(house.TextStyles(), StyleIds::TextStyles());
    expectAll(house.StaveTypes(), StyleIds::StaveTypes());
    EXPECT_EQ(house.GetDefaultStaveType()->GetId(), StyleIds::StafftypePitched5);
    // Number 99 is expected to give the style called Normal, so a caller gets a usable note style
    // even for it.
    EXPECT_EQ(house.GetNoteStyle(99).GetName(), u"Normal"_s);
}

// Goes through the whole table, not just the lines the program names: a line whose category and id
// disagree fails here.
TEST_F(DefaultHouseStyle, IdentifiersOfLinesAgreeWithTheirCategories) {
    for (const auto& line : house.LineStyles())
        EXPECT_TRUE(line->GetId().Text().StartsWith(line->IdPrefix()))
            << testing::PrintToString(line->GetId().Text());
}

// Signs drawn with the music fonts: what a name promises has ink.
TEST_F(DefaultHouseStyle, EverySymbolWithANameIsDrawn) {
    for (int i = 0; i < house.Symbols().Count(); ++i) {
        const Symbol& symbol = house.Symbols().At(i);
        // "No clef" has a name but is meant to draw nothing. The comparison below works both ways,
        // so a symbol without a name must have no ink either.
        const bool hasShape = symbol.GetName().IsNotEmpty() && !(symbol.GetName() == u"No clef");
        EXPECT_EQ(Extents(i).IsEmpty(), !hasShape)
            << i << " " << testing::PrintToString(symbol.GetName());
    }
}

// Two units make a semitone. Position 4 is B at 142, position 3 is A at 138, position 6 is D at
// 148.
TEST(PitchMap, EveryPlaceHasThePitchOfItsStep) {
    PitchMap map(9);
    // Repeated positions stack sounds at one place: three at 4 and two at 6, numbered in the order
    // of adding.
    for (const int position : {4, 4, 4, 6, 6})
        map.At(position).emplace_back();
    map.At(4)[1].NoteHead = 1;
    // The pitches below are read after Initialise, when every sound is at its place and the
    // different head is set.
    map.Initialise();
    constexpr int b = 142; // above middle C; the next key is no sharp
    EXPECT_EQ(map.At(4)[0].MIDIInputPitch, b);
    EXPECT_EQ(map.At(4)[1].MIDIInputPitch, b);
    // D has a black key above it, so the second sound at position 6 gets 150, while the second at
    // position 4 stays on B.
    EXPECT_EQ(map.At(6)[1].MIDIInputPitch, map.At(6)[0].MIDIInputPitch + 2);
    EXPECT_EQ(map.FindSound(b).position, 4);
    // Two sounds have pitch b, and the search answers the first of them.
    EXPECT_EQ(map.FindSound(b).sound, &map.At(4)[0]);
    EXPECT_EQ(map.FindSound(1).sound, nullptr);
    EXPECT_EQ(map.PitchToPosition(map.PositionToPitch(7)), 7);
    // A place far outside the map answers head 0 instead of failing.
    EXPECT_EQ(map.NoteheadIndexAt(99), 0);
    // What enters the second sound is written as its place is.
    const int secondSound = map.At(6)[1].MIDIInputPitch;
    // The second sound enters as 150 and is written as 148 at position 6, the pitch of the place
    // it shares.
    EXPECT_EQ(map.WritePitch(secondSound), (PitchMap::WrittenNote{secondSound - 2, 0, 6}));
    EXPECT_EQ(map.WritePitch(b - 4), (PitchMap::WrittenNote{b - 4, 0, 3}));
}

TEST(PitchMap, SoundsOfAPlaceStandInTheOrderOfTheirHeads) {
    PitchMap map(1);
    const auto insert = [&](uint16_t head) {
        DrumKitSound sound;
        sound.NoteHead = head;
        return map.Insert(5, sound);
    };
    EXPECT_EQ(insert(2), 0);
    EXPECT_EQ(insert(7), 1);
    // Head 4 goes between 2 and 7, so it takes index 1 and moves head 7 to index 2.
    EXPECT_EQ(insert(4), 1);
    // The map began with one place and has grown to reach position 5, which makes six places
    // counted from 0.
    EXPECT_EQ(map.Count(), 6);
}

// A stave space is 32 units and y rises upwards, so a black head of about 42 by 35 is a little
// higher than one space. The tolerances leave room for rounding of the font's outlines.
TEST_F(DefaultHouseStyle, SignsFitTheStave) {
    constexpr int blackHead = 320;
    constexpr int crotchetRest = 375;
    constexpr int semibreveRest = 377;
    constexpr int trebleClef = 400;
    constexpr int staccatoAbove = 209;
    EXPECT_NEAR(Extents(blackHead).Width(), 42, 1);
    EXPECT_NEAR(Extents(blackHead).Height(), 35, 2);
    EXPECT_EQ(Extents(blackHead).left, 0);
    EXPECT_NEAR(Extents(crotchetRest).Height(), 92, 2);
    EXPECT_NEAR(Extents(semibreveRest).top, 0, 1) << "it hangs from its line";
    EXPECT_EQ(Extents(staccatoAbove).bottom, 0);
    EXPECT_NEAR(Extents(trebleClef).bottom, -113, 2);
    EXPECT_NEAR(Extents(trebleClef).top, 121, 2);
}

TEST_F(DefaultHouseStyle, KnowsOldNamesOfStaveTypesAndTunings) {
    StyleTable<StaveType> types;
    const auto addType = [&](const WChar* id, const WChar* name) {
        return types.Add(std::make_unique<StaveType>(StyleId(String(id)), name));
    };
    StaveType* const ordinary = addType(u"stafftype.pitched.5", u"5 lines (normal)");
    // The fallback for an old name is the type marked as default, so the flag has to be set before
    // the first question.
    ordinary->Default = true;
    EXPECT_EQ(ResolveStaveTypeName(types, u"Banjo open G"), ordinary);
    StaveType* const later =
        addType(u"stafftype.tab.user.1", u"Banjo tab (5-string, gCGCD tuning)");
    EXPECT_EQ(ResolveStaveTypeName(types, u"Banjo open G"), later);
    // The gDGBD tuning is preferred for the old name although it was added after the other banjo
    // tablature, so the order in the table does not decide.
    StaveType* const first =
        addType(u"stafftype.tab.user.2", u"Banjo tab (5-string, gDGBD tuning)");
    EXPECT_EQ(ResolveStaveTypeName(types, u"Banjo open G"), first);

    later->Category = first->Category = StaveType::Tab;
    const StaveType::Tuning tuning{110, 118, 128};
    later->SetTuning(tuning, {32, 34, 37});
    first->SetTuning(tuning, {32, 34, 37});
    // Both tablatures now have the same category and tuning and differ in their rhythms, which the
    // third argument of FindTab tells apart.
    first->ShowRhythms = false;
    EXPECT_EQ(FindTab(types, tuning, true, true), later);
    EXPECT_EQ(FindTab(types, tuning, false, true), first);
    // One string that agrees with the start of a tuning is no match, and the answer is null.
    EXPECT_EQ(FindTab(types, {110}, true, true), nullptr);
}

} // namespace
