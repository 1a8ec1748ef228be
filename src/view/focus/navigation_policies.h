#pragma once

#include "view/focus/score_focus_policy.h"
#include "view/geometry/score_rect.h"

#include <cstdint>

// Policies of keys, scroll bars and the mouse that move the view.

// By a distance. Limited: the middle of the view stays on the pages.
class ManualScoreFocusShifter : public ScoreFocusPolicy {
public:
    ManualScoreFocusShifter(int32_t dx, int32_t dy, bool isLimited)
        : dx_(dx), dy_(dy), isLimited_(isLimited) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int32_t dx_;
    int32_t dy_;
    bool isLimited_;
};

// Puts an edge or the middle of the view at a point.
class AlignViewFocusPolicy : public ScoreFocusPolicy {
public:
    enum Place { Near, Centre, Far }; // left or top; right or bottom
    AlignViewFocusPolicy(int32_t x, Place acrossPlace, int32_t y, Place upPlace)
        : x_(x), y_(y), acrossPlace_(acrossPlace), upPlace_(upPlace) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int32_t x_;
    int32_t y_;
    Place acrossPlace_;
    Place upPlace_;
};

// By so many pages, a little less than what the view shows.
class PageShiftNavigationFocusPolicy : public ScoreFocusPolicy {
public:
    PageShiftNavigationFocusPolicy(float across, float up) : across_(across), up_(up) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    ScoreRect MoveUp(const ScoreLayoutView& view, const ScoreRect& visible) const;
    ScoreRect MoveAcross(const ScoreLayoutView& view, const ScoreRect& visible) const;

    float across_;
    float up_;
};

// To the first (-1) or last (1) page, to the lower (-1) or upper (1) edge of the page; 0 stays.
class PageAbsoluteNavigationFocusPolicy : public ScoreFocusPolicy {
public:
    PageAbsoluteNavigationFocusPolicy(int across, int up) : across_(across), up_(up) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int across_;
    int up_;
};

// After the end of the selection that moves was moved: to the right or to the left.
class HorSelectExtendFocusPolicy : public ScoreFocusPolicy {
public:
    explicit HorSelectExtendFocusPolicy(bool isForwards) : isForwards_(isForwards) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    bool isForwards_;
};

// The same for its upper or its lower edge.
class VerSelectExtendFocusPolicy : public ScoreFocusPolicy {
public:
    explicit VerSelectExtendFocusPolicy(bool isUpwards) : isUpwards_(isUpwards) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    bool isUpwards_;
};
