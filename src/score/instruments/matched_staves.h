#pragma once

#include "core/text/text.h"

#include <vector>

class EditContext;
class Instrument;
class Music;

// How the players of a score differ from those of another one, whose music is to stand behind its
// own. The same are those that were made from one entry of the catalogue, the second violin from
// the second.
struct PlayerDifferences {
    std::vector<const Instrument*> missing; // that only the other score has
    std::vector<const Instrument*> further; // that it lacks
    bool isOtherOrder = false;
    // Otherwise one is unknown, has more staves in the other score, or another name.
    bool canBeMatched = true;
};
PlayerDifferences ComparePlayers(const Music& music, const Music& other);

// They join the score, with their names, and rest there.
void AddPlayers(Music& music, const std::vector<const Instrument*>& missing,
                const EditContext& edit);
// Gives the other score the players of this one, in its order; none that it has goes.
void ArrangeStavesLike(const Music& music, Music& other);
