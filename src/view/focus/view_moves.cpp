/*
 * Works out and sets which rectangle of the pages a view shows. Reveal and AvoidToolWindows only
 * compute a rectangle; ShowArea is the one place that writes to the view, keeping its window and
 * zoom, and the other moves go through it.
 */
#include "view/focus/view_moves.h"

#include "document/score_layout_view.h"
#include "view/geometry/view_transform.h"

#include <cstdlib>

namespace {

constexpr int32_t kGapToToolWindow = 64;

const ScoreRect* FindCover(const std::vector<ScoreRect>& covers, const ScoreRect& target) {
    for (const ScoreRect& cover : covers)
        if (cover.Overlaps(target)) return &cover;
    return nullptr;
}

// Beside the cover, above or below it: whichever is nearer.
ScoreRect MoveAway(const ScoreRect& target, const ScoreRect& cover, const ScoreRect& visible) {
    // The target goes towards the middle of the window. On the left half, a target that begins at
    // 100 under a cover that ends at 300 moves by 300 + 64 - 100 = 264.
    const int32_t dx = target.CentreX() < visible.CentreX()
                           ? cover.right + kGapToToolWindow - target.left
                           : cover.left - kGapToToolWindow - target.right;
    const int32_t dy = target.CentreY() < visible.CentreY()
                           ? cover.top + kGapToToolWindow - target.bottom
                           : cover.bottom - kGapToToolWindow - target.top;
    return std::abs(dx) < std::abs(dy) ? target.MovedBy(dx, 0) : target.MovedBy(0, dy);
}

// The part of a wide target that the view is to show.
ScoreRect Trim(ScoreRect target, const ScoreRect& visible, KeptPart kept) {
    // In a view 1000 wide, Left turns a target 1500 wide into its first 1000, so that Reveal gets
    // no span wider than the view.
    if (target.Width() <= visible.Width()) return target;
    switch (kept) {
    case KeptPart::Left:
        target.right = target.left + visible.Width();
        break;
    case KeptPart::Right:
        target.left = target.right - visible.Width();
        break;
    case KeptPart::Top:
        target.bottom = target.top - visible.Height();
        break;
    case KeptPart::Bottom:
        target.top = target.bottom + visible.Height();
        break;
    case KeptPart::Any:
        break;
    }
    return target;
}

} // namespace

void ShowArea(ScoreLayoutView& view, const ScoreRect& visible) {
    ViewTransform transform = view.GetViewTransform();
    transform.visible = visible;
    view.SetViewTransform(transform);
}

void MoveView(ScoreLayoutView& view, int32_t dx, int32_t dy) {
    ShowArea(view, view.GetViewTransform().visible.MovedBy(dx, dy));
}

void CentreView(ScoreLayoutView& view, int32_t x, int32_t y) {
    const ScoreRect& visible = view.GetViewTransform().visible;
    MoveView(view, x - visible.CentreX(), y - visible.CentreY());
}

ScoreRect Reveal(const ScoreRect& visible, const ScoreRect& target, int32_t margin) {
    Span x = HorizontalSpan(visible);
    Span y = VerticalSpan(visible);
    x.Reveal(HorizontalSpan(target), margin);
    y.Reveal(VerticalSpan(target), margin);
    return MakeRect(x, y);
}

void MakeVisible(ScoreLayoutView& view, const ScoreRect& target, int32_t margin, KeptPart kept) {
    const ScoreRect& visible = view.GetViewTransform().visible;
    // A target that is already inside is left alone, even when there is no room for its margin.
    if (visible.Contains(target)) return;
    if (kept == KeptPart::Any && visible.Overlaps(target)) return;
    // The margin is added before trimming, so that the trimmed width includes it. Reveal gets
    // none, or it would count twice.
    ShowArea(view, Reveal(visible, Trim(target.WidenedBy(margin), visible, kept)));
}

ScoreRect AvoidToolWindows(const ScoreLayoutView& view, const ScoreRect& visible,
                           const ScoreRect& target) {
    constexpr int maxMoves = 4;
    if (target.Width() > visible.Width() || target.Height() > visible.Height()) return visible;
    const std::vector<ScoreRect> covers = view.GetObscuredAreas(visible);
    ScoreRect place = target;
    // The limit ends the search when two covers push the place to and fro.
    for (int moves = 0; moves < maxMoves; ++moves) {
        const ScoreRect* cover = FindCover(covers, place);
        // The view moves opposite to the place: a target that should appear 264 further right
        // needs a view 264 further left.
        if (!cover) return visible.MovedBy(target.left - place.left, target.top - place.top);
        place = MoveAway(place, *cover, visible);
    }
    return visible;
}

void MakeClearlyVisible(ScoreLayoutView& view, const ScoreRect& target, int32_t margin,
                        KeptPart kept) {
    MakeVisible(view, target, margin, kept);
    // The view is read again, since MakeVisible may have moved it and the covers are looked up for
    // the position it has now.
    ShowArea(view, AvoidToolWindows(view, view.GetViewTransform().visible, target));
}
