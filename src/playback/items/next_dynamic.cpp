#include "playback/items/next_dynamic.h"

#include "playback/render/midi_renderer.h"
#include "playback/words/played_text.h"
#include "score/bars/bar.h"
#include "score/lines/hairpin.h"
#include "score/playback/volume_slope.h"
#include "score/staves/stave_base.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

// Null for all other items.
const Text* AsPlayedWords(const Item& item) {
    const Text* const text = AsPlayedText(item);
    return text && !text->IsChordSymbol() ? text : nullptr;
}

// Calls `isFound` with the items behind and their distances, until it says yes.
template <typename IsFound>
void GoOn(const Item& from, int furthest, IsFound isFound) {
    const StaveBase& stave = from.GetBar()->GetStave();
    const int32_t start = from.GetStart();
    for (int i = from.GetBar()->GetIndex(); const Bar* const bar = stave.GetBarAt(i); ++i) {
        if (bar->GetStartPosition() - start > furthest) return;
        for (const Item* const item : bar->Items()) {
            const int distance = item->GetStart() - start;
            if (distance > furthest) break;
            if (distance > 0 && item->Voices() & from.Voices() && isFound(*item, distance)) return;
        }
    }
}

} // namespace

std::optional<NextDynamic> FindNextDynamic(const Item& from, int furthest,
                                           const MIDIRenderer& renderer) {
    std::optional<NextDynamic> found;
    GoOn(from, furthest, [&](const Item& item, int distance) {
        const Text* const text = AsPlayedWords(item);
        if (!text) return false;
        const String plain = text->GetStyledString().GetPlainText(PartSelection());
        for (const auto& match : renderer.GetStaveWords().FindMatches(plain))
            if (match.word->category == MusicKeyword::Category::Volume)
                found = {distance, static_cast<float>(match.word->volume)};
        return found.has_value();
    });
    return found;
}

int FindNextSlope(const Item& from, int furthest) {
    int found = furthest;
    GoOn(from, furthest, [&](const Item& item, int distance) {
        const Text* const text = AsPlayedWords(item);
        const bool isSlope =
            text ? FindVolumeSlope(text->GetStyledString().GetPlainText(PartSelection())) != 0
                 : As<Hairpin>(item) != nullptr;
        if (isSlope) found = distance;
        return isSlope;
    });
    return found;
}
