/*
 * Pairs the players of two scores by their catalogue entries and supplies those that one score
 * lacks. ComparePlayers reports the differences; its missing players can go to AddPlayers, which
 * uses the entry of each without a test and so relies on all of them having one. ArrangeStavesLike
 * then brings the other score into the same order. The comparison takes the players from the
 * staves, so their order is that of the staves.
 */
#include "score/instruments/matched_staves.h"

#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/newcomer_parts.h"
#include "score/instruments/player_numbers.h"
#include "score/instruments/stave_organiser.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <set>

namespace {

using Players = std::vector<const Instrument*>;

// Neighbouring staves of one instrument give a single player. A stave without an instrument gives
// a null one, for which FindEntry finds nothing, so ComparePlayers reports that the scores can't
// be matched.
Players GetPlayers(const Music& music) {
    Players players;
    for (const auto& stave : music.Staves())
        if (players.empty() || players.back() != stave->GetInstrument())
            players.push_back(stave->GetInstrument());
    return players;
}

const DefaultInstrument* FindEntry(const Instrument* player) {
    return player ? GetDefaultInstruments().FindByName(player->GetDefaultInstrumentName())
                  : nullptr;
}

String GetName(const Instrument* player) {
    return player->GetNameText(Instrument::FullName, PartSelection()).GetPlainText(PartSelection());
}

// Of two singers, and of staves for any instrument, the names tell who is who.
bool AreOthers(const Instrument* player, const Instrument* there, const Players& all) {
    // Equal names settle it. Different ones count if the entry has no full name, or if somebody in
    // this score bears the other's name: "Soprano 1" is not "Soprano 2" when both sing here.
    const String name = GetName(there);
    if (GetName(player) == name) return false;
    return FindEntry(there)->GetFullName().IsEmpty() ||
           std::ranges::find(all, name, GetName) != all.end();
}

} // namespace

PlayerDifferences ComparePlayers(const Music& music, const Music& other) {
    PlayerDifferences differences;
    const Players all = GetPlayers(music);
    differences.further = all;
    const Players there = GetPlayers(other);
    // Entries are compared by pointer below, and two unknown players would both have null and seem
    // the same. On this early return missing stays empty and further holds everybody.
    differences.canBeMatched = std::ranges::all_of(differences.further, FindEntry) &&
                               std::ranges::all_of(there, FindEntry);
    if (!differences.canBeMatched) return differences;
    for (const Instrument* const player : there) {
        Players& here = differences.further;
        // Each player that is found leaves the list, so two players of one entry are paired one
        // after the other, and whoever remains at the end is further.
        const auto same = std::ranges::find(here, FindEntry(player),
                                            [](const auto* one) { return FindEntry(one); });
        const bool isMissing = same == here.end();
        // A missing player will be made with as many staves as the entry has, so an entry with two
        // can't take over the music of a player with three.
        const int staves = isMissing ? FindEntry(player)->numStaves : (*same)->GetStaveCount();
        if (staves < player->GetStaveCount()) differences.canBeMatched = false;
        if (isMissing) {
            differences.missing.push_back(player);
            continue;
        }
        // Paired players are erased, so in equal order the match is always the first one left. A
        // further player in front counts as another order too: with A, B, C here and A, C there, C
        // is found behind B.
        differences.isOtherOrder = differences.isOtherOrder || same != here.begin();
        if (AreOthers(*same, player, all)) differences.canBeMatched = false;
        here.erase(same);
    }
    return differences;
}

void AddPlayers(Music& music, const Players& missing, const EditContext& edit) {
    if (missing.empty()) return;
    // The players, their parts and their names must be noted before Apply brings in the newcomers,
    // since the steps after it compare with them.
    const Players before = GetPlayers(music);
    const NewcomerParts parts(music);
    const PlayerNames names = GetPlayerNames(music);
    StaveOrganiser organiser(music);
    for (const Instrument* const player : missing) {
        const DefaultInstrument& entry = *FindEntry(player);
        organiser.AddInstrument(entry, organiser.FindOrderFor(entry));
    }
    organiser.Apply(music, edit);
    // Singers and others with names of their own keep them.
    Players unnamed = missing;
    for (const auto& player : music.GetInstruments().GetInstruments()) {
        // Newcomers are told by their address, so this relies on Apply keeping the objects of the
        // players that were there.
        if (std::ranges::find(before, player.get()) != before.end()) continue;
        const auto same = std::ranges::find(unnamed, FindEntry(player.get()),
                                            [](const auto* one) { return FindEntry(one); });
        if (same == unnamed.end()) continue;
        for (const auto kind : {Instrument::FullName, Instrument::ShortName})
            player->SetName(
                kind, (*same)->GetNameText(kind, PartSelection()).GetPlainText(PartSelection()),
                edit);
        // Each name is given once, so two newcomers of one entry get the names of two different
        // players.
        unnamed.erase(same);
    }
    // Numbers depend on how many share a full name, so the names must be set first.
    NumberPlayers(music, names, edit);
    parts.Create(edit);
}

void ArrangeStavesLike(const Music& music, Music& other) {
    StaveOrganiser(music).ApplyToScore(other, EditContext());
}
