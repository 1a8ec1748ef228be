#include "score/instruments/player_numbers.h"

#include "core/text.h"
#include "score/edit_context.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/music.h"

#include <map>

static String GetPlainName(const Instrument& player, Instrument::NameKind kind) {
    return player.GetNameText(kind, {}).GetPlainText({});
}

void NumberPlayers(Music& music) {
    const EditContext building;
    const auto& players = music.GetInstruments().GetInstruments();
    std::map<String, std::vector<Instrument*>> playersOfName;
    for (const auto& player : players)
        playersOfName[GetPlainName(*player, Instrument::FullName)].push_back(player.get());
    for (const auto& [name, namesakes] : playersOfName) {
        if (name.IsEmpty() || namesakes.size() < 2) continue;
        int number = 0;
        for (Instrument* const player : namesakes) {
            const String end = u" " + String::FromInt(++number);
            for (const auto kind : {Instrument::FullName, Instrument::ShortName})
                player->SetName(kind, GetPlainName(*player, kind) + end, building);
        }
    }
    UpdateNameMargins(music, building);
}
