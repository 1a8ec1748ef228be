#pragma once

#include "score/playback/music_keyword.h"

class Music;

// A value of a playback word, as the dictionary's dialog shows and takes it. What each category of
// words has stands in a table of the source file.
struct KeywordValue {
    enum class Kind { None, Number, Choice, Switch };

    Kind kind = Kind::None;
    int label = 0; // a resource text; 0: none
    double minimum = 0;
    double maximum = 0;
    int step = 1;
    int decimals = 0;
    double (*get)(const MusicKeyword& word) = nullptr; // of numbers
    void (*set)(MusicKeyword& word, double value) = nullptr;
};

const KeywordValue& GetKeywordValue(MusicKeyword::Category category, bool isSecond);

String ShowKeywordValue(const MusicKeyword& word, bool isSecond, const Music& music);
// Numbers are brought within their limits; a choice that there isn't changes nothing.
void StoreKeywordValue(MusicKeyword& word, bool isSecond, const String& text, const Music& music);
std::vector<String> ListKeywordChoices(MusicKeyword::Category category, const Music& music);

// Every value as a new word of the category has it.
void ResetKeywordValues(MusicKeyword& word, MusicKeyword::Category category);
