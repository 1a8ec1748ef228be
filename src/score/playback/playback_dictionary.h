#pragma once

#include "score/playback/music_keyword.h"

#include <unordered_map>
#include <vector>

// Finds in the texts of a score the words that mean something to playback. Answers are remembered,
// since scores say the same things again and again: make a new one when the words have changed.
class PlaybackDictionary {
public:
    struct Match {
        const MusicKeyword* word;
        int position; // in the text; -1 for a pattern, which means the whole text
    };

    explicit PlaybackDictionary(const KeywordList& words);

    // In the order of the text, patterns last. Of several words that begin at one letter, the
    // longest counts. Instructions to repeat are among them only when they are no patterns.
    const std::vector<Match>& FindMatches(const String& text) const;

private:
    std::vector<Match> Search(const String& text) const;
    const MusicKeyword* FindWordAt(const String& text, int position) const;

    std::unordered_map<WChar, std::vector<const MusicKeyword*>> byFirstLetter_; // long words first
    std::vector<const MusicKeyword*> patterns_;
    mutable std::unordered_map<String, std::vector<Match>> answers_;
};
