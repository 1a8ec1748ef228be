#pragma once

#include <cstdint>

class EditContext;
class Music;
class Score;

bool IsSharedPart(const Music& music, int32_t part);

// A part of several players, such as a vocal score: their names stand beside its staves as they do
// in the score, not in a list on its first page. With many staves it is read like a score, too: it
// has the size of that, and turns pages where they are full. Other parts stay as they are. The part
// is that of the edit.
void SetUpSharedPart(Score& score, const EditContext& edit);
