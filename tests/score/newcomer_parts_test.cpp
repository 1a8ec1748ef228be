/*
 * Checks which instruments have parts after another one has joined the score. Each case creates
 * some oboes, gives parts to a few of them, adds one more within an edit and compares the
 * instruments that have parts, then does so again after an Undo.
 */
#include "score/instruments/newcomer_parts.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/instrument_parts.h"
#include "score/music_parts.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

TEST(NewcomerParts, InstrumentsThatJoinReadWhatTheOthersRead) {
    const struct {
        int instruments;
        std::set<int> withParts;
        std::set<int> expected;
    } cases[] = {
        {2, {0, 1}, {0, 1, 2}}, // as the others
        {2, {0}, {0, 2}},       // who had none still does without
        {2, {}, {}},            // a score without parts
        {1, {}, {0, 1}},        // who was alone isn't any more
    };
    const DefaultInstrument oboe(
        *ReadTreeNodeFromString(u"Instrument \"Oboe\" {FullName \"Oboe\"}"));
    for (const auto& each : cases) {
        Music music;
        BuildEmptyScore(music, 0, 2);
        const auto add = [&](const EditContext& edit) {
            music.GetInstruments().Create(oboe, music.GetNumStaves(), edit);
        };
        for (int i = 0; i < each.instruments; ++i)
            add(EditContext());
        // Here i counts instruments but is used as a stave number, which fits because each oboe
        // has one stave.
        for (const int i : each.withParts)
            music.GetParts().Add({&music.GetStaveAt(i)}, EditContext());
        {
            const ScopedEdit edit(music, u"Instruments");
            // Made before the newcomer is added and put to use after it, since the outcome depends
            // on how the score stood before: an instrument that was alone gets a part as well.
            const NewcomerParts parts(music);
            add(edit);
            parts.Create(edit);
        }
        EXPECT_EQ(GetInstrumentsWithParts(music), each.expected);
        // Instrument and parts came in one step, so a single Undo has to take back both.
        music.GetHistory().Undo();
        EXPECT_EQ(GetInstrumentsWithParts(music), each.withParts);
    }
}
