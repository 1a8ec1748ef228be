#pragma once

#include "score/housestyle/house_style_exchange.h"

class Score;

// The house style of a score on its own, as house-style files and copied music hold it. That of a
// part has the part's values for all that parts decide themselves.
void WriteHouseStyle(ScoreOutStream& stream, const Score& score, int32_t part = kFullScore);
void ImportHouseStyle(ScoreInStream& stream, Score& score, const HouseStyleImport& import,
                      const EditContext& edit);
// What a new score takes from another house style. The look of its parts is chosen with its paper.
HouseStyleImport GetStyleOfNewScore();
