#pragma once

#include "platform/types.h"
#include "view/focus/score_focus_policy.h"
#include "view/geometry/view_transform.h"

// Policies that change how large the view shows the score.

class ZoomStepFocusPolicy : public ScoreFocusPolicy {
public:
    explicit ZoomStepFocusPolicy(int steps) : steps_(steps) {} // positive: larger
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int steps_;
};

// One step; a point of the score keeps its place in the window.
class ZoomStepAtPointFocusPolicy : public ScoreFocusPolicy {
public:
    ZoomStepAtPointFocusPolicy(bool isIn, int32_t x, int32_t y) : isIn_(isIn), x_(x), y_(y) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    bool isIn_;
    int32_t x_;
    int32_t y_;
};

class ZoomToRectFocusPolicy : public ScoreFocusPolicy {
public:
    explicit ZoomToRectFocusPolicy(const ScoreRect& area) : area_(area) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    ScoreRect area_;
};

// To a factor, or a mode that fits something into the window.
class ZoomFocusPolicy : public ScoreFocusPolicy {
public:
    explicit ZoomFocusPolicy(const ZoomSetting& zoom) : zoom_(zoom) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    ZoomSetting zoom_;
};

// The window has another size.
class WindowRectFocusPolicy : public ScoreFocusPolicy {
public:
    explicit WindowRectFocusPolicy(const RECT& window) : window_(window) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    RECT window_;
};

// As a score remembers its view: its left edge and how far its upper edge is below that of the
// pages.
class RestoreViewStatePolicy : public ScoreFocusPolicy {
public:
    RestoreViewStatePolicy(const RECT& window, int32_t x, int32_t y, const ZoomSetting& zoom)
        : window_(window), x_(x), y_(y), zoom_(zoom) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    RECT window_;
    int32_t x_;
    int32_t y_;
    ZoomSetting zoom_;
};
