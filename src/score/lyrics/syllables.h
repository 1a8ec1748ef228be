#pragma once

#include <vector>

class String;

// The numbers in the name of a verse: "Lyrics 1-3" gives 1, 2 and 3. Every digit is a number.
std::vector<int> ParseVoiceNumbers(const String& name);

// Takes the first syllable off a text that is to stand under notes, one syllable under each. The
// number of a verse goes with it.
enum class SyllableEnd { Word, Hyphen, Text };
SyllableEnd TakeSyllable(String& text, String& syllable);
