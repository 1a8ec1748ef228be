/*
 * Brings a page, a bar, an item, the playback line or an end of the selection into view. The
 * policies ask the geometry of the view for a rectangle and hand it, or the distance to it, to
 * helpers that move the view. GotoSelectionFocusPolicy also heeds the scroll behaviour, and
 * PageOrLayoutChangedPolicy runs it before fitting the view anew.
 */
#include "view/focus/goto_policies.h"

#include "document/score_layout_view.h"
#include "score/items/item.h"
#include "score/items/type_codes.h"
#include "view/focus/view_fitting.h"
#include "view/geometry/score_geometry.h"
#include "view/scroll_behaviour.h"

namespace {

constexpr int32_t kMargin = 192;

// Where a view stands that looks past the last page.
int32_t GetWayBackToPages(const ScoreGeometry& geometry, const ScoreRect& visible) {
    const int page = geometry.GetPageAtX(visible.CentreX());
    const int32_t right = geometry.GetPageRect(page).right;
    // A centre in the gap between two pages is not past them: LimitPage gives back the same page
    // only where no further one follows. With the last right edge at 5000 and the centre at 5600
    // the way is -600.
    const bool isPast = visible.CentreX() > right && geometry.LimitPage(page + 1) == page;
    return isPast ? right - visible.CentreX() : 0;
}

} // namespace

void GotoPageFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect page = geometry.GetPageRect(geometry.LimitPage(page_));
    const ScoreRect& visible = view.GetViewTransform().visible;
    MoveView(view, page.left - visible.left, page.top - visible.top);
}

void GotoBarFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    MakeClearlyVisible(view, view.GetGeometry().GetShownBarRect(bar_), kMargin, KeptPart::Any);
}

void GotoItemFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreGeometry& geometry = view.GetGeometry();
    // Items and other objects are measured by different functions. An empty rectangle leaves the
    // view as it is.
    const auto* item = dynamic_cast<const Item*>(&item_);
    const ScoreRect target = item ? geometry.GetItemRect(stave_, bar_, *item, false, nullptr)
                                  : geometry.GetObjectRect(stave_, bar_, item_);
    if (!target.IsEmpty()) MakeClearlyVisible(view, target, kMargin, KeptPart::Any);
}

void GotoPlaybackPosFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    constexpr int32_t around = 128;
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect line = geometry.GetPlaybackLineRect(place_);
    // y grows upwards, so a line that shows has its top above its bottom. Its width is not asked
    // for.
    if (line.top <= line.bottom) return; // its bar doesn't show here
    // The page comes first and the line second, so the line has the last word when the view cannot
    // hold the whole page.
    MakeVisible(view, geometry.GetPageRect(geometry.GetPageIndexOfBar(place_.bar)), 0,
                KeptPart::Left);
    MakeVisible(view, line.WidenedBy(around), around, KeptPart::Left);
}

void GotoSelectionFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect target = geometry.GetSelectionRect(
        end_ == Last ? ScoreGeometry::SelectionEnd : ScoreGeometry::SelectionStart);
    if (target.IsEmpty()) {
        // This comes before the test of lockView, so a locked view also returns from behind the
        // last page.
        const int32_t dx = GetWayBackToPages(geometry, view.GetViewTransform().visible);
        if (dx != 0) MoveView(view, dx, 0);
        return;
    }
    const ScoreScrollBehaviour& behaviour = view.GetScrollBehaviour();
    if (behaviour.lockView) return;
    if (behaviour.keepCentred) return CentreView(view, target.CentreX(), target.CentreY());
    MakeClearlyVisible(view, target, kMargin, end_ == Last ? KeptPart::Right : KeptPart::Left);
}

void PageOrLayoutChangedPolicy::MoveFocus(ScoreLayoutView& view) {
    GotoSelectionFocusPolicy(GotoSelectionFocusPolicy::Start).MoveFocus(view);
    // A copy, taken after the selection was brought into view, so FitView gets the zoom and window
    // as they are then.
    const ViewTransform transform = view.GetViewTransform();
    FitView(view, transform.window, transform.zoom);
}
