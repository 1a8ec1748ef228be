#pragma once

#include <cstdint>

class LyricItem;
class StaveBase;
class TextStyle;

// A verse gives its words voices for playback; they are sung to the notes that they stand under.

// The voices whose notes play with the words of a verse.
uint8_t GetVoicesOfVerse(const TextStyle& verse);
// Whether words were given other voices than their verse has: then they are theirs alone.
bool HasOwnVoices(const LyricItem& words);
// The voices that sing words in a bar. 0: no note begins above them.
uint8_t FindSingers(const LyricItem& words);
// Whether one of those voices sings them, or nobody does. 0: any.
bool AreSungBy(const LyricItem& words, uint8_t voices);
// Some of a verse that have exactly those voices. Null: none.
const LyricItem* FindWordsOf(const StaveBase& stave, const TextStyle& verse, uint8_t voices);
