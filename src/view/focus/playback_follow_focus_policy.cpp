/*
 * Moves a view during playback so that the playback line of one bar place stays in its window. The
 * line's rectangle comes from the geometry. Each axis is then followed on its own as a plain span,
 * and the two are put together and aligned to the zoom mode before ShowArea writes them to the
 * view.
 */
#include "view/focus/playback_follow_focus_policy.h"

#include "document/score_layout_view.h"
#include "view/focus/interval_placement.h"
#include "view/focus/view_fitting.h"
#include "view/focus/view_moves.h"
#include "view/geometry/score_geometry.h"

namespace {

constexpr int32_t kMargin = 128;

bool Contains(const Span& outer, const Span& inner) {
    return outer.start <= inner.start && inner.end <= outer.end;
}

// A line that is higher than the window only has to show somewhere.
void FollowVertically(Span& window, const Span& line) {
    // A line exactly as high as the window counts as too high, and then any overlap is enough.
    const bool fits = line.Length() < window.Length();
    const bool isShown =
        fits ? Contains(window, line) : line.start < window.end && window.start < line.end;
    if (!isShown) window.Reveal(line, kMargin);
}

} // namespace

void PlaybackFollowFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect line = geometry.GetPlaybackLineRect(place_);
    if (line.top <= line.bottom) return; // its bar doesn't show here

    const ViewTransform& transform = view.GetViewTransform();
    Span x = HorizontalSpan(transform.visible);
    Span y = VerticalSpan(transform.visible);
    FollowVertically(y, VerticalSpan(line));
    // Sideways the view stays still until the line leaves it. The spans go from the line with 128
    // units after it to the rest of its system, the whole system and the page.
    if (line.left < x.start || line.left > x.end) {
        const ScoreRect system = geometry.GetSystemRect(place_.bar);
        const ScoreRect page = geometry.GetPageRect(geometry.GetPageIndexOfBar(place_.bar));
        ApplyPlacements(x, {{{line.left, line.left + kMargin}, IntervalPlacement::AlignStart},
                            {{line.left, system.right}, IntervalPlacement::AlignEnd},
                            {HorizontalSpan(system), IntervalPlacement::AlignEnd},
                            {HorizontalSpan(page), IntervalPlacement::AlignStart}});
    }
    const ScoreRect followed = MakeRect(x, y);
    if (followed == transform.visible) return;
    ShowArea(view, AlignToZoomMode(geometry, followed, transform.zoom));
}
