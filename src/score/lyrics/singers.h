#pragma once

#include <cstdint>

class LyricItem;

// A verse gives its words voices for playback; they are sung to the notes that they stand under.

// Whether words were given other voices than their verse has: then they are theirs alone.
bool HasOwnVoices(const LyricItem& words);
// The voices that sing words in a bar. 0: no note begins above them.
uint8_t FindSingers(const LyricItem& words);
