/*
 * Follows the caret while notes are written. MoveFocus gathers the rectangles around the caret
 * into Surroundings, and ScrollSmartly turns the visible area into a horizontal and a vertical
 * window, which are placed separately and joined again. ScrollHorizontally and ScrollVertically
 * say whether they placed their window; mostly they offer intervals of growing size to
 * ApplyPlacements, which takes the longest that fits. The followed place is kept in the geometry
 * from one call to the next, so that a new system can appear at the height of the former one.
 */
#include "view/focus/note_input_focus_policy.h"

#include "document/score_layout_view.h"
#include "score/music.h"
#include "view/focus/interval_placement.h"
#include "view/focus/view_fitting.h"
#include "view/focus/view_moves.h"
#include "view/geometry/score_geometry.h"
#include "view/scroll_behaviour.h"

namespace {

constexpr int32_t kMargin = 64;
constexpr int32_t kWideMargin = 128;

bool LiesIn(const Span& inner, const Span& outer, int32_t margin = 0) {
    return outer.start + margin <= inner.start && inner.end + margin <= outer.end;
}
Span Widened(const Span& span, int32_t margin) {
    return {span.start - margin, span.end + margin};
}
// Spans that only touch do not overlap.
bool Overlap(const Span& a, const Span& b) {
    return a.start < b.end && b.start < a.end;
}

} // namespace

// Made for one call of MoveFocus: behaviour is a reference to the settings of the view.
struct NoteInputFocusPolicy::Surroundings {
    ScoreRect focus;
    ScoreRect stave; // across its system
    ScoreRect system;
    ScoreRect page;
    ScoreRect formerStave; // at the place that the view followed last
    bool isOnSamePage;     // as that place
    const ScoreScrollBehaviour& behaviour;
};

ScoreRect NoteInputFocusPolicy::GetFocusRect(const ScoreLayoutView& view) const {
    const ScoreGeometry& geometry = view.GetGeometry();
    const BarPlace place = geometry.GetSelectionStart(view.GetScrollBehaviour().followCaret);
    const ScoreRect stave = geometry.GetStaveRect(geometry.GetSelectionStave(), place.bar);
    if (stave.IsEmpty()) return {};
    const int32_t x = geometry.GetPlaybackLineRect(place).left;
    // A strip of 64 from the caret to the right, as high as the stave and cut off at its ends:
    // with a stave from 100 to 1000 and the caret at 980 it is 980 to 1000.
    return {std::max(stave.left, x), stave.top, std::min(x + kMargin, stave.right), stave.bottom};
}

void NoteInputFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    ScoreGeometry& geometry = view.GetGeometry();
    const ScoreScrollBehaviour& behaviour = view.GetScrollBehaviour();
    const BarPlace place = geometry.GetSelectionStart(behaviour.followCaret);
    const ScoreRect focus = GetFocusRect(view);
    if (!behaviour.lockView && !focus.IsEmpty()) {
        const int stave = geometry.GetSelectionStave();
        // Has to be read before SetFollowedPlace replaces it below.
        const BarPlace former = geometry.GetFollowedPlace();
        const int page = geometry.GetPageIndexOfBar(place.bar);
        if (behaviour.keepCentred)
            CentreView(view, focus.CentreX(), focus.CentreY());
        else
            ScrollSmartly(view, {focus, geometry.GetStaveRect(stave, place.bar),
                                 geometry.GetSystemRect(place.bar), geometry.GetPageRect(page),
                                 geometry.GetStaveRect(stave, former.bar),
                                 page == geometry.GetPageIndexOfBar(former.bar), behaviour});
    }
    // Also done when the view is locked or has nothing to follow, so the next call compares with
    // this place and not with an older one.
    geometry.SetFollowedPlace(place);
}

bool NoteInputFocusPolicy::ScrollHorizontally(Span& window, const Surroundings& around) {
    const Span focus = HorizontalSpan(around.focus);
    const Span stave = HorizontalSpan(around.stave);
    // With snapToPage a caret on another page is a reason to scroll even if it is in sight.
    const bool mayStay = around.isOnSamePage || !around.behaviour.snapToPage;
    if (mayStay && LiesIn(focus, window, kMargin)) return false;

    std::vector<IntervalPlacement> candidates = {
        {focus, focus.end < stave.end ? IntervalPlacement::Centre : IntervalPlacement::Reveal}};
    const int32_t centre = (focus.start + focus.end) / 2;
    if (stave.start + kMargin <= centre && centre + kMargin < stave.end) {
        // The part of the stave from its nearer end to the caret. With a stave from 0 to 4000, the
        // caret at 1000 and a window of 1500, this is -64 to 1000; it is the longest that fits, so
        // the window becomes -64 to 1436.
        if (centre - stave.start < stave.end - centre)
            candidates.push_back({{stave.start - kMargin, centre}, IntervalPlacement::AlignStart});
        else
            candidates.push_back({{centre, stave.end + kMargin}, IntervalPlacement::AlignEnd});
    }
    candidates.push_back({stave, IntervalPlacement::AlignStart});
    candidates.push_back({Widened(stave, kMargin), IntervalPlacement::AlignStart});
    candidates.push_back({HorizontalSpan(around.page), IntervalPlacement::Reveal});
    ApplyPlacements(window, candidates);
    return true;
}

bool NoteInputFocusPolicy::ScrollVertically(Span& window, const Surroundings& around) {
    const Span focus = VerticalSpan(around.focus);
    const Span stave = VerticalSpan(around.stave);
    const Span system = VerticalSpan(around.system);
    const Span page = VerticalSpan(around.page);
    const bool snaps = around.behaviour.snapToSystem;

    const bool isSystemShown = LiesIn(system, window, kMargin);
    if (!isSystemShown && snaps && system.Length() <= window.Length()) {
        // Tried on a copy: GetFocusRect can be overridden, so the focus need not lie in the stave,
        // and a window that misses it is dropped.
        Span snapped = window;
        ApplyPlacements(snapped, {{stave},
                                  {Widened(stave, kWideMargin)},
                                  {system},
                                  {Widened(system, kWideMargin)},
                                  {page}});
        if (!Overlap(focus, snapped)) return false;
        window = snapped;
        return true;
    }

    if (LiesIn(focus, window, kMargin)) return false;
    if (!snaps && LiesIn(focus, stave) && LiesIn(stave, window, kWideMargin)) return false;
    if (isSystemShown && LiesIn(focus, system)) return false;

    // A focus outside the stave gains nothing from showing the stave or the system, so it is
    // revealed by itself, with a margin if that fits.
    if (!LiesIn(focus, stave)) {
        ApplyPlacements(window, {{focus}, {Widened(focus, kMargin)}});
        return true;
    }
    // The stave keeps its height in the window when the music goes on in the next system.
    const int32_t depth = window.end - around.formerStave.top;
    // depth is the distance from the top of the window down to the former stave, which has to be
    // in sight. With a window from 2000 to 3500 and stave tops at 3000 and then 2200, the window
    // moves by -800 to 1200 to 2700, and the stave is 500 below the top again.
    if (!around.formerStave.IsEmpty() && depth > 0 && depth < window.Length()) {
        const int32_t dy = around.stave.top - around.formerStave.top;
        window = {window.start + dy, window.end + dy};
        // A stave that is cut off at that height comes fully into sight, at the cost of the
        // height.
        if (!LiesIn(stave, window)) window.Reveal(stave, kMargin);
        return true;
    }
    ApplyPlacements(window, {{stave}, {system}, {page}});
    return true;
}

void NoteInputFocusPolicy::ScrollSmartly(ScoreLayoutView& view, const Surroundings& around) const {
    const ViewTransform& transform = view.GetViewTransform();
    Span x = HorizontalSpan(transform.visible);
    Span y = VerticalSpan(transform.visible);
    const bool movedAcross = ScrollHorizontally(x, around);
    const bool movedUpOrDown = ScrollVertically(y, around);
    const ScoreRect scrolled = MakeRect(x, y);
    ScoreRect visible = scrolled;
    // Done even if neither axis scrolled, since a tool window can cover a caret that lies within
    // the visible area.
    if (around.behaviour.avoidToolWindows) visible = AvoidToolWindows(view, scrolled, around.focus);
    // Without this return, the alignment to the zoom mode could shift a view that needs no
    // scrolling.
    if (!movedAcross && !movedUpOrDown && visible == scrolled) return;
    // Of facing pages, those with the caret: the view would fall back to the pair before them.
    if (movedAcross && transform.zoom.mode == ZoomSetting::TwoPages)
        visible = visible.MovedBy(around.page.left - visible.left, 0);
    // Comes after the other moves, so that what is shown suits the zoom mode; a derived policy can
    // turn it off.
    if (FollowsZoomMode()) visible = AlignToZoomMode(view.GetGeometry(), visible, transform.zoom);
    ShowArea(view, visible);
}
