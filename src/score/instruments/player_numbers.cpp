/*
 * Adds numbers to players who share a full name once others have joined. GetPlayerNames counts the
 * names beforehand, and NumberPlayers compares these counts with the present ones, so that names
 * which nobody new bears stay as they are.
 */
#include "score/instruments/player_numbers.h"

#include "score/edit_context.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"

#include <vector>

static String GetPlainName(const Instrument& player, Instrument::NameKind kind) {
    return player.GetNameText(kind, {}).GetPlainText({});
}

static String AddNumber(const String& name, int number) {
    return name + u' ' + String::FromInt(number);
}

PlayerNames GetPlayerNames(const Music& music) {
    PlayerNames names;
    for (const auto& player : music.GetInstruments().GetInstruments())
        ++names[GetPlainName(*player, Instrument::FullName)];
    return names;
}

void NumberPlayers(Music& music, const PlayerNames& before, const EditContext& edit) {
    // Collected before anybody is renamed and not updated, so all the tests below see the names as
    // they were at the start.
    std::map<String, std::vector<Instrument*>> playersOfName;
    for (const auto& player : music.GetInstruments().GetInstruments())
        playersOfName[GetPlainName(*player, Instrument::FullName)].push_back(player.get());
    for (const auto& [name, namesakes] : playersOfName) {
        const auto old = before.find(name);
        const bool hasNewcomers =
            old == before.end() || static_cast<int>(namesakes.size()) > old->second;
        // A single player needs a number too if the first is taken: beside "Violin 1" and "Violin
        // 2", a new "Violin" becomes "Violin 3".
        const bool isAlone = namesakes.size() < 2 && !playersOfName.contains(AddNumber(name, 1));
        if (name.IsEmpty() || !hasNewcomers || isAlone) continue;
        int number = 0;
        for (Instrument* const player : namesakes) {
            // The number only grows, so namesakes never get the same one, and it skips those that
            // others already bear.
            do
                ++number;
            while (playersOfName.contains(AddNumber(name, number)));
            // The short name gets the same number as the full one; an empty name stays empty.
            for (const auto kind : {Instrument::FullName, Instrument::ShortName})
                if (const String plain = GetPlainName(*player, kind); plain.IsNotEmpty())
                    player->SetName(kind, AddNumber(plain, number), edit);
        }
    }
}
