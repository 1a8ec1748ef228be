/*
 * Checks how parts are made, named and kept in step with the score they belong to. The fixture
 * builds a score for a flute, an oboe and a piano on two staves; the tests add parts for some of
 * these staves, change players or staves, and look at the ids, names and clefs that come of it.
 * Setup with a plain EditContext stays out of the history, while a ScopedEdit makes one undo step,
 * so an Undo takes back just the latest of these.
 */
#include "score/music_parts.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class MusicPartsTest : public testing::Test {
protected:
    // Stave 0 is the flute, 1 the oboe, 2 and 3 the piano. Each instrument goes in behind the
    // staves already there, which is what the stave numbers in the tests rely on.
    MusicPartsTest() {
        BuildEmptyScore(music, 0, 4);
        for (const WChar* entry : {u"Instrument \"Flute\" {FullName \"Flute\"}",
                                   u"Instrument \"Oboe\" {FullName \"Oboe\"}",
                                   u"Instrument \"Piano\" {FullName \"Piano\" NumStaves \"2\"}"})
            music.GetInstruments().Create(DefaultInstrument(*ReadTreeNodeFromString(entry)),
                                          music.GetNumStaves(), EditContext());
    }
    int32_t AddPart(std::initializer_list<int> staves) {
        MusicParts::StaveList list;
        for (int stave : staves)
            list.push_back(&music.GetStaveAt(stave));
        // The edit ends with this method, so every part added is an undo step of its own.
        const ScopedEdit edit(music, u"New Part");
        return parts.Add(list, edit);
    }
    const String& NameOf(int32_t part) {
        return music.GetMusicSummary().Get(MusicSummary::PartName, PartSelection(part));
    }

    // Has to stay above parts, which is bound to it: members are initialised in the order of their
    // declaration.
    Music music;
    MusicParts& parts = music.GetParts();
};

TEST_F(MusicPartsTest, NewPartsAreSetUpForPlayers) {
    EXPECT_EQ(0, AddPart({0}));
    const int32_t part = AddPart({1, 2, 3});
    EXPECT_EQ(1, part);
    EXPECT_EQ(u"Oboe\\n\\Piano", NameOf(part));
    EXPECT_EQ(u"Oboe, Piano", parts.GetName(part));
    EXPECT_TRUE(music.GetEngravingRules().GetTransposingScore(part));
    EXPECT_FALSE(music.GetEngravingRules().GetInitialBarlineOnSingleStaves(part));

    music.GetHistory().Undo();
    EXPECT_EQ(PartIdSet({kFullScore, 0}), parts.GetPartIds());
    // Part 1 is gone by now, but a Redo could still bring it back, hence 2.
    EXPECT_EQ(2, AddPart({1})) << "an id that an undo can bring back is not given out again";
}

TEST_F(MusicPartsTest, PartsOfPlayersWithoutNameCanBeToldInLists) {
    music.GetStaveAt(1).GetInstrument()->SetName(Instrument::FullName, String(), EditContext());
    const int32_t part = AddPart({1});
    EXPECT_TRUE(NameOf(part).IsEmpty());
    // Trimmed, because a name made of blanks could not be told from others in a list either.
    EXPECT_FALSE(parts.GetName(part).Trimmed().IsEmpty());
}

TEST_F(MusicPartsTest, PlayersReadTheirOwnClef) {
    music.GetInstruments().Create(
        DefaultInstrument(*ReadTreeNodeFromString(
            u"Instrument \"Bass Clarinet\" {Clef \"clef.bass\" PartClef \"clef.treble\"}")),
        music.GetNumStaves(), EditContext());
    // The new instrument stands behind the four staves of the fixture, so this is stave 4.
    const int stave = music.GetNumStaves() - 1;
    const auto clefIn = [&](int32_t part) {
        const ClefStyle* const clef =
            music.GetStaveAt(stave).GetPartStateAtBar(PartSelection(part), 1, 0).GetClefStyle();
        // An empty id lets a missing clef fail the comparison instead of crashing the test.
        return clef ? clef->GetId() : StyleId();
    };
    const int32_t part = AddPart({stave});
    EXPECT_EQ(StyleIds::ClefTreble, clefIn(part));
    EXPECT_EQ(StyleIds::ClefBass, clefIn(kFullScore));
}

TEST_F(MusicPartsTest, PagesShowNewNames) {
    const int32_t part = AddPart({0});
    const ScopedEdit edit(music, u"Rename", part);
    const EditContext& context = edit;
    music.GetMusicSummary().Set(MusicSummary::PartName, u"Solo", context);
    // The range may be wider than needed, so each end is tested by itself: together they say that
    // 1 lies within it. The edit is still open at this point.
    EXPECT_LE(context.Changes().FirstChanged(), 1);
    EXPECT_GE(context.Changes().LastChanged(), 1);
}

TEST_F(MusicPartsTest, AreCalledWhatTheirPlayersAre) {
    const int32_t flute = AddPart({0});
    const int32_t own = AddPart({0});
    // Without a transaction the next two changes are not in the history, so the Undo further down
    // meets the renaming of the player.
    const EditContext inOwn{PartSelection(own), nullptr};
    music.GetMusicSummary().Set(MusicSummary::PartName, u"Solo", inOwn);
    music.GetMusicSummary().SetPartNameIsDefault(false, inOwn);
    Instrument& player = *music.GetStaveAt(0).GetInstrument();
    const auto rename = [&](const String& name) {
        const ScopedEdit edit(music, u"Rename");
        player.SetName(Instrument::FullName, name, edit);
    };
    rename(u"Flute 1");
    EXPECT_EQ(u"Flute 1", NameOf(flute));
    EXPECT_EQ(u"Solo", NameOf(own));
    // The name of the part has to change in the same step as that of the player, or Undo and Redo
    // would leave one of them behind.
    rename(u"Flute 2");
    music.GetHistory().Undo();
    EXPECT_EQ(u"Flute 1", NameOf(flute));
    music.GetHistory().Redo();
    EXPECT_EQ(u"Flute 2", NameOf(flute));
}

TEST_F(MusicPartsTest, DeletedStavesLeaveTheirParts) {
    const int32_t oboe = AddPart({1});
    const int32_t both = AddPart({0, 1});
    const std::string before = DumpScore(music);
    {
        const ScopedEdit edit(music, u"Delete");
        music.GetInstruments().RemoveStave(music.GetStaveAt(1), edit);
    }
    // The oboe's part has lost its only stave and goes altogether, while the other one keeps the
    // flute.
    EXPECT_EQ(PartIdSet({kFullScore, both}), parts.GetPartIds());
    EXPECT_EQ(1u, parts.GetPartStaves(both).size());
    EXPECT_EQ(2, music.GetInstruments().GetInstruments().Count());

    music.GetHistory().Undo();
    EXPECT_TRUE(parts.GetPartIds().Contains(oboe));
    EXPECT_EQ(2u, parts.GetPartStaves(both).size());
    EXPECT_EQ(before, DumpScore(music));
    {
        const ScopedEdit edit(music, u"Staves");
        parts.SetStaves(both, {&music.GetStaveAt(2)}, edit);
    }
    // A name that was never set by hand is made anew from the staves; stave 2 is the first one of
    // the piano.
    EXPECT_EQ(u"Piano", NameOf(both));
}

} // namespace
