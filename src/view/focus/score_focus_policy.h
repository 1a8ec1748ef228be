#pragma once

class ScoreLayoutView;

// Decides where a view looks after something happened. It is made for one occasion: the view lets
// it move the focus once and drops it.
class ScoreFocusPolicy {
public:
    virtual ~ScoreFocusPolicy() = default;

    virtual void MoveFocus(ScoreLayoutView& view) = 0;
};
