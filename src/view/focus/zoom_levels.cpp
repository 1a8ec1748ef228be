/*
 * Steps a zoom factor through the ascending table of levels and stops at either end.
 */
#include "view/focus/zoom_levels.h"

#include <algorithm>
#include <iterator>

float StepZoom(float factor, int steps) {
    constexpr int last = std::size(kZoomLevels) - 1;
    const auto level = std::lower_bound(std::begin(kZoomLevels), std::end(kZoomLevels), factor);
    const int index = static_cast<int>(level - std::begin(kZoomLevels));
    // Limiting the steps first keeps the sum from overflowing. From 1.1 the count starts at 1.25,
    // so -1 gives 1.
    return kZoomLevels[std::clamp(std::min(index, last) + std::clamp(steps, -last, last), 0, last)];
}
