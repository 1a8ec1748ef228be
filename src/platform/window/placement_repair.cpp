/*
 * Repairs the screen after a window has changed place, size, order or visibility. The constructor
 * has to run before the change and Finish after it, because the members hold the old state while
 * window_ is read for the new one. A top-level window has a surface of its own, which is resized
 * and partly invalidated; a child draws on the surface of its top-level window, so its pixels are
 * moved there.
 */
#include "platform/window/placement_repair.h"

#include "platform/gdi/pixel_surface.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/compositor.h"
#include "platform/window/window_class.h"
#include "platform/window/window_painting.h"

#include <algorithm>

namespace platform {

PlacementRepair::PlacementRepair(WindowNode& window)
    : window_(window), wasShown_(IsShownInTree(window)), frame_(window.frame),
      client_(window.client) {
    // For a child that was hidden, visible_ stays empty, so Finish finds nothing uncovered. The
    // top-level path reads neither visible_ nor origin_.
    if (!wasShown_ || window.parent == &Desktop()) return;
    visible_ = VisiblePart(window, Part::Frame, false, true);
    origin_ = SurfaceOrigin(window);
}

// A class style counts only if its own dimension changed: with CS_HREDRAW alone, a client going
// from 200x100 to 200x150 keeps its pixels.
bool PlacementRepair::MustRepaintAll(UINT flags) const {
    UINT style = window_.windowClass->style;
    return (flags & SWP_NOCOPYBITS) ||
           ((style & CS_HREDRAW) && Width(client_) != window_.ClientWidth()) ||
           ((style & CS_VREDRAW) && Height(client_) != window_.ClientHeight());
}

void PlacementRepair::Finish(UINT flags) {
    if (window_.parent == &Desktop())
        FinishTopLevel(flags);
    else
        FinishChild(flags);
    RefreshContexts();
}

void PlacementRepair::FinishTopLevel(UINT flags) {
    // The old place is damaged as well as the new one, since a move uncovers what lay beneath.
    if (wasShown_) DamageScreen(frame_);
    if (!window_.IsShown()) {
        // When the window is shown again it has no surface, counts as new and is invalidated
        // completely.
        window_.surface.reset();
        return;
    }
    DamageScreen(window_.frame);
    bool isNew = !window_.surface;
    if (isNew) window_.surface = std::make_shared<PixelSurface>();
    PixelSurface& surface = *window_.surface;
    // Read before Resize, because the fill below needs the old size to find the added pixels.
    int oldWidth = surface.Width();
    int oldHeight = surface.Height();
    const PixelScale scale = ScreenScale();
    surface.SetScale(scale);
    surface.Resize(scale.ToPixels(window_.Width()), scale.ToPixels(window_.Height()));

    // Nothing may shine through where a window has not painted yet.
    uint32_t colour = GetSysColor(COLOR_BTNFACE) | 0xFF000000; // a grey: red and blue are equal
    // Growing from 100x50 to 120x60 fills columns 100 to 119 in rows 0 to 49, and rows 50 to 59
    // entirely. With a smaller width the old rows have nothing to fill.
    for (int y = 0; y < surface.Height(); y++)
        std::fill(surface.Row(y) + (y < oldHeight ? std::min(oldWidth, surface.Width()) : 0),
                  surface.Row(y) + surface.Width(), colour);

    bool clientMoved = client_.left != window_.client.left || client_.top != window_.client.top;
    // The subtraction below lines up the old and new client areas at their top left corners, which
    // holds only if that corner stayed where it was.
    if (isNew || clientMoved || MustRepaintAll(flags)) return InvalidateAll(window_);
    if (Same(client_, window_.client) && !(flags & SWP_FRAMECHANGED)) return;
    window_.isFrameStale = true;
    // Only the gain is invalidated: from 200x100 to 250x100 that is the strip from x = 200 to 250.
    Region regained(RECT{0, 0, window_.ClientWidth(), window_.ClientHeight()});
    regained.Subtract(RECT{0, 0, Width(client_), Height(client_)});
    Invalidate(window_, regained, true, WithChildren::Always);
}

void PlacementRepair::FinishChild(UINT flags) {
    Region visible = VisiblePart(window_, Part::Frame, false, true);
    // Stays empty if the child was hidden, has no surface or must repaint; then its whole visible
    // part is invalidated below.
    Region kept;
    bool sameSize = Same(client_, window_.client) && Width(frame_) == window_.Width() &&
                    Height(frame_) == window_.Height();
    std::shared_ptr<PixelSurface> surface = TopLevelOf(window_).surface;
    if (wasShown_ && surface && !MustRepaintAll(flags)) {
        POINT origin = SurfaceOrigin(window_);
        int dx = origin.x - origin_.x;
        int dy = origin.y - origin_.y;
        if (CanMovePixels(*surface, dx, dy)) kept = visible_;
        // After a resize only the client area common to both sizes is kept: 200x100 becoming
        // 150x120 keeps 150x100.
        if (!sameSize) { // the frame has to be drawn anew
            int width = std::min(Width(client_), window_.ClientWidth());
            int height = std::min(Height(client_), window_.ClientHeight());
            kept.Intersect(RECT{origin_.x, origin_.y, origin_.x + width, origin_.y + height});
        }
        // Up to here `kept` is in old surface coordinates, from here on in new ones, so it can be
        // cut to what is visible now.
        kept.Offset(dx, dy);
        kept.Intersect(visible);
        MovePixels(*surface, kept, dx, dy);
    }
    // Has to come before `kept` is taken out of `visible`; otherwise pixels just moved would count
    // as uncovered and be painted by the parent.
    Region uncovered(visible_);
    uncovered.Subtract(visible);
    InvalidateOnSurface(*window_.parent, uncovered);
    visible.Subtract(kept);
    InvalidateOnSurface(window_, visible);
    if (!sameSize || (flags & SWP_FRAMECHANGED)) {
        window_.isFrameStale = true;
        Invalidate(window_, Region(), false); // no area: the frame alone
    }
}

} // namespace platform
