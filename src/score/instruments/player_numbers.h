#pragma once

#include "core/text/text.h"

#include <map>

class EditContext;
class Music;

// How many players have each name.
using PlayerNames = std::map<String, int>;
PlayerNames GetPlayerNames(const Music& music);

// Players of the same name get numbers: Trumpet 1, Trumpet 2 ... Names that no player has joined
// since `before` stay as their user has them.
void NumberPlayers(Music& music, const PlayerNames& before, const EditContext& edit);
