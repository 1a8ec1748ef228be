#pragma once

#include "core/maths.h"
#include "view/geometry/score_rect.h"

class ScoreLayoutView;

// What the focus policies are made of.

inline Span HorizontalSpan(const ScoreRect& area) {
    return {area.left, area.right};
}
inline Span VerticalSpan(const ScoreRect& area) {
    return {area.bottom, area.top};
}
inline ScoreRect MakeRect(const Span& horizontal, const Span& vertical) {
    return {horizontal.start, vertical.end, horizontal.end, vertical.start};
}

void ShowArea(ScoreLayoutView& view, const ScoreRect& visible); // of the size that it shows now
void MoveView(ScoreLayoutView& view, int32_t dx, int32_t dy);
void CentreView(ScoreLayoutView& view, int32_t x, int32_t y);

// The visible area, moved as little as needed to show the target.
ScoreRect Reveal(const ScoreRect& visible, const ScoreRect& target, int32_t margin = 0);

// How much of a target counts that is wider than the view.
enum class KeptPart {
    Left,
    Right,
    Top,
    Bottom,
    Any // and the view only moves when it shows nothing of the target
};
// Moves the view as little as needed to show the target with a margin around it.
void MakeVisible(ScoreLayoutView& view, const ScoreRect& target, int32_t margin, KeptPart kept);
// The visible area, moved so that no tool window covers the target there; unchanged when there is
// no such place near by.
ScoreRect AvoidToolWindows(const ScoreLayoutView& view, const ScoreRect& visible,
                           const ScoreRect& target);
// MakeVisible and AvoidToolWindows.
void MakeClearlyVisible(ScoreLayoutView& view, const ScoreRect& target, int32_t margin,
                        KeptPart kept);
