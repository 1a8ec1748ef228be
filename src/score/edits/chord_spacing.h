#pragma once

#include <vector>

class Bar;
class Music;
class SpacingList;
struct PartSelection;

// Widens the columns of a bar where its chord symbols, diagrams, numerals or figures would run into
// each other. `bars` are those of all staves that the part shows.
void MakeRoomForChords(SpacingList& list, const std::vector<const Bar*>& bars, const Music& music,
                       const PartSelection& part);
