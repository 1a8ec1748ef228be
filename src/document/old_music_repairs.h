#pragma once

#include <cstdint>

class Music;

// Gives music from a file of that FileVersion the values that later versions count on. Answers
// whether items of staves were changed. Without undo: nobody works on the score yet.
bool RepairOldMusic(Music& music, uint32_t fileVersion);
