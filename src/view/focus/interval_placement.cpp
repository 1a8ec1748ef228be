/*
 * Chooses one of several intervals by length and sets a window on it along one axis.
 * ApplyPlacements makes the choice and leaves the window alone when there are no candidates.
 */
#include "view/focus/interval_placement.h"

void PlaceInterval(Span& window, const IntervalPlacement& placement) {
    const int32_t length = window.Length();
    const auto [start, end] = placement.interval;
    switch (placement.kind) {
    case IntervalPlacement::Reveal:
        window.Reveal(placement.interval, 0);
        return;
    case IntervalPlacement::AlignStart:
        window.start = start;
        break;
    case IntervalPlacement::Centre:
        // A window 0 to 100 centred on 150 to 170 starts at 160 - 50 = 110 and ends at 210.
        window.start = (start + end) / 2 - length / 2;
        break;
    case IntervalPlacement::AlignEnd:
        window.start = end - length;
        break;
    }
    window.end = window.start + length;
}

void ApplyPlacements(Span& window, const std::vector<IntervalPlacement>& candidates) {
    const IntervalPlacement* fitting = nullptr;
    const IntervalPlacement* shortest = nullptr;
    for (const IntervalPlacement& one : candidates) {
        const int32_t length = one.interval.Length();
        // An interval as long as the window does not count as fitting. For a window of 1000,
        // lengths 200, 800 and 1200 give 800.
        if (length < window.Length() && (!fitting || length > fitting->interval.Length()))
            fitting = &one;
        if (!shortest || length <= shortest->interval.Length()) shortest = &one;
    }
    if (shortest) PlaceInterval(window, fitting ? *fitting : *shortest);
}
