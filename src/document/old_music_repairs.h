#pragma once

#include <cstdint>

class Music;
class Score;

// Gives music from a file of that FileVersion the values that later versions count on. Answers
// whether items of staves were changed. Without undo: nobody works on the score yet.
bool RepairOldMusic(Music& music, uint32_t fileVersion);
// The same for what belongs to the whole score, once it is read.
void RepairOldScore(Score& score, uint32_t fileVersion);
