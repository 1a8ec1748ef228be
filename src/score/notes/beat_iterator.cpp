/*
 * Steps through a bar by shifting the mask of its beat groups; End reads the mask, so Next moves
 * the start first.
 */
#include "score/notes/beat_iterator.h"

#include "score/notes/beam_groups.h"

BeatIterator::BeatIterator(const BeamGroups& meter)
    : unit_(UnitDuration(meter.Bottom())), mask_(meter.GetBeatGroupsMask()) {}

void BeatIterator::Next() {
    start_ = End();
    mask_ >>= 1;
}
