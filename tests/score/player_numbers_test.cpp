#include "score/instruments/player_numbers.h"

#include "core/tree_node.h"
#include "core/tree_node_reader.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

TEST(PlayerNumbers, PlayersOfTheSameNameGetThem) {
    Music music;
    BuildEmptyScore(music, 0, 1);
    for (const WChar* entry : {u"Instrument \"a\" {FullName \"Trumpet\" ShortName \"Tpt.\"}",
                               u"Instrument \"b\" {FullName \"Horn\" ShortName \"Hn.\"}",
                               u"Instrument \"a\" {FullName \"Trumpet\" ShortName \"Tpt.\"}",
                               u"Instrument \"c\" {}", u"Instrument \"c\" {}"})
        music.GetInstruments().Create(DefaultInstrument(*ReadTreeNodeFromString(entry)),
                                      music.GetNumStaves(), EditContext());
    const auto names = [&] {
        String text;
        for (const auto& player : music.GetInstruments().GetInstruments())
            for (const auto kind : {Instrument::FullName, Instrument::ShortName})
                text += player->GetNameText(kind, {}).GetPlainText({}) + u"|";
        return text;
    };
    NumberPlayers(music);
    const String numbered = u"Trumpet 1|Tpt. 1|Horn|Hn.|Trumpet 2|Tpt. 2|||||";
    EXPECT_EQ(names(), numbered);
    NumberPlayers(music);
    EXPECT_EQ(names(), numbered) << "papers have their numbers already";
}
