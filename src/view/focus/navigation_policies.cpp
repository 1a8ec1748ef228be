/*
 * Moves the view by distances, to given points, by pages, or after a selection that is being
 * extended. The policies take the visible rectangle from the view, work out a new place in score
 * coordinates, where y grows upwards, and pass on a distance or a rectangle.
 * PageShiftNavigationFocusPolicy does both axes on a copy of the rectangle, so the view is shown
 * once, after the alignment to the zoom mode. The two policies for selections leave the view alone
 * when the selection has no rectangle.
 */
#include "view/focus/navigation_policies.h"

#include "document/score_layout_view.h"
#include "view/focus/view_fitting.h"
#include "view/focus/view_moves.h"
#include "view/geometry/score_geometry.h"
#include "view/scroll_behaviour.h"

#include <cmath>

namespace {

constexpr int32_t kPageMargin = 256; // of desk, above and below the pages
constexpr float kPageShift = 0.9f;   // of what the view shows

// x, or the right edge of the last page when it is past that.
int32_t LimitToPages(const ScoreGeometry& geometry, int32_t x) {
    // The left edge of the first page is a limit as well. An x in the gap between two pages is
    // kept.
    const int32_t left = geometry.GetPageRect(0).left;
    if (x < left) return left;
    const int page = geometry.GetPageAtX(x);
    const int32_t right = geometry.GetPageRect(page).right;
    return x > right && geometry.LimitPage(page + 1) == page ? right : x;
}

// Looks at the width only; the page may be cut off above or below.
bool IsWholePageShown(const ScoreGeometry& geometry, int page, const ScoreRect& visible) {
    const ScoreRect area = geometry.GetPageRect(page);
    return area.left >= visible.left && area.right <= visible.right;
}

int FindFirstWholePage(const ScoreGeometry& geometry, const ScoreRect& visible) {
    constexpr int32_t tolerance = 10;
    // The tolerance finds the right page when the view starts slightly to the left of it.
    const int page = geometry.GetPageAtX(visible.left + tolerance);
    if (IsWholePageShown(geometry, page, visible)) return page;
    const int next = geometry.LimitPage(page + 1);
    // If the next page is not whole either, the one that is cut off at the left counts.
    return IsWholePageShown(geometry, next, visible) ? next : page;
}

} // namespace

void ManualScoreFocusShifter::MoveFocus(ScoreLayoutView& view) {
    if (!isLimited_) return MoveView(view, dx_, dy_);
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect& visible = view.GetViewTransform().visible;
    const ScoreRect page = geometry.GetPageRect(0);
    const int32_t x = visible.CentreX();
    const int32_t y = visible.CentreY();
    // The limits hold for the middle of the view, and only on an axis that moves. A centre at 300
    // moved by -500 stops at 0, so the view goes by -300. A centre that is already beyond the edge
    // it moves towards comes back to that edge.
    const int32_t newX = dx_ < 0   ? std::max(x + dx_, 0)
                         : dx_ > 0 ? LimitToPages(geometry, x + dx_)
                                   : x;
    const int32_t newY = dy_ > 0   ? std::min(y + dy_, page.top)
                         : dy_ < 0 ? std::max(y + dy_, page.bottom)
                                   : y;
    MoveView(view, newX - x, newY - y);
}

void AlignViewFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreRect& visible = view.GetViewTransform().visible;
    // Indexed by Place, so the order has to be that of the enum: Near, Centre, Far.
    const int32_t x[] = {visible.left, visible.CentreX(), visible.right};
    const int32_t y[] = {visible.top, visible.CentreY(), visible.bottom};
    MoveView(view, x_ - x[acrossPlace_], y_ - y[upPlace_]);
}

void PageShiftNavigationFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    ScoreRect visible = view.GetViewTransform().visible;
    if (up_ != 0) visible = MoveUp(view, visible);
    if (across_ != 0) visible = MoveAcross(view, visible);
    ShowArea(view, AlignToZoomMode(view.GetGeometry(), visible, view.GetViewTransform().zoom));
}

ScoreRect PageShiftNavigationFocusPolicy::MoveUp(const ScoreLayoutView& view,
                                                 const ScoreRect& visible) const {
    const ScoreRect page = view.GetGeometry().GetPageRect(0);
    const int32_t height = visible.Height();
    // A view that holds the full height of the page has nothing to scroll, so the page is centred,
    // whatever up_ says.
    if (height >= page.Height()) return visible.MovedBy(0, page.CentreY() - visible.CentreY());
    // A view 1000 high with its bottom at 500 goes up by 900 to 1400. Downwards it would get to
    // -400, but stops at -256, the margin below the page. The upper limit leaves the same margin
    // above the page.
    const auto wanted = visible.bottom + static_cast<int32_t>(height * up_ * kPageShift);
    const int32_t bottom = std::clamp(wanted, -kPageMargin, page.top - height + kPageMargin);
    return visible.MovedBy(0, bottom - visible.bottom);
}

ScoreRect PageShiftNavigationFocusPolicy::MoveAcross(const ScoreLayoutView& view,
                                                     const ScoreRect& visible) const {
    constexpr int32_t pageGap = 128;
    const ScoreGeometry& geometry = view.GetGeometry();
    const int32_t pageWidth = geometry.GetPageRect(0).Width();
    // Without room for a whole page, or for a small shift, the view slides by a part of its width
    // and its middle stays on the pages. Otherwise it goes from page to page.
    if (pageWidth > visible.Width() || std::abs(across_) <= kPageShift) {
        const int32_t x = visible.CentreX();
        const auto dx = static_cast<int32_t>(visible.Width() * across_ * kPageShift);
        return visible.MovedBy(LimitToPages(geometry, x + dx) - x, 0);
    }
    // The 0.05 forgives a view that is slightly too narrow: with pages 2000 wide, a view of 4200
    // gives 4200 / 2128 = 1.97, which still counts as two pages.
    const auto fitting =
        static_cast<int>(std::floor(float(visible.Width()) / (pageWidth + pageGap) + 0.05f));
    // At least one page, since a view just as wide as a page has no room for the gap and would
    // count as none.
    const int pages = static_cast<int>(across_) * std::max(fitting, 1);
    // Counted from the first whole page: from page 3, with two pages fitting, -1 leads to page 1.
    // The chosen page then starts at the left edge of the view.
    const int page = geometry.LimitPage(std::max(FindFirstWholePage(geometry, visible) + pages, 0));
    return visible.MovedBy(geometry.GetPageRect(page).left - visible.left, 0);
}

void PageAbsoluteNavigationFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect& visible = view.GetViewTransform().visible;
    const ScoreRect first = geometry.GetPageRect(0);
    int32_t dx = 0;
    int32_t dy = 0;
    if (across_ < 0) dx = first.left - visible.left;
    // The last page is set with its right edge at the right edge of the view, so the pages before
    // it fill the rest.
    if (across_ > 0) dx = geometry.GetPageRect(geometry.GetPageCount() - 1).right - visible.right;
    if (up_ > 0) dy = first.top - visible.top;
    if (up_ < 0) dy = first.bottom - visible.bottom;
    MoveView(view, dx, dy);
}

void HorSelectExtendFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    // Room to the left and right of the moving end, whichever way it moves: an end at 1000 asks
    // for 936 to 1192. above and below widen the selection upwards and downwards.
    constexpr int32_t before = 64, after = 192, above = 128, below = 64;
    const ScoreRect selection = view.GetGeometry().GetSelectionRect(
        isForwards_ ? ScoreGeometry::SelectionEnd : ScoreGeometry::SelectionStart);
    const ScoreScrollBehaviour& behaviour = view.GetScrollBehaviour();
    if (selection.IsEmpty() || behaviour.lockView) return;
    if (behaviour.keepCentred) return CentreView(view, selection.CentreX(), selection.CentreY());

    const int32_t x = isForwards_ ? selection.right : selection.left;
    const ScoreRect target = {x - before, selection.top + above, x + after,
                              selection.bottom - below};
    MakeVisible(view, target, 0, isForwards_ ? KeptPart::Right : KeptPart::Left);
    if (behaviour.avoidToolWindows)
        ShowArea(view, AvoidToolWindows(view, view.GetViewTransform().visible, target));
}

void VerSelectExtendFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    constexpr int32_t margin = 128;
    const ScoreRect selection = view.GetGeometry().GetSelectionRect(
        isUpwards_ ? ScoreGeometry::SelectionStart : ScoreGeometry::SelectionEnd);
    if (selection.IsEmpty()) return;
    const int32_t y = isUpwards_ ? selection.top : selection.bottom;
    // Asks for a band of 128 on either side of the moving edge and not for the whole selection,
    // which can be higher than the view.
    MakeVisible(view, {selection.left, y + margin, selection.right, y - margin}, 0,
                isUpwards_ ? KeptPart::Top : KeptPart::Bottom);
}
