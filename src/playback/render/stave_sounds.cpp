/*
 * Collects the different sounds that a stave uses, in the order in which they are first heard.
 * Find walks the performance order but has the renderer follow only bars with texts, up to each
 * text in turn, and notes the sound in force after it. One play state runs through the whole walk,
 * so each sound builds on the texts before it.
 */
#include "playback/render/stave_sounds.h"

#include "playback/states/traced_bars.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

// Where the texts of a bar stand, in order.
std::vector<int16_t> FindTexts(const Bar& bar) {
    std::vector<int16_t> positions;
    for (const Item* const item : bar.Items())
        if (item->TypeId() == TypeCode::Text) positions.push_back(item->Position());
    // This drops only neighbours, so it counts on the items being sorted by position.
    positions.erase(std::unique(positions.begin(), positions.end()), positions.end());
    return positions;
}

} // namespace

StaveSounds::StaveSounds(const Music& music, const StaveOutputs& outputs,
                         const PerformanceOrder& order, const TracedBars& traces,
                         const PlaybackPreferences& preferences)
    : music_(music), order_(order), traces_(traces), libraries_(preferences),
      preparedLibraries_(libraries_.Prepare(music, outputs, order)),
      follower_(music, outputs, MIDIRenderer::Purpose::Playing) {
    // The follower gets a mere pointer; preparedLibraries_ owns what it points to.
    follower_.SetLibraries(preparedLibraries_.get());
}

std::vector<MIDIPatch> StaveSounds::Find(int stave) {
    StavePlayState state(music_.GetStaveAt(stave));
    std::vector<MIDIPatch> sounds;
    const auto add = [&](const MIDIPatch& sound) {
        if (std::find(sounds.begin(), sounds.end(), sound) == sounds.end()) sounds.push_back(sound);
    };
    constexpr int kFirstPlayed = 1;
    for (int entry = kFirstPlayed; entry < order_.GetCount(); ++entry) {
        PerformanceOrderEntry span = order_[entry];
        const Bar* const bar = state.GetStave().GetBarAt(span.bar);
        const bool hasTexts = bar && traces_.HasTraces(stave, span.bar);
        const std::vector<int16_t> texts = hasTexts ? FindTexts(*bar) : std::vector<int16_t>();
        const bool beginsWithText = !texts.empty() && texts.front() <= 0;
        if (entry == kFirstPlayed && !beginsWithText) add(state.GetSound());
        for (const int16_t text : texts) {
            // The end has to lie past the text for it to be included: one at 256 needs 257.
            // kBarEnd stays as it is.
            span.end = text == kBarEnd ? kBarEnd : static_cast<int16_t>(text + 1);
            follower_.Follow(state, span);
            add(state.GetSound());
        }
    }
    return sounds;
}
