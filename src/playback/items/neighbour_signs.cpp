/*
 * Collects the signs in one bar of the staves next to a given one, within the same instrument,
 * that count for it as well. FindNeighbourSigns chooses the staves and merges what it finds by
 * position, while ReachesTo judges each item by type, option, voice and distance. The pointers in
 * the result still belong to the bars they came from.
 */
#include "playback/items/neighbour_signs.h"

#include "playback/items/arpeggio_playback.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/instruments/instrument.h"
#include "score/lines/hairpin.h"
#include "score/options/playing_options.h"
#include "score/playback/volume_slope.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <cstdlib>

namespace {

// A text counts if it reads as a slope, or if the stave dictionary finds a word for a volume or a
// change of volume in it.
bool IsDynamic(const Item& item, const MIDIRenderer& renderer) {
    if (As<Hairpin>(item)) return true;
    if (item.TypeId() != TypeCode::Text) return false;
    const StyledString& text = static_cast<const Text&>(item).GetStyledString();
    const String plain = text.GetPlainText(PartSelection());
    const auto& matches = renderer.GetStaveWords().FindMatches(plain);
    return FindVolumeSlope(plain) != 0 ||
           std::any_of(matches.begin(), matches.end(), [](const auto& match) {
               return match.word->category == MusicKeyword::Category::Volume ||
                      match.word->category == MusicKeyword::Category::VolumeChange;
           });
}

// `side` is 1 for items above their stave, -1 below it.
bool ReachesTo(int side, const Item& item, const MIDIRenderer& renderer) {
    // Arpeggios are settled before the option is read, so switching off shared dynamics leaves
    // them alone.
    if (item.TypeId() == TypeCode::ArpeggioLine) return IsArpeggioOver(item, side);
    if (!renderer.GetOptions().GetDynamicsAffectAdjacentStaves()) return false;
    constexpr uint8_t firstVoice = 1; // what the others have is theirs alone
    if (item.Voices() != firstVoice && item.Voices() != kAllVoices) return false;
    const int dy = item.GetDy(PartSelection());
    const auto spaces = static_cast<int>(renderer.GetOptions().GetSpacesForMultistaveDynamics());
    // The product is positive only towards the stave that asks: with side -1, a dy of -100 passes
    // this test and 100 fails. The words are looked up last, after the cheap tests.
    return dy * side > 0 && std::abs(dy) / kSpace > spaces && IsDynamic(item, renderer);
}

} // namespace

std::vector<const Item*> FindNeighbourSigns(const Stave& stave, int bar,
                                            const MIDIRenderer& renderer) {
    std::vector<const Item*> found;
    const Instrument* const instrument = stave.GetInstrument();
    if (!instrument || instrument->GetStaveCount() < 2) return found;
    const int index = instrument->IndexOfStave(stave);
    // The step is also the side: signs of the stave above (-1) must hang below it, those of the
    // stave below (1) must stand over it.
    for (const int step : {-1, 1}) {
        const int other = index + step;
        if (other < 0 || other >= instrument->GetStaveCount()) continue;
        const Bar* const items = instrument->GetStaves()[other]->GetBarAt(bar);
        if (!items) continue;
        for (const Item* item : items->Items())
            if (ReachesTo(step, *item, renderer)) found.push_back(item);
    }
    // Stable, so at the same position signs of the upper stave stay before those of the lower one.
    std::stable_sort(found.begin(), found.end(),
                     [](const Item* a, const Item* b) { return a->Position() < b->Position(); });
    return found;
}
