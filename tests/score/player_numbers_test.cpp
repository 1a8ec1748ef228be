/*
 * Creates players from text entries, lets NumberPlayers number those that share a name, and
 * compares all full and short names as one string. Numbering is first done for the whole score and
 * repeated, then done after each added player with the names from before it. A name that occurs
 * once stays bare until a second player takes it.
 */
#include "score/instruments/player_numbers.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

TEST(PlayerNumbers, PlayersOfTheSameNameGetThem) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    const auto add = [&](const String& entry) {
        // The current stave count is the place to insert, so players stay in the order of their
        // entries.
        music.GetInstruments().Create(DefaultInstrument(*ReadTreeNodeFromString(entry)),
                                      music.GetNumStaves(), EditContext());
    };
    for (const WChar* entry : {u"Instrument \"a\" {FullName \"Trumpet\" ShortName \"Tpt.\"}",
                               u"Instrument \"b\" {FullName \"Horn\" ShortName \"Hn.\"}",
                               u"Instrument \"a\" {FullName \"Trumpet\" ShortName \"Tpt.\"}",
                               u"Instrument \"c\" {}", u"Instrument \"c\" {}"})
        add(entry);
    const auto names = [&] {
        String text;
        for (const auto& player : music.GetInstruments().GetInstruments())
            for (const auto kind : {Instrument::FullName, Instrument::ShortName})
                text += player->GetNameText(kind, {}).GetPlainText({}) + u"|";
        return text;
    };
    NumberPlayers(music, {}, EditContext());
    // The last four bars after "Tpt. 2|" are the empty names of two players: equal but empty names
    // get no number.
    const String numbered = u"Trumpet 1|Tpt. 1|Horn|Hn.|Trumpet 2|Tpt. 2|||||";
    EXPECT_EQ(names(), numbered);
    NumberPlayers(music, {}, EditContext());
    EXPECT_EQ(names(), numbered) << "papers have their numbers already";

    const ScopedEdit edit(music, u"Instruments");
    for (const WChar* newcomer : {u"Trumpet", u"Horn"}) {
        // The names must be taken before the newcomer is added, so that NumberPlayers can tell old
        // names from new.
        const PlayerNames before = GetPlayerNames(music);
        add(String(u"Instrument \"a\" {FullName \"") + newcomer + u"\" ShortName \"N.\"}");
        NumberPlayers(music, before, edit);
    }
    // The third Trumpet gets 3 on its short name too, though no other player is called "N."; the
    // second Horn also turns the old one into Horn 1.
    EXPECT_EQ(names(), u"Trumpet 1|Tpt. 1|Horn 1|Hn. 1|Trumpet 2|Tpt. 2|||||Trumpet 3|N. 3|Horn 2|"
                       u"N. 2|");
}
