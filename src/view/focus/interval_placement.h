#pragma once

#include "core/maths.h"

#include <vector>

// Something that a view could show, on one axis, and how the view would sit on it.
struct IntervalPlacement {
    enum Kind { Reveal, AlignStart, Centre, AlignEnd };

    Span interval;
    Kind kind = Reveal;
};

// Moves the window, which keeps its length.
void PlaceInterval(Span& window, const IntervalPlacement& placement);

// Places the window on the longest candidate that is shorter than it, or else on the shortest. Of
// equal ones that fit the first counts, of those that do not the last.
void ApplyPlacements(Span& window, const std::vector<IntervalPlacement>& candidates);
