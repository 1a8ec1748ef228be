#pragma once

#include "score/edits/sign_columns.h"

// Where the grace notes of a bar stand unless somebody moved them: before their note, the last one
// nearest to it.
std::vector<SignColumns::Place> GetGraceNotePlaces(const Bar& bar, const PartSelection& part);
// Places for those that stand in the way of what is behind them. Others may stand farther left.
std::vector<SignColumns::Place> GetGraceNoteCollisions(const Bar& bar, const PartSelection& part);
