#pragma once

#include "core/maths.h"
#include "view/focus/score_focus_policy.h"
#include "view/geometry/score_rect.h"

// Scrolls only as far as needed to keep the place where the user writes in sight, and shows as much
// around it as fits: its stave, its system, its page.
class NoteInputFocusPolicy : public ScoreFocusPolicy {
public:
    void MoveFocus(ScoreLayoutView& view) override;

protected:
    // What must stay in sight. Empty: nothing to follow.
    virtual ScoreRect GetFocusRect(const ScoreLayoutView& view) const;
    virtual bool FollowsZoomMode() const { return true; }

private:
    struct Surroundings;
    static bool ScrollHorizontally(Span& window, const Surroundings& around);
    static bool ScrollVertically(Span& window, const Surroundings& around);
    void ScrollSmartly(ScoreLayoutView& view, const Surroundings& around) const;
};
