/*
 * Looks ahead from an item for the next dynamic, or for the next hairpin or slope word, in the
 * voices they share. Both searches give GoOn a source of items and a test; it walks on bar by bar
 * until the test says yes, the distance is used up, the bars end or another song begins. Dynamics
 * are also sought among the neighbour staves' signs, slopes in the item's own stave alone.
 */
#include "playback/items/next_dynamic.h"

#include "playback/items/neighbour_signs.h"
#include "playback/render/midi_renderer.h"
#include "playback/words/played_text.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/lines/hairpin.h"
#include "score/playback/volume_slope.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

// Null for all other items.
const Text* AsPlayedWords(const Item& item) {
    const Text* const text = AsPlayedText(item);
    // Chord symbols are texts too; left in, their letters could match a word.
    return text && !text->IsChordSymbol() ? text : nullptr;
}

// Calls `isFound` with the items behind and their distances, until it says yes. `getItems` answers
// those of a bar, by position.
template <typename GetItems, typename IsFound>
void GoOn(const Item& from, int furthest, GetItems getItems, IsFound isFound) {
    const StaveBase& stave = from.GetBar()->GetStave();
    const int32_t start = from.GetStart();
    for (int i = from.GetBar()->GetIndex(); const Bar* const bar = stave.GetBarAt(i); ++i) {
        // The bar of the item itself may begin a song, so only later bars are tested.
        const bool isNextSong = i > from.GetBar()->GetIndex() && BeginsSong(stave.GetMusic(), i);
        if (isNextSong || bar->GetStartPosition() - start > furthest) return;
        for (const Item* const item : getItems(*bar)) {
            const int distance = item->GetStart() - start;
            // Relies on the items being in order of position. It leaves this bar alone; the test
            // above ends the whole search at the next bar that starts too far away.
            if (distance > furthest) break;
            // A distance of 0 is left out, and with it the item itself and what stands beside it.
            // Voices are bit masks: 1 and 3 share a bit, 1 and 2 do not.
            if (distance > 0 && item->Voices() & from.Voices() && isFound(*item, distance)) return;
        }
    }
}

// With those at the other hand's stave that count for this one.
std::vector<const Item*> GetDynamics(const Bar& bar, const MIDIRenderer& renderer) {
    std::vector<const Item*> items =
        FindNeighbourSigns(static_cast<const Stave&>(bar.GetStave()), bar.GetIndex(), renderer);
    std::ranges::copy(bar.Items(), std::back_inserter(items));
    // The neighbours' signs were put in first and the sort is stable, so in a tie the neighbour's
    // dynamic is met first and ends the search.
    std::ranges::stable_sort(items, {}, &Item::Position);
    return items;
}

} // namespace

std::optional<NextDynamic> FindNextDynamic(const Item& from, int furthest,
                                           const MIDIRenderer& renderer) {
    std::optional<NextDynamic> found;
    const auto getItems = [&](const Bar& bar) { return GetDynamics(bar, renderer); };
    GoOn(from, furthest, getItems, [&](const Item& item, int distance) {
        const Text* const text = AsPlayedWords(item);
        if (!text) return false;
        const String plain = text->GetStyledString().GetPlainText(PartSelection());
        // Each match overwrites the one before, so of several volume words in a text the last
        // counts. A text with none lets the search go on.
        for (const auto& match : renderer.GetStaveWords().FindMatches(plain))
            if (match.word->category == MusicKeyword::Category::Volume)
                found = {distance, static_cast<float>(match.word->volume)};
        return found.has_value();
    });
    return found;
}

int FindNextSlope(const Item& from, int furthest) {
    int found = furthest;
    // The return type is spelled out to keep the reference; a deduced one would copy the list for
    // every bar.
    const auto getItems = [](const Bar& bar) -> const ItemList& { return bar.Items(); };
    GoOn(from, furthest, getItems, [&](const Item& item, int distance) {
        const Text* const text = AsPlayedWords(item);
        const bool isSlope =
            text ? FindVolumeSlope(text->GetStyledString().GetPlainText(PartSelection())) != 0
                 : As<Hairpin>(item) != nullptr;
        if (isSlope) found = distance;
        return isSlope;
    });
    return found;
}
