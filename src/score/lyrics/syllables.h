#pragma once

#include <cstdint>
#include <vector>

class String;
class TextStyle;

// The numbers in the name of a verse: "Lyrics 1-3" gives 1, 2 and 3. Every digit is a number.
std::vector<int> ParseVoiceNumbers(const String& name);
// The voices whose notes play with the words of a verse.
uint8_t GetVoicesOfVerse(const TextStyle& verse);

// Takes the first syllable off a text that is to stand under notes, one syllable under each. The
// number of a verse goes with it.
enum class SyllableEnd { Word, Hyphen, Text };
SyllableEnd TakeSyllable(String& text, String& syllable);
