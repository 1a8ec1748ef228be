/*
 * Passes each call on to Item first and then records this item in the stave state, so that
 * whichever of the four steps is running, the state holds the rhythm item it came to last.
 */
#include "score/rhythm_item.h"

#include "score/stave_state.h"

void RhythmItem::ApplyToState(StaveState& state, int barIndex) const {
    Item::ApplyToState(state, barIndex);
    state.SetCurrentRhythmItem(this);
}

void RhythmItem::EnterDrawnRange(StaveState& state, int32_t firstPosition) const {
    Item::EnterDrawnRange(state, firstPosition);
    state.SetCurrentRhythmItem(this);
}

void RhythmItem::Layout(StaveState& state) const {
    Item::Layout(state);
    state.SetCurrentRhythmItem(this);
}

void RhythmItem::DrawOnStave(int x, MusicPainter& painter, StaveState& state) const {
    Item::DrawOnStave(x, painter, state);
    state.SetCurrentRhythmItem(this);
}
