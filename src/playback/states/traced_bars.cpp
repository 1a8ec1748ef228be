#include "playback/states/traced_bars.h"

#include "playback/items/item_playback.h"
#include "score/bar.h"
#include "score/item.h"
#include "score/music.h"
#include "score/stave.h"

#include <algorithm>

void TracedBars::Update() {
    const int count = music_.GetNumBarEntries();
    if (static_cast<int>(staves_.size()) != music_.GetNumStaves()) known_ = 0;
    staves_.resize(music_.GetNumStaves());
    for (size_t i = 0; i < staves_.size(); ++i) {
        staves_[i].resize(count);
        const Stave& stave = music_.GetStaveAt(static_cast<int>(i));
        for (int index = known_; index < count; ++index) {
            const Bar* const bar = stave.GetBarAt(index);
            const int length = music_.GetBarLength(index);
            staves_[i][index] =
                bar && std::any_of(bar->Items().begin(), bar->Items().end(),
                                   [&](const Item* item) { return LeavesTraces(*item, length); });
        }
    }
    known_ = count;
}

void TracedBars::InvalidateFrom(int bar) {
    known_ = std::clamp(bar, 0, known_);
}
