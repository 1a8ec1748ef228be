/*
 * Works out the zoom factor and the visible rectangle of a view, for a zoom mode or for a free
 * factor. Both ways start from an area of the new size around the old centre, shift it for the
 * selection or the page, and write factor and area to the view together as the last step.
 * AlignToZoomMode does only the final shift, so that other moves can hold a mode's edges too.
 */
#include "view/focus/view_fitting.h"

#include "document/score_layout_view.h"
#include "gui/screen.h"
#include "view/focus/goto_policies.h"
#include "view/focus/view_moves.h"
#include "view/focus/zoom_levels.h"
#include "view/geometry/score_geometry.h"

#include <cmath>

namespace {

constexpr int kUnits = ViewTransform::kUnitsPerPixel;
constexpr int32_t kDeskMargin = 256; // left of the first page
constexpr int32_t kTextMargin = 96;  // beside the music, when its width fills the window

// The page that a zoom mode is about.
int FindPage(const ScoreGeometry& geometry, const ScoreRect& visible) {
    // A page counts until about two thirds of it have gone out on the left. With pages 2400 wide,
    // a left edge at 1500 asks for x = 2300, which is still on the first page.
    return geometry.GetPageAtX(visible.left + geometry.GetPageRect(0).Width() / 3);
}

// A left-hand page and the one to its right, as in an open book.
ScoreRect GetSpread(const ScoreGeometry& geometry, int page) {
    // The right half of the spread is measured with the left page's width, so no page has to exist
    // there. A right-hand page 0 makes left -1.
    const int left = geometry.IsLeftHandPage(page) ? page : page - 1;
    const ScoreRect first = geometry.GetPageRect(left);
    return {first.left, first.top, first.right + first.Width(), first.bottom};
}

ScoreRect GetText(const ScoreGeometry& geometry, int page) {
    ScoreRect text = geometry.GetPageMarginRect(page);
    text.left -= kTextMargin;
    text.right += kTextMargin;
    return text;
}

// What a mode fits into the window.
ScoreRect GetFittedArea(const ScoreGeometry& geometry, int page, ZoomSetting::Mode mode) {
    if (mode == ZoomSetting::TwoPages) return GetSpread(geometry, page);
    if (mode == ZoomSetting::TextWidth) return GetText(geometry, page);
    return geometry.GetPageRect(page);
}

float GetPixelsPerMillimetre() {
    const RECT pixels = GetScreenRect();
    const RECT size = GetDisplaySizeMm();
    return size.right > size.left ? float(pixels.right - pixels.left) / (size.right - size.left)
                                  : 96 / 25.4f;
}

float ChooseFactor(const ScoreGeometry& geometry, const ScoreRect& visible, const RECT& window,
                   ZoomSetting::Mode mode) {
    if (mode == ZoomSetting::ActualSize) {
        constexpr float staveUnits = 128;
        // At factor 1 a pixel covers kUnits units. A stave of 7 mm at 4 pixels per millimetre is
        // to be 28 pixels high, so its 128 units need the factor 28 * kUnits / 128.
        return geometry.GetStaveHeight() * GetPixelsPerMillimetre() * kUnits / staveUnits;
    }
    const ScoreRect area = GetFittedArea(geometry, FindPage(geometry, visible), mode);
    if (area.Width() <= 0 || area.Height() <= 0) return 1;
    const float byWidth = float(window.right - window.left) * kUnits / area.Width();
    const float byHeight = float(window.bottom - window.top) * kUnits / area.Height();
    const bool fitsHeight = mode == ZoomSetting::WholePage || mode == ZoomSetting::TwoPages;
    // The smaller factor lets the whole area in: with 0.8 by width and 0.5 by height, a whole page
    // gets 0.5, while a page width gets 0.8 and is cut off in height.
    return fitsHeight ? std::min(byWidth, byHeight) : byWidth;
}

ScoreRect CentredArea(int32_t x, int32_t y, const RECT& window, float factor) {
    const auto width = static_cast<int32_t>((window.right - window.left) * kUnits / factor);
    const auto height = static_cast<int32_t>((window.bottom - window.top) * kUnits / factor);
    const int32_t left = x - width / 2;
    const int32_t bottom = y - height / 2;
    return {left, bottom + height, left + width, bottom};
}

ScoreRect MoveToPage(const ScoreRect& area, const ScoreRect& page, ZoomSetting::Mode mode) {
    if (mode == ZoomSetting::Free || mode == ZoomSetting::ActualSize) return area;
    if (mode != ZoomSetting::WholePage) return area.MovedBy(page.left - area.left, 0);
    const ScoreRect shown = Reveal(area, page);
    // The left edge goes no further out than kDeskMargin: one at -900 moves by 644 to -256.
    return shown.MovedBy(std::max(-kDeskMargin - shown.left, 0), 0);
}

// Zooming in moves towards the selection, the more so the nearer it comes to filling the view.
ScoreRect ZoomInTo(ScoreRect area, ScoreRect old, const ScoreRect& selection) {
    // A selection out of sight is first brought into the old view and the new area shifted along,
    // so that the steps below start from a view that shows it.
    if (!selection.Overlaps(old)) {
        const ScoreRect shown = Reveal(old, selection);
        area = area.MovedBy(shown.left - old.left, shown.top - old.top);
        old = shown;
    }
    const auto extent = [](const ScoreRect& of) { return double(of.Width()) + of.Height(); };
    // The fraction tells how far the size has come from the old view's to the selection's. Extents
    // of 4000 before, 3000 now and 2000 for the selection give 0.5, so the centre goes half-way;
    // at the selection's own extent it is centred.
    const double room = extent(old) - extent(selection);
    const double fraction =
        room <= 0 ? 0 : std::clamp((extent(old) - extent(area)) / room, 0.0, 1.0);
    return area.MovedBy(static_cast<int32_t>(fraction * (selection.CentreX() - old.CentreX())),
                        static_cast<int32_t>(fraction * (selection.CentreY() - old.CentreY())));
}

// Zooming out keeps the selection at its place in the window.
ScoreRect ZoomOutFrom(const ScoreRect& area, const ScoreRect& old, const ScoreRect& selection) {
    if (old.Width() <= 0 || old.Height() <= 0) return Reveal(area, selection);
    // With the selection's centre a quarter of the way in, x is 0.25: a view 1000 wide that
    // becomes 2000 wide begins 500 before that centre instead of 250.
    const double x = double(selection.CentreX() - old.left) / old.Width();
    const double y = double(selection.CentreY() - old.bottom) / old.Height();
    // A centre on or outside the old edges has no place to keep, so the selection is just brought
    // into view.
    if (x <= 0 || x >= 1 || y <= 0 || y >= 1) return Reveal(area, selection);
    const auto left = static_cast<int32_t>(selection.CentreX() - x * area.Width());
    const auto bottom = static_cast<int32_t>(selection.CentreY() - y * area.Height());
    return area.MovedBy(left - area.left, bottom - area.bottom);
}

// The middle of a page that was seen whole may be blank: the music begins at its top, and what is
// selected stays in sight.
ScoreRect FindMusic(const ScoreRect& area, const ScoreRect& old, const ScoreRect& page,
                    const ScoreRect& selection) {
    const bool wasWhole = old.top >= page.top && area.Height() < old.Height();
    const ScoreRect shown = wasWhole ? area.MovedBy(0, page.top - area.top) : area;
    return selection.IsEmpty() ? shown : Reveal(shown, selection);
}

} // namespace

void FitView(ScoreLayoutView& view, const RECT& window, const ZoomSetting& zoom) {
    ScoreGeometry& geometry = view.GetGeometry();
    if (!geometry.GetSelectionRect(ScoreGeometry::SelectionEnd).IsEmpty())
        GotoSelectionFocusPolicy().MoveFocus(view);

    // Read after the selection was brought into view: an earlier copy would undo that move when it
    // is written back.
    ViewTransform transform = view.GetViewTransform();
    transform.window = window;
    transform.zoom = zoom;
    const ScoreRect old = transform.visible;
    if (zoom.mode != ZoomSetting::Free)
        transform.zoom.factor =
            std::clamp(ChooseFactor(geometry, old, window, zoom.mode), kSmallestZoom, kLargestZoom);
    transform.visible = CentredArea(old.CentreX(), old.CentreY(), window, transform.zoom.factor);
    // The mode is about the page that was there before.
    const ScoreRect page = geometry.GetPageRect(FindPage(geometry, old));
    if (zoom.mode == ZoomSetting::PageWidth)
        transform.visible = FindMusic(transform.visible, old, page,
                                      geometry.GetSelectionRect(ScoreGeometry::SelectionEnd));
    // MoveToPage goes by the page of the old view. AlignToZoomMode looks for its page in the area
    // it is given, so it has to come second.
    transform.visible =
        AlignToZoomMode(geometry, MoveToPage(transform.visible, page, zoom.mode), transform.zoom);
    view.SetViewTransform(transform);
}

// The factor is not limited here; ZoomToRectFocusPolicy and ZoomFocusPolicy clamp it before they
// call. An unchanged factor is treated as zooming out.
void FitViewToFactor(ScoreLayoutView& view, float factor) {
    ViewTransform transform = view.GetViewTransform();
    const ScoreRect old = transform.visible;
    const float oldFactor = transform.zoom.factor;
    ScoreRect area = CentredArea(old.CentreX(), old.CentreY(), transform.window, factor);
    const ScoreRect selection = view.GetGeometry().GetSelectionRect(ScoreGeometry::SelectionStart);
    if (!selection.IsEmpty())
        area =
            factor > oldFactor ? ZoomInTo(area, old, selection) : ZoomOutFrom(area, old, selection);
    transform.zoom = {ZoomSetting::Free, factor, factor};
    transform.visible = area;
    view.SetViewTransform(transform);
}

ScoreRect AlignToZoomMode(const ScoreGeometry& geometry, const ScoreRect& visible,
                          const ZoomSetting& zoom) {
    if (zoom.mode == ZoomSetting::Free || zoom.mode == ZoomSetting::ActualSize) return visible;
    const ScoreRect area = GetFittedArea(geometry, FindPage(geometry, visible), zoom.mode);
    // Only the position changes, not the size. A whole page can still be scrolled sideways, a page
    // width or text width up and down, while two pages are held both ways.
    const bool keepsLeft = zoom.mode != ZoomSetting::WholePage;
    const bool keepsHeight =
        zoom.mode == ZoomSetting::WholePage || zoom.mode == ZoomSetting::TwoPages;
    return visible.MovedBy(keepsLeft ? area.left - visible.left : 0,
                           keepsHeight ? area.CentreY() - visible.CentreY() : 0);
}
