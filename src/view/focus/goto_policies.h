#pragma once

#include "score/bars/bar_position.h"
#include "score/music.h"
#include "view/focus/score_focus_policy.h"
#include "view/focus/view_moves.h"

class Editable;

// Policies that bring something into view.

class GotoPageFocusPolicy : public ScoreFocusPolicy {
public:
    explicit GotoPageFocusPolicy(int page) : page_(page) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int page_;
};

// Only when nothing of the bar is to be seen, or a tool window covers it.
class GotoBarFocusPolicy : public ScoreFocusPolicy {
public:
    explicit GotoBarFocusPolicy(int bar) : bar_(bar) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int bar_;
};

class GotoItemFocusPolicy : public ScoreFocusPolicy {
public:
    GotoItemFocusPolicy(int stave, int bar, const Editable& item)
        : stave_(stave), bar_(bar), item_(item) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    int stave_;
    int bar_;
    const Editable& item_;
};

class GotoPlaybackPosFocusPolicy : public ScoreFocusPolicy {
public:
    explicit GotoPlaybackPosFocusPolicy(const BarPlace& place) : place_(place) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    BarPlace place_;
};

// To the end of the selection, or to its start. Without a selection, the view comes back from the
// empty desk behind the last page.
class GotoSelectionFocusPolicy : public ScoreFocusPolicy {
public:
    enum End { Start, Last };
    explicit GotoSelectionFocusPolicy(End end = Last) : end_(end) {}
    void MoveFocus(ScoreLayoutView& view) override;

private:
    End end_;
};

// After the pages of a score changed under the view.
class PageOrLayoutChangedPolicy : public ScoreFocusPolicy {
public:
    void MoveFocus(ScoreLayoutView& view) override;
};
