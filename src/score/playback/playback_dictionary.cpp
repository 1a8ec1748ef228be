/*
 * Looks up playback words in texts through an index by first letter and a store of earlier
 * answers. The constructor sorts plain words and patterns apart, Search walks a text once for the
 * words and then tries the patterns, and FindMatches calls it only for texts not seen before.
 * Index and answers hold bare pointers into the keyword list, so its entries must outlive the
 * dictionary.
 */
#include "score/playback/playback_dictionary.h"

#include <algorithm>

PlaybackDictionary::PlaybackDictionary(const KeywordList& words) {
    for (const auto& word : words) {
        const auto* entry = As<MusicKeyword>(word);
        if (!entry) continue;
        if (entry->IsRegExp())
            patterns_.push_back(entry);
        else if (entry->GetText().IsNotEmpty())
            byFirstLetter_[entry->GetFoldedText().At(0)].push_back(entry);
    }
    for (auto& [letter, entries] : byFirstLetter_)
        std::stable_sort(entries.begin(), entries.end(), [](const auto* a, const auto* b) {
            // FindWordAt takes the first entry that matches, so the longer must stand first. The
            // sort is stable: words of equal length keep the order of the list.
            return a->GetText().Length() > b->GetText().Length();
        });
}

const std::vector<PlaybackDictionary::Match>&
PlaybackDictionary::FindMatches(const String& text) const {
    const auto known = answers_.find(text);
    if (known != answers_.end()) return known->second;
    // References into an unordered_map survive later insertions, so callers may keep one answer
    // while asking for others.
    return answers_.emplace(text, Search(text)).first->second;
}

const MusicKeyword* PlaybackDictionary::FindWordAt(const String& text, int position) const {
    const auto entries = byFirstLetter_.find(ToLowerChar(text.At(position)));
    if (entries == byFirstLetter_.end()) return nullptr;
    const auto found =
        std::find_if(entries->second.begin(), entries->second.end(),
                     [&](const MusicKeyword* word) { return word->MatchesAt(text, position); });
    return found == entries->second.end() ? nullptr : *found;
}

// Behind a tilde, "p41" and "p 41" choose a program: that is no dynamic.
static bool IsMessage(const String& text, int position) {
    // In "~p 41" the tilde is at 0 and the letter at 1; the blank is skipped and "4" makes it a
    // message. A letter before the first tilde is never one.
    const int tilde = text.FindFirst(u'~');
    if (tilde < 0 || tilde > position) return false;
    int next = position + 1;
    while (text.At(next) == u' ')
        ++next;
    return IsDigitChar(text.At(next));
}

std::vector<PlaybackDictionary::Match> PlaybackDictionary::Search(const String& text) const {
    std::vector<Match> matches;
    int position = 0;
    while (position < text.Length()) {
        if (!IsLetterChar(text.At(position)) || IsMessage(text, position)) {
            ++position;
            continue;
        }
        if (const MusicKeyword* const word = FindWordAt(text, position)) {
            matches.push_back({word, position});
            position += word->GetText().Length();
        }
        // Whether or not a word was found, the remaining letters are skipped, so that no search
        // begins in the middle of a word.
        while (IsLetterChar(text.At(position)))
            ++position;
    }
    for (const MusicKeyword* const pattern : patterns_) {
        const bool isInstruction = pattern->category == MusicKeyword::Category::RepeatBehaviour;
        if (!isInstruction && pattern->MatchesRegExp(text, false)) matches.push_back({pattern, -1});
    }
    return matches;
}
