#pragma once

#include "core/text/chars.h"

#include <vector>

class ScoreInStream;
class ScoreOutStream;
class Stave;

// Lists of staves are stored as their places in the score. Staves that are not written with it are
// left out.
void WriteStaveList(ScoreOutStream& stream, const WChar* key, const std::vector<Stave*>& staves);
std::vector<Stave*> ReadStaveList(ScoreInStream& stream, const WChar* key);
