#pragma once

// Bars that a system shows as one: a multirest, unless it is a single bar.
struct BarRange {
    int first;
    int last;
    bool isTacet = false;   // the multirest says that the whole movement is silent
    bool isCounted = false; // a single bar's rest has its 1 above it, as multirests have theirs

    int Count() const { return last - first + 1; }
    bool IsMultirest() const { return last > first; }
};
