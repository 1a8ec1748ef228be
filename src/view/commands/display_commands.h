#pragma once

#include <cstdint>

class ScoreView;

// Commands that change what a view's part shows of the same music.
void ToggleTransposingScore(ScoreView& view); // as players read it, or as it sounds
void ToggleLayoutMarks(ScoreView& view);
void ToggleFocusOnStaves(ScoreView& view); // the selected staves alone, or all again

// The music in the middle of a view, taken down before its pages change. The view goes on showing
// it unless there is a selection to go to.
class ShownMusic {
public:
    explicit ShownMusic(ScoreView& view);
    bool GoBack() const; // false: it shall go to the selection

private:
    ScoreView& view_;
    int32_t start_ = -1; // of the bar; -1 without any
};
