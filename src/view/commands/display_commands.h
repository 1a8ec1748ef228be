#pragma once

class ScoreView;

// Commands that change what a view's part shows of the same music.
void ToggleTransposingScore(ScoreView& view); // as players read it, or as it sounds
void ToggleFocusOnStaves(ScoreView& view);    // the selected staves alone, or all again
void ToggleFocusKeepingStaves(ScoreView& view);

// The bar in the middle of the window; 0 without any.
int FindShownBar(const ScoreView& view);
