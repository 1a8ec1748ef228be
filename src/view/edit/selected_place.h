#pragma once

#include <optional>

class ScoreView;
class Selection;
class SelectionRange;

// Where the user means to go on, as the selection tells it.

// The first stave and bar that the window shows whole, or else in part. Nothing: none.
struct StaveBar {
    int stave;
    int bar;
};
std::optional<StaveBar> FindFirstInSight(const ScoreView& view);
// The first stave that the view shows in the system of that bar.
int FindFirstShownStave(const ScoreView& view, int bar);
// Of a passage, the first one that is shown. What belongs to the whole system is on no stave: then
// it is the one on which it was clicked, else the first that is shown.
int FindSelectedStave(const ScoreView& view);
// The bar that ends at a selected barline, bar number or square at an end of a system; 0 at the
// start of the score. Of anything else, its own bar.
int FindBarBefore(const ScoreView& view, const Selection& selected);
// A multirest shows several bars as one: a passage that reaches into it gets them all.
void TakeInMultirests(SelectionRange& passage, const ScoreView& view);
