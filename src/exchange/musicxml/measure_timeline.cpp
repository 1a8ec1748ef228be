/*
 * Finds distances through the starts of the measures, in 64 bits so that long scores do not
 * overflow.
 */
#include "exchange/musicxml/measure_timeline.h"

#include <algorithm>
#include <limits>

int MeasureTimeline::GetDistance(int measure, int position, int endMeasure, int endPosition) const {
    // With measures of 960, from 720 in the first to 240 in the second is 480.
    const int64_t distance =
        starts_[endMeasure] + endPosition - (starts_[measure] + int64_t{position});
    return static_cast<int>(std::clamp<int64_t>(distance, 0, std::numeric_limits<int>::max()));
}
