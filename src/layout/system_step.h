#pragma once

// What a system shows as one bar: a bar, or all the bars of a multirest.
struct SystemStep {
    int firstBar;
    int lastBar;
    bool isTacet = false; // a multirest that says that the movement is silent

    int BarCount() const { return lastBar - firstBar + 1; }
    bool IsMultirest() const { return lastBar > firstBar; }
    bool Contains(int bar) const { return bar >= firstBar && bar <= lastBar; }
};
