#pragma once

#include "score/clipboard/paste_selection.h"

// Words that come back some notes further on or earlier on their stave, as where a syllable was
// forgotten: each moves by as many notes as the first one, whatever those last. The start is that
// of the copies. Empty for all other music, which moves by a time.
std::vector<PasteSelection> MoveWordsByNotes(const Music& music, const CopiedMusic& copied,
                                             int stave, int32_t start);
