/*
 * Works out which voices sing a lyric item, as a mask with one bit for each voice.
 * GetVoicesOfVerse tells what a text style asks for, FindSingers looks at the notes that are
 * really there, and AreSungBy builds on the latter.
 */
#include "score/lyrics/lyric_voices.h"

#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/syllables.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>

uint8_t GetVoicesOfVerse(const TextStyle& verse) {
    if (verse.GetId() == StyleIds::TextStaffSpaceHypenLyricsVerse1) return kAllVoices;
    const bool isSecond = verse.GetId() == StyleIds::TextStaffSpaceHypenLyricsVerse2;
    int voices = 0;
    // Voices 1 and 3 give 1 | 4 = 5. The second verse is for voice 2, whatever its name says.
    for (const int voice : isSecond ? std::vector<int>{2} : ParseVoiceNumbers(verse.GetName()))
        if (voice >= 1) voices |= 1 << (voice - 1);
    return static_cast<uint8_t>(voices & kAllVoices);
}

bool HasOwnVoices(const LyricItem& words) {
    const TextStyle* const verse = words.GetTextStyle();
    return verse && words.Voices() != GetVoicesOfVerse(*verse);
}

uint8_t FindSingers(const LyricItem& words) {
    uint8_t singers = 0;
    for (const uint8_t voice : {1, 2, 4, 8}) {
        const NoteRest* const note = words.GetBar()->FindNoteRestItem(words.Position(), voice);
        if (note && note->Position() == words.Position()) singers |= voice;
    }
    // Beside words that do, those that have the voice of their verse mean it, too.
    const bool areOfVoice = words.Voices() != kAllVoices &&
                            std::ranges::any_of(words.GetBar()->Items(), [](const Item* item) {
                                const auto* const other = As<LyricItem>(item);
                                return other && HasOwnVoices(*other);
                            });
    // If the item's voices share none of the singers, all singers stay: voices 2 with singers 3
    // gives 2, with singers 1 it gives 1.
    return areOfVoice && words.SharesVoice(singers) ? words.Voices() & singers : singers;
}

bool AreSungBy(const LyricItem& words, uint8_t voices) {
    const int singers = FindSingers(words);
    // Not knowing the voices or the singers counts as a match.
    return voices == 0 || singers == 0 || (singers & voices) != 0;
}

const LyricItem* FindWordsOf(const StaveBase& stave, const TextStyle& verse, uint8_t voices) {
    // The search starts at bar 1, and the voices must match exactly; a shared one isn't enough.
    for (int i = 1; i < stave.GetNumBarEntries(); ++i)
        for (const Item* const item : stave.GetBarAt(i)->Items())
            if (const auto* const words = As<LyricItem>(item);
                words && words->Voices() == voices && words->GetTextStyle() == &verse)
                return words;
    return nullptr;
}
