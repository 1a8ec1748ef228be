/*
 * Walks the bars an item reaches and has the item's own bar redrawn as soon as one of them is
 * empty in at least one part.
 */
#include "score/bars/multirest_changes.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave_base.h"

#include <algorithm>

void NoteMultirestChange(const Bar& bar, const Item& item, ChangedBars& changes) {
    const Music& music = bar.GetStave().GetMusic();
    const PartIdSet& parts = music.GetParts().GetPartIds();
    int32_t end = bar.GetStartPosition();
    // Other items keep the bar's start as their end, so the walk covers their own bar alone.
    if (const auto* line = As<Line>(item)) end += item.Position() + line->GetDuration();
    for (int i = bar.GetIndex(); i <= music.GetNumBars(); ++i) {
        const BarSpacing& spacing = music.GetScoreBar(i);
        // A line that ends exactly where a bar starts does not reach into it.
        if (i > bar.GetIndex() && spacing.GetStartPosition() >= end) return;
        if (std::any_of(parts.begin(), parts.end(),
                        [&](int32_t part) { return spacing.IsEmpty(part); }))
            return changes.AddRedrawStave(bar.GetIndex());
    }
}
