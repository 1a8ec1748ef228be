/*
 * Turns a changed item into a range of bars to redraw: to the end of the score if later bars
 * depend on it, else its own bar, or as far as a line reaches.
 */
#include "score/bars/redrawn_bars.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/items/as.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/staves/stave_base.h"
#include "score/text/system_text_item.h"

#include <algorithm>

// Clefs hold for what follows them, rehearsal marks and bar numbers count on, and headers repeat.
static bool ChangesLaterBars(const Item& item) {
    if (item.AffectsStaveStates()) return true;
    // For system text this alone decides, and the test below is not reached.
    if (const auto* const text = As<SystemTextItem>(item)) return text->IsOnPage();
    return item.AffectsLayout() && !item.IsRhythmic() && item.TypeId() != TypeCode::Tuplet;
}

void RedrawBarsOf(const Item& item, const Bar& bar, ChangedBars& changes) {
    const int first = bar.GetIndex();
    if (ChangesLaterBars(item)) return changes.RedrawFrom(first);
    int last = first;
    if (const auto* const line = As<Line>(item)) {
        const Music& music = bar.GetStave().GetMusic();
        const int32_t end = bar.GetStartPosition() + line->Position() + line->GetDuration();
        // Kept within the score and never before the first bar: a line from bar 10 to 14 in a
        // score of 12 gives 10 to 12.
        last = std::max(first, std::min(music.PositionToBar(end).bar, music.GetNumBars()));
    }
    changes.RedrawBars(first, last);
}
