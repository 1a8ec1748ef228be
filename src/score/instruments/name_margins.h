#pragma once

#include "score/instruments/instrument.h"

class EditContext;
class Music;
struct PartSelection;

// Of what new music shows at the left of its systems: the widest full and the widest short name,
// and what stands between names and staves.
void FitNameMargins(Music& music, const EditContext& edit);
// The edit's part has the margins of the score again.
void FollowNameMargins(Music& music, const EditContext& partEdit);

// The margins are the user's: they move by as much as the widest names grow or shrink. Edits know
// those before and after them.
void KnowNames(const Music& music);
void MoveNameMargins(Music& music, const EditContext& edit);

// The user wants the names of the edit's part so far from its staves: all its margins go along.
void SetNameDistance(Music& music, int16_t distance, const EditContext& edit);

int GetWidestName(const Music& music, Instrument::NameKind kind, const PartSelection& part);
// From the right end of the names to the staves: what the rules say, or what brackets need.
int GetNameGap(const Music& music, const PartSelection& part);
