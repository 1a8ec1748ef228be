/*
 * Moves the words of the lower voices of a stave down by whole lines, until they are clear of the
 * voices above. It first gathers the words and looks for a bar where two voices have theirs at one
 * height. Only then does it go through the voices from the top, keeping the lowest height used so
 * far.
 */
#include "exchange/musicxml/words_of_voices.h"

#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <climits>
#include <vector>

void PartWordsOfVoices(const StaveBase& stave) {
    const EditContext building;
    std::vector<LyricItem*> words;
    bool meet = false;
    for (int i = 1; i < stave.GetNumBarEntries(); ++i) {
        const auto start = static_cast<std::ptrdiff_t>(words.size());
        for (Item* const item : stave.GetBarAt(i)->Items()) {
            auto* const each = As<LyricItem>(item);
            if (!each) continue;
            // Only words of the same bar are compared, from where its own begin in the list.
            meet = meet || std::any_of(words.begin() + start, words.end(), [&](const Item* other) {
                       return other->Voices() != each->Voices() &&
                              other->GetDy(building) == each->GetDy(building);
                   });
            words.push_back(each);
        }
    }
    if (!meet) return;
    int lowest = INT_MAX; // of the voices above
    for (const uint8_t voice : {1, 2, 4, 8}) {
        int highest = INT_MIN;
        int end = INT_MAX;
        for (const LyricItem* const each : words) {
            if (each->Voices() != voice) continue;
            highest = std::max<int>(highest, each->GetDy(building));
            end = std::min<int>(end, each->GetDy(building));
        }
        if (highest == INT_MIN) continue;
        constexpr int distance = LyricItem::kLineDistance;
        // Rounded up, so that at least one line lies between. With a distance of 10, words at -45
        // under others at -50 need (5 + 19) / 10 = 2 lines and come to -65.
        const int lines = highest > lowest - distance && lowest != INT_MAX
                              ? (highest - lowest + 2 * distance - 1) / distance
                              : 0;
        lowest = std::min(lowest, end - lines * distance);
        if (lines == 0) continue;
        // All words of the voice move equally, so its verses keep their distances.
        for (LyricItem* const each : words) {
            if (each->Voices() != voice) continue;
            const auto dy = static_cast<int16_t>(each->GetDy(building) - lines * distance);
            const BarEditContext context = each->GetBar()->Context(building);
            each->SetDy(dy, context);
            each->SetRhDy(dy, context);
        }
    }
}
