/*
 * Remembers for each stave which bars hold an item that passes the test, so that HasTraces is a
 * mere lookup. Update fills the table from known_ on, while InvalidateFrom and OnEdit just move
 * known_ back. Update must therefore run after an edit before the table is asked again.
 */
#include "playback/states/traced_bars.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

// The items of a score lie all over the memory: it takes less time to ask for them ahead.
void FetchItems(const Bar& bar) {
    for (const Item* const item : bar.Items()) {
        constexpr int line = 64; // bytes that come at once
        // A prefetch is a hint that cannot fault, so it may reach past the end of an item shorter
        // than three lines.
        const auto* const start = reinterpret_cast<const char*>(item);
        __builtin_prefetch(start);
        __builtin_prefetch(start + line);
        __builtin_prefetch(start + 2 * line);
    }
}

} // namespace

void TracedBars::Update() {
    const int count = music_.GetNumBarEntries();
    // With another number of staves a row may belong to another stave than before, so no bar
    // counts as known.
    if (static_cast<int>(staves_.size()) != music_.GetNumStaves()) known_ = 0;
    staves_.resize(music_.GetNumStaves());
    for (size_t i = 0; i < staves_.size(); ++i) {
        staves_[i].resize(count);
        const Stave& stave = music_.GetStaveAt(static_cast<int>(i));
        for (int index = known_; index < count; ++index) {
            const Bar* const bar = stave.GetBarAt(index);
            if (const Bar* const next = stave.GetBarAt(index + 1)) FetchItems(*next);
            staves_[i][index] =
                bar && std::any_of(bar->Items().begin(), bar->Items().end(),
                                   [&](const Item* item) { return test_(*item, *bar); });
        }
    }
    // What stands between the staves of an instrument can count for all of them.
    for (int i = 0; i + 1 < music_.GetNumStaves(); ++i) {
        const Instrument* const instrument = music_.GetStaveAt(i).GetInstrument();
        if (!instrument || instrument != music_.GetStaveAt(i + 1).GetInstrument()) continue;
        for (int bar = known_; bar < count; ++bar)
            staves_[i][bar] = staves_[i + 1][bar] = staves_[i][bar] || staves_[i + 1][bar];
    }
    known_ = count;
}

void TracedBars::InvalidateFrom(int bar) {
    // This can only lower the mark: from 12, bar 5 gives 5, and bar 20 leaves 12.
    known_ = std::clamp(bar, 0, known_);
}

void TracedBars::OnEdit(const ChangedBars& changes) {
    // These changes can concern bars before the first changed one, so everything is looked at
    // again.
    const bool isOfAll = changes.InstrumentsChanged() || changes.StavesReordered() ||
                         changes.BarsRemoved() || changes.OptionsChanged();
    InvalidateFrom(isOfAll ? 0 : changes.FirstChangedInEdit());
}
