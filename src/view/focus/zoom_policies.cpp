/*
 * Carries out changes of zoom and of window size. Steps, rectangles and plain factors go to
 * FitViewToFactor, and modes that fit something go to FitView. The step at a point, a new window
 * size in free zoom and a restored view work out their rectangle here, and it has to match the
 * window and factor that are set with it.
 */
#include "view/focus/zoom_policies.h"

#include "document/score_layout_view.h"
#include "view/focus/view_fitting.h"
#include "view/focus/view_moves.h"
#include "view/focus/zoom_levels.h"
#include "view/geometry/score_geometry.h"

namespace {

// What a window shows at a factor, from a corner.
ScoreRect GetVisibleArea(const RECT& window, float factor, int32_t left, int32_t top) {
    constexpr int units = ViewTransform::kUnitsPerPixel;
    const auto width = static_cast<int32_t>((window.right - window.left) * units / factor);
    const auto height = static_cast<int32_t>((window.bottom - window.top) * units / factor);
    return {left, top, left + width, top - height};
}

// Where an edge comes to lie when the distance to a fixed point is scaled.
int32_t ScaleFromPoint(int32_t point, int32_t edge, int32_t newLength, int32_t oldLength) {
    // With the point at 300, the edge at 100 and half the length, the edge goes to 200. The 64
    // bits keep the product from overflowing.
    const int64_t distance = int64_t(point) - edge;
    return oldLength == 0 ? edge : static_cast<int32_t>(point - distance * newLength / oldLength);
}

} // namespace

void ZoomStepFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    const float factor = view.GetViewTransform().zoom.factor;
    const float next = StepZoom(factor, steps_);
    // At the first or last level the factor may stay the same, and then the view is left alone.
    if (next != factor) FitViewToFactor(view, next);
}

void ZoomStepAtPointFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    ViewTransform transform = view.GetViewTransform();
    const ScoreRect old = transform.visible;
    const float factor = StepZoom(transform.zoom.factor, isIn_ ? 1 : -1);
    if (factor == transform.zoom.factor) return;
    const ScoreRect area = GetVisibleArea(transform.window, factor, 0, 0);
    const int32_t left = ScaleFromPoint(x_, old.left, area.Width(), old.Width());
    const int32_t bottom = ScaleFromPoint(y_, old.bottom, area.Height(), old.Height());
    transform.zoom = {ZoomSetting::Free, factor, factor};
    // The area starts at x = 0, so left is the shift itself; its bottom lies at minus its height,
    // which has to be taken off.
    transform.visible = area.MovedBy(left, bottom - area.bottom);
    view.SetViewTransform(transform);
}

void ZoomToRectFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    if (area_.Width() <= 0 || area_.Height() <= 0) return;
    const ViewTransform& transform = view.GetViewTransform();
    const float byWidth = float(transform.visible.Width()) / area_.Width();
    const float byHeight = float(transform.visible.Height()) / area_.Height();
    // An area half as wide as the view and a quarter as high allows 2 and 4, so the factor
    // doubles.
    const float factor = transform.zoom.factor * std::min(byWidth, byHeight);
    FitViewToFactor(view, std::clamp(factor, kSmallestZoom, kLargestZoom));
    // FitViewToFactor places the view by the selection, so the area can be centred only after it.
    CentreView(view, area_.CentreX(), area_.CentreY());
}

void ZoomFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    if (zoom_.mode == ZoomSetting::Free)
        FitViewToFactor(view, std::clamp(zoom_.requested, kSmallestZoom, kLargestZoom));
    else
        FitView(view, view.GetViewTransform().window, zoom_);
}

void WindowRectFocusPolicy::MoveFocus(ScoreLayoutView& view) {
    ViewTransform transform = view.GetViewTransform();
    if (transform.zoom.mode != ZoomSetting::Free) return FitView(view, window_, transform.zoom);
    transform.window = window_;
    // In free zoom the upper left corner stays, and the view grows or shrinks to the right and
    // downwards.
    transform.visible = GetVisibleArea(window_, transform.zoom.factor, transform.visible.left,
                                       transform.visible.top);
    view.SetViewTransform(transform);
}

void RestoreViewStatePolicy::MoveFocus(ScoreLayoutView& view) {
    ViewTransform transform = view.GetViewTransform();
    transform.window = window_;
    transform.zoom = zoom_;
    transform.zoom.factor = std::clamp(zoom_.requested, kSmallestZoom, kLargestZoom);
    view.SetViewTransform(transform);
    if (zoom_.mode != ZoomSetting::Free) FitView(view, window_, zoom_);

    // FitView may have chosen another factor, so the transform is read again. The position it
    // chose gives way to the remembered corner.
    transform = view.GetViewTransform();
    const ScoreRect page = view.GetGeometry().GetPageRect(0);
    ScoreRect area = GetVisibleArea(window_, transform.zoom.factor, x_, page.top - y_);
    // When more than half the view lies below the page, it is set on the page's lower edge: with a
    // page from 0 to 3000, a view from -800 to 200 becomes 0 to 1000.
    if (area.CentreY() < page.bottom) area = area.MovedBy(0, page.bottom - area.bottom);
    if (area.CentreY() > page.top) area = area.MovedBy(0, page.top - area.top);
    transform.visible = area;
    view.SetViewTransform(transform);
}
