/*
 * Checks the list in which a user adds, removes and moves the instruments of a score, and what
 * becomes of the staves when the list is applied. A StaveOrganiser is built from a score, changed
 * row by row and then written back with Apply, or carried over to another score with ApplyToScore.
 * Nothing reaches the score before that last step, so the tests look at the rows and the staves
 * separately. Row indices refer to the list as the previous change left it. The fixture starts
 * with a flute, a piano on two staves and a viola, which the helpers write as FPPV.
 */
#include "score/instruments/stave_organiser.h"

#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/clef_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music_parts.h"
#include "score/playback/playback_data.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "support/real_texts.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <numeric>
#include <optional>
#include <set>

namespace {

using Rows = StaveOrganiser::Rows;

class StaveOrganiserTest : public testing::Test {
protected:
    // The instrument list has to be loaded before Entry can find anything in it. The paths are
    // relative, so the tests depend on the directory they are run from.
    StaveOrganiserTest() {
        LoadInstrumentsAndEnsembles(
            ReadConfigurationFile(u"resources/trees/141-ensembles.tree").get(),
            ReadConfigurationFile(u"resources/trees/142-instruments.tree").get());
        FillDefaultHouseStyle(music.GetHouseStyle());
        music.AddBars(1, 2, 1024, EditContext());
        // Creating at GetNumStaves() puts each instrument at the end. The piano takes two staves,
        // so the rows are 0 for the flute, 1 and 2 for the piano and 3 for the viola.
        for (const WChar* name : {u"Flute", u"Piano", u"Viola"})
            music.GetInstruments().Create(Entry(name), music.GetNumStaves(), EditContext());
    }

    static const DefaultInstrument& Entry(const WChar* name) {
        return *GetDefaultInstruments().FindByName(name);
    }
    // The first letter of every stave's instrument.
    std::string Staves() const {
        std::string text;
        for (const auto& stave : music.Staves())
            text += static_cast<char>(stave->GetInstrument()->GetDefaultInstrumentName().At(0));
        return text;
    }
    static std::string RowsOf(const StaveOrganiser& organiser) {
        std::string text;
        for (const StaveOrganiser::Row& row : organiser.GetRows()) {
            const auto letter = static_cast<char>(row.name.At(0));
            // Extra staves are shown as a plus, whether they are in the score yet or not.
            // Otherwise a capital is a player in the score and a small letter one that is still to
            // be created; setting bit 0x20 turns 'O' into 'o'.
            text += row.isExtra ? '+' : row.isInScore ? letter : static_cast<char>(letter | 0x20);
        }
        return text;
    }

    Music music;
    const String orchestra = u"Orchestra"_s;
};

} // namespace

TEST_F(StaveOrganiserTest, TheScoreFollowsTheList) {
    // Each case has the change, the rows it leaves in the list and the staves after applying it.
    // The lambdas capture nothing, which lets them convert to plain function pointers; the
    // ensemble is therefore passed as an argument.
    const struct {
        void (*change)(StaveOrganiser& organiser, const String& ensemble);
        const char* rows;
        const char* staves;
    } cases[] = {
        {[](auto&, auto&) {}, "FPPV", "FPPV"},
        {[](auto& list, auto& ensemble) { list.AddInstrument(Entry(u"Oboe"), ensemble); }, "FoPPV",
         "FOPPV"},
        {[](auto& list, auto&) {
             // Rows 0 and 2 are the flute and one of the two piano staves, so an instrument can
             // lose a stave and stay.
             list.DeleteRows({0, 2});
         },
         "PV", "PV"},
        {[](auto& list, auto&) { EXPECT_EQ(list.MoveRows({3}, false), Rows{1}); }, "FVPP", "FVPP"},
        {[](auto& list, auto&) {
             // One row of the piano is enough to move both. The returned rows name the places
             // where the two chosen ones are now, so that a selection can follow them.
             EXPECT_EQ(list.MoveRows({0, 1}, true), (Rows{1, 2}));
         },
         "VFPP", "VFPP"},
        {[](auto& list, auto& ensemble) { // past instruments of one stave and of two
             // The oboe goes in behind the flute and moves the viola to row 4. Then the oboe
             // passes one row and the viola two, because a step up jumps over a whole instrument.
             list.AddInstrument(Entry(u"Oboe"), ensemble);
             EXPECT_EQ(list.MoveRows({1, 4}, false), (Rows{0, 2}));
         },
         "oFVPP", "OFVPP"},
        {[](auto& list, auto&) {
             // The flute passes the piano to row 2 and comes back from there, which has to leave
             // the score as it was.
             list.MoveRows({0}, true);
             list.MoveRows({2}, false);
         },
         "FPPV", "FPPV"},
        {[](auto& list, auto&) {
             // The second chosen row is pushed from 1 to 2 by the extra stave under the flute, so
             // the result is 0 and 2.
             EXPECT_EQ(list.AddExtraStaves({0, 1}, true), (Rows{0, 2}));
         },
         "F+P+PV", "FFPPPV"},
        {[](auto& list, auto&) { // the extra stave goes first
             // The extra stave stands above the viola, which is now row 4. Deleting that row
             // leaves a V and not a plus: the viola keeps its own stave.
             list.AddExtraStaves({3}, false);
             list.DeleteRows({4});
         },
         "FPPV", "FPPV"},
        {[](auto& list, auto& ensemble) { // only one stave of a new piano, below the other
             // The new piano takes rows 3 and 4, and deleting 4 leaves its upper stave.
             list.AddInstrument(Entry(u"Piano"), ensemble);
             list.DeleteRows({4});
         },
         "FPPpV", "FPPPV"},
    };
    for (const auto& each : cases) {
        const std::string before = DumpScore(music);
        StaveOrganiser organiser(music);
        each.change(organiser, orchestra);
        EXPECT_EQ(RowsOf(organiser), each.rows);
        {
            // The braces end the edit before the score is dumped and the history is used.
            const ScopedEdit edit(music, u"Instruments");
            organiser.Apply(music, edit);
        }
        EXPECT_EQ(Staves(), each.staves) << each.rows;
        const std::string after = DumpScore(music);
        if (after == before) continue; // there is nothing to undo
        music.GetHistory().Undo();
        EXPECT_EQ(DumpScore(music), before) << each.rows;
        music.GetHistory().Redo();
        EXPECT_EQ(DumpScore(music), after) << each.rows;
        // All cases share one score, so the last step has to bring it back to FPPV for the next.
        music.GetHistory().Undo();
    }
}

// Four strings in a bracket, with a smaller one round the last two, and a flute behind them.
TEST_F(StaveOrganiserTest, PlayersWhoStaySideBySideKeepTheirBrackets) {
    using Moves = std::vector<std::pair<int, bool>>; // rows, down or up
    const struct {
        Moves moves;
        std::string staves; // as they are numbered before
        // First and last stave of each bracket, sorted. With the flute between the second and
        // third player the large bracket falls into 0-1 and 3-4, and the small one is 3-4 as well.
        // With the Violoncello behind the flute just one stave of the small bracket is left, and
        // it is not listed.
        std::string brackets;
    } cases[] = {
        {{{0, true}, {1, true}, {2, true}}, "12304", "0-3 1-2 "},
        {{{2, true}}, "01324", "0-3 2-3 "},
        {{{3, true}}, "01243", "0-2 "},
        {{{4, false}, {3, false}}, "01423", "0-1 3-4 3-4 "},
    };
    for (const auto& each : cases) {
        Music strings;
        FillDefaultHouseStyle(strings.GetHouseStyle());
        strings.AddBars(1, 2, 1024, EditContext());
        InstrumentList& list = strings.GetInstruments();
        for (const WChar* name : {u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Flute"})
            list.Create(Entry(name), strings.GetNumStaves(), EditContext());
        list.PlaceBracket(BracketType::SubBracket, {&strings.GetStaveAt(2), &strings.GetStaveAt(3)},
                          EditContext());
        // Staves are recognised by their address, so the digits show that the same objects were
        // moved and not replaced by new ones.
        std::vector<const Stave*> before;
        for (const auto& stave : strings.Staves())
            before.push_back(stave.get());
        StaveOrganiser organiser(strings);
        for (const auto& [row, isDown] : each.moves)
            organiser.MoveRows({row}, isDown);
        organiser.Apply(strings, EditContext());

        std::string staves;
        for (const auto& stave : strings.Staves())
            staves += std::to_string(std::ranges::find(before, stave.get()) - before.begin());
        EXPECT_EQ(staves, each.staves);
        // A multiset gives an order that does not depend on the list of brackets and keeps equal
        // entries, which the case with 3-4 twice needs.
        std::multiset<std::string> brackets;
        for (const auto& bracket : list.GetBrackets())
            if (bracket->GetNumStaves() > 1)
                brackets.insert(
                    std::to_string(strings.GetStaveNumber(*bracket->GetStaves().front())) + "-" +
                    std::to_string(strings.GetStaveNumber(*bracket->GetStaves().back())) + " ");
        EXPECT_EQ(std::accumulate(brackets.begin(), brackets.end(), std::string()), each.brackets)
            << staves;
    }
}

TEST_F(StaveOrganiserTest, AnAddedStaveIsReadAsTheOneBeside) {
    Stave& beside = music.GetStaveAt(3);
    ItemPlacer placer(music, EditContext());
    placer.Add(beside, 2, std::make_shared<KeySignature>(2, true, int16_t{0}, true));
    placer.Add(beside, 2,
               std::make_shared<Transposition>(TransposingInterval{-2, -6}, TransposingInterval{}));
    const Stave& added = music.GetInstruments().AddStaveBeside(beside, true, EditContext());
    // The signs stand in bar 2, so bar 1 shows the state before them and bar 2 the state after. A
    // new stave that had them from the start would fail at bar 1.
    for (const int bar : {1, 2}) {
        const auto read = [&](const Stave& stave) {
            const StaveState& state = stave.GetPartStateAtBar(PartSelection(), bar, 0);
            return std::pair(state.GetDisplaySharps(), state.GetTranspositionChromatic(true));
        };
        EXPECT_EQ(read(added), read(beside)) << bar;
    }
}

TEST_F(StaveOrganiserTest, KnowsWhetherAnEnsembleHasAllPlayers) {
    StaveOrganiser organiser(music);
    EXPECT_TRUE(organiser.AreAllIn(orchestra));
    // A player counts as missing from the score while it is just a row in the list, so the answer
    // changes without Apply.
    organiser.AddInstrument(Entry(u"Accordion"), orchestra);
    EXPECT_EQ(RowsOf(organiser), "FPPVaa"); // unknown there, and so at the end
    EXPECT_FALSE(organiser.AreAllIn(orchestra));
}

// Parts keep the staves that move, and get those that are added beside theirs.
TEST_F(StaveOrganiserTest, PartsKeepTheirStaves) {
    // The part has the viola alone, which is stave 3 at this time and moves to another place
    // below.
    const int part = music.GetParts().Add({&music.GetStaveAt(3)}, EditContext());
    StaveOrganiser organiser(music);
    organiser.MoveRows({3}, false);
    // The viola is at row 1 after its move, so the extra stave goes in directly above it. Both,
    // now staves 1 and 2, have to be in the part.
    organiser.AddExtraStaves({1}, false);
    const ScopedEdit edit(music, u"Instruments");
    organiser.Apply(music, edit);
    EXPECT_EQ(Staves(), "FVVPP");
    const MusicParts::StaveList both{&music.GetStaveAt(1), &music.GetStaveAt(2)};
    EXPECT_EQ(music.GetParts().GetPartStaves(part), both);
}

TEST_F(StaveOrganiserTest, PlayersAreCalledAsInTheScore) {
    music.GetInstruments().GetInstruments()[0].SetName(Instrument::FullName, u"Flute 2",
                                                       EditContext());
    EXPECT_EQ(StaveOrganiser(music).GetRows().front().name, u"Flute 2");
    InstrumentList& list = music.GetInstruments();
    // A small stave beside another is read as an extra one, here above the flute. The main row
    // keeps the player's name, although it is no longer the first.
    list.AddStaveBeside(music.GetStaveAt(0), false, EditContext()).SetSmall(true, EditContext());
    EXPECT_EQ(RowsOf(StaveOrganiser(music)), "+FPPV");
    EXPECT_EQ(StaveOrganiser(music).GetRows()[1].name, u"Flute 2");
    // The small stave has moved the viola from 3 to 4. This new one has the full size, so it
    // counts as a player of its own and is told apart by a letter.
    list.AddStaveBeside(music.GetStaveAt(4), true, EditContext());
    EXPECT_EQ(StaveOrganiser(music).GetRows().back().name, u"Viola (b)");
}

// The paper of a new score is read again while its instruments are chosen already.
TEST_F(StaveOrganiserTest, AnotherScoreGetsTheSameInstruments) {
    // Optional, because it is built within the block below but used after the score it was read
    // from is gone. It must not depend on that score any longer.
    std::optional<StaveOrganiser> organiser;
    {
        Music old;
        FillDefaultHouseStyle(old.GetHouseStyle());
        for (const WChar* name : {u"Viola", u"Piano", u"Oboe", u"Viola"})
            old.GetInstruments().Create(Entry(name), old.GetNumStaves(), EditContext());
        StaveOrganiser staves(old);
        staves.AddExtraStaves({0}, false);
        staves.Apply(old, EditContext());
        organiser.emplace(old);
    }
    // The viola that is there already has to be used again. It becomes the topmost of the three
    // viola staves, while the flute goes and an oboe is created.
    const Stave* const viola = &music.GetStaveAt(3);
    organiser->ApplyToScore(music, EditContext());
    EXPECT_EQ(Staves(), "VVPPOV");
    EXPECT_EQ(&music.GetStaveAt(0), viola);
}

TEST_F(StaveOrganiserTest, AnotherScoreGetsTheSameHands) {
    const struct {
        void (*change)(StaveOrganiser& organiser);
        // Upper hand t, lower hand b. An extra stave takes the clef of the hand it was added to,
        // so one under the first gives ttb and one under the second tbb.
        const char* clefs; // of the piano
    } cases[] = {
        {[](auto& list) { list.AddExtraStaves({0}, true); }, "ttb"},
        {[](auto& list) { list.AddExtraStaves({1}, true); }, "tbb"},
        {[](auto& list) { list.DeleteRows({0}); }, "b"},
        {[](auto& list) { list.DeleteRows({1}); }, "t"},
    };
    // The piano is either there and adapted or created from nothing; both ways have to end with
    // the same hands.
    for (const bool hasPiano : {true, false})
        for (const auto& each : cases) {
            Music old;
            Music made;
            for (Music* const score : {&old, &made}) {
                FillDefaultHouseStyle(score->GetHouseStyle());
                if (score == &old || hasPiano)
                    score->GetInstruments().Create(Entry(u"Piano"), 0, EditContext());
            }
            StaveOrganiser staves(old);
            each.change(staves);
            staves.Apply(old, EditContext());
            StaveOrganiser(old).ApplyToScore(made, EditContext());
            std::string clefs;
            for (const auto& stave : made.Staves()) {
                const StaveState& state = stave->GetPartStateAtBar(PartSelection(), 1, 0);
                // The instrument's entry supplies the clef of the upper hand, and whatever differs
                // from it is written as b.
                const bool isTreble =
                    state.GetClefStyle()->GetId() == StyleId(Entry(u"Piano").clef);
                clefs += isTreble ? 't' : 'b';
            }
            EXPECT_EQ(clefs, each.clefs) << hasPiano;
        }
}

TEST_F(StaveOrganiserTest, AnotherScoreGetsTheSameOutputsByName) {
    Music old;
    FillDefaultHouseStyle(old.GetHouseStyle());
    old.GetInstruments().Create(Entry(u"Viola"), 0, EditContext());
    const auto connect = [](Music& score, std::initializer_list<const WChar*> names) {
        for (const WChar* name : names) {
            score.GetPlaybackData().connections.push_back(std::make_unique<MIDIConnection>());
            score.GetPlaybackData().connections.back()->Name = name;
        }
    };
    connect(old, {u"Synthesiser", u"Piano"});
    connect(music, {u"Organ", u"Piano", u"Synthesiser"});
    // Connection 0 is the Synthesiser in the old score but the Organ in the new one. The number
    // must therefore be looked up by name, which gives 2.
    old.GetStaveAt(0).GetChannel().SetConnection(0, EditContext());
    StaveOrganiser organiser(old);
    organiser.ApplyToScore(music, EditContext());
    ASSERT_EQ(Staves(), "V");
    EXPECT_EQ(music.GetStaveAt(0).GetChannel().GetConnection(), 2);
    // The viola is listed as reconnected, since its output was changed in the new score.
    EXPECT_EQ(organiser.GetReconnectedStaves().size(), 1U);
}

TEST_F(StaveOrganiserTest, StavesPlayOnWhatIsChosenForThem) {
    StaveOrganiser organiser(music);
    organiser.SetConnection({0}, 2);
    // The last argument is the connection of the new player. The oboe goes into row 1, behind the
    // flute, and can be asked for its output before it has a stave.
    organiser.AddInstrument(Entry(u"Oboe"), orchestra, 1);
    EXPECT_EQ(organiser.GetConnection(0), 2);
    EXPECT_EQ(organiser.GetConnection(1), 1);
    organiser.AddExtraStaves({0}, false);
    // Row 0 is the extra stave from the line before, so this one is added to an extra stave and
    // still has to take over the flute's connection 2.
    organiser.AddExtraStaves({0}, true);
    organiser.Apply(music, EditContext());
    ASSERT_EQ(Staves(), "FFFOPPV");
    for (const int flute : {0, 1, 2})
        EXPECT_EQ(music.GetStaveAt(flute).GetChannel().GetConnection(), 2);
    EXPECT_EQ(music.GetStaveAt(3).GetChannel().GetConnection(), 1);
    // Nothing was chosen for the viola, so it stays at -1.
    EXPECT_EQ(music.GetStaveAt(6).GetChannel().GetConnection(), -1);
    const std::vector<Stave*>& reconnected = organiser.GetReconnectedStaves();
    // The three flutes and the oboe, in the order of the score. Piano and viola are left out
    // because their outputs did not change.
    ASSERT_EQ(reconnected.size(), 4U);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(music.GetStaveNumber(*reconnected[static_cast<size_t>(i)]), i);
}
