/*
 * Keeps track of what each window still has to paint and opens device contexts clipped to what can
 * be seen of it. Invalidate adds to a node's update region and raises a shared flag, NextToPaint
 * walks the tree for the next node with such a region, and BeginPaint takes the region out and
 * limits its context to it. Open contexts stay in one list until closed, so that RefreshContexts
 * can clip them again after windows move or go. Regions from VisiblePart are in surface
 * coordinates, update regions in client coordinates, hence the many offsets.
 */
#include "platform/window/window_painting.h"

#include "platform/gdi.h"
#include "platform/gdi/device_context.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/compositor.h"
#include "platform/window/window_class.h"

#include <cstring>
#include <optional>
#include <utility>

namespace platform {
namespace {

// Raised wherever a region or a frame goes stale, and lowered only by NextToPaint once a walk over
// the whole desktop has found nothing.
bool mayNeedPainting = false; // false: certainly nothing does

struct WindowContext {
    HDC dc;
    HWND window;
    Part part;
    std::shared_ptr<PixelSurface> surface; // outlives the window for the context's sake
    // In client coordinates, also for a frame context; without a value only visibility limits the
    // drawing.
    std::optional<Region> area;
};

std::vector<WindowContext>& Contexts() {
    static auto* contexts = new std::vector<WindowContext>;
    return *contexts;
}

// The area is shifted onto the surface before it is cut. With the client area at (10, 30) there,
// an area from (0, 0) to (50, 20) limits drawing to (10, 30) to (60, 50).
Region DrawableOf(const WindowNode& node, Part part, const std::optional<Region>& area) {
    Region visible = VisiblePart(node, part, node.style & WS_CLIPCHILDREN);
    if (area) {
        POINT origin = SurfaceOrigin(node);
        Region limit(*area);
        limit.Offset(origin.x, origin.y);
        visible.Intersect(limit);
    }
    return visible;
}

POINT ContextOrigin(const WindowNode& node, Part part) {
    POINT origin = SurfaceOrigin(node);
    // Coordinates in a frame context count from the frame's corner, so the client's offset within
    // the frame is taken off again.
    if (part == Part::Frame) origin = {origin.x - node.client.left, origin.y - node.client.top};
    return origin;
}

// Goes depth first, a parent before its children and the bottommost child first, as the lists hold
// the topmost first. Sends WM_NCPAINT for stale frames on the way, so handlers may run during the
// walk.
WindowNode* NextStale(WindowNode& node) {
    if (!node.IsShown() || node.drawsNothing) return nullptr;
    if (node.isFrameStale) {
        // Cleared before the message, so that a frame made stale again by the handler stays
        // marked.
        node.isFrameStale = false;
        SendMessage(node.handle, WM_NCPAINT, 1, 0);
        if (node.isDestroyed) return nullptr;
    }
    if (!node.update.IsEmpty()) return &node;
    // A copy, because handlers called further down may change the list.
    auto children = node.children;
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (WindowNode* found = NextStale(**child)) return found;
    return nullptr;
}

} // namespace

void Invalidate(WindowNode& node, const Region& area, bool erase, WithChildren children) {
    // Only the node's own flag is tested here; below a hidden ancestor VisiblePart comes back
    // empty.
    if (area.IsEmpty() || !node.IsShown()) return;
    bool clipsChildren = node.style & WS_CLIPCHILDREN;
    Region own = VisiblePart(node, Part::Client, clipsChildren);
    POINT origin = SurfaceOrigin(node);
    own.Offset(-origin.x, -origin.y);
    own.Intersect(area);
    // Nothing may be left of the node itself, for instance when children cover the area, and the
    // children below still get their share.
    if (!own.IsEmpty()) {
        node.update.Union(own);
        // One request to erase is enough: it stays until BeginPaint takes it or the area is
        // validated.
        node.wantsErase |= erase;
        mayNeedPainting = true;
    }
    if (children == WithChildren::Never || (children == WithChildren::ByStyle && clipsChildren))
        return;
    for (WindowNode* child : node.children) {
        if (!child->IsShown() || !area.Intersects(child->frame)) continue;
        child->isFrameStale = mayNeedPainting = true;
        Region inChild(area);
        // From the parent's client coordinates to the child's. For a child with its frame at (20,
        // 10) and a client offset of (2, 2), the point (30, 15) becomes (8, 3).
        inChild.Offset(-child->frame.left - child->client.left,
                       -child->frame.top - child->client.top);
        Invalidate(*child, inChild, erase, children);
    }
}

void InvalidateAll(WindowNode& node) {
    // The frame is marked even when the window is hidden, where Invalidate returns at once.
    node.isFrameStale = mayNeedPainting = true;
    Invalidate(node, Region(RECT{0, 0, node.ClientWidth(), node.ClientHeight()}), true,
               WithChildren::Always);
}

void InvalidateOnSurface(WindowNode& node, Region area) {
    if (area.IsEmpty()) return;
    POINT origin = SurfaceOrigin(node);
    RECT client{origin.x, origin.y, origin.x + node.ClientWidth(), origin.y + node.ClientHeight()};
    // The bounding box decides: if it reaches past the client area, the frame is painted too.
    if (!Region(client).Covers(area.Bounds())) node.isFrameStale = mayNeedPainting = true;
    area.Offset(-origin.x, -origin.y);
    Invalidate(node, area, true, WithChildren::Always);
}

WindowNode* NextToPaint(HWND within) {
    if (!mayNeedPainting) return nullptr;
    WindowNode* root = FindNode(within);
    // A walk below one window says nothing about the others, so the flag stays up even when
    // nothing is found.
    if (root) return IsShownInTree(*root) ? NextStale(*root) : nullptr;
    auto windows = Desktop().children;
    for (WindowNode* window : windows)
        if (WindowNode* found = NextStale(*window)) return found;
    mayNeedPainting = false;
    return nullptr;
}

bool IsAnythingToPaint() {
    return mayNeedPainting;
}

void PaintNow(WindowNode& node) {
    // What a parent still has to paint would cover the child again.
    for (WindowNode* parent = node.parent; parent && parent != &Desktop(); parent = parent->parent)
        if (!(parent->style & WS_CLIPCHILDREN) && !parent->update.IsEmpty()) {
            SendMessage(parent->handle, WM_PAINT, 0, 0);
            // The parent's handler may have destroyed the node, whose memory is still there to be
            // asked.
            if (node.isDestroyed) return;
        }
    // A handler that never validates must not keep us here.
    for (int rounds = 1000; rounds; rounds--) {
        WindowNode* next = node.isDestroyed ? nullptr : NextToPaint(node.handle);
        if (!next) return;
        SendMessage(next->handle, WM_PAINT, 0, 0);
    }
}

HDC OpenContext(WindowNode& node, Part part, const Region* area) {
    // Stands in when the top-level window has no surface. VisiblePart is empty then, so the
    // context is valid but has nothing to draw on.
    static auto* nowhere = new std::shared_ptr<PixelSurface>(new PixelSurface(1, 1));
    WindowNode& top = TopLevelOf(node);
    WindowContext context{nullptr, node.handle, part, top.surface ? top.surface : *nowhere, {}};
    if (area) context.area = *area;
    context.dc = OpenSurfaceDC(*context.surface, ContextOrigin(node, part),
                               DrawableOf(node, part, context.area));
    Contexts().push_back(std::move(context));
    return Contexts().back().dc;
}

// False means that the context isn't one of a window; ReleaseDC goes on from there.
bool CloseContext(HDC dc) {
    auto& contexts = Contexts();
    for (size_t i = 0; i < contexts.size(); i++) {
        if (contexts[i].dc != dc) continue;
        CloseSurfaceDC(dc);
        contexts.erase(contexts.begin() + i);
        return true;
    }
    return false;
}

void RefreshContexts() {
    for (WindowContext& context : Contexts()) {
        WindowNode* node = FindNode(context.window);
        // When the window is gone or its top-level has another surface, the context gets an empty
        // region. It stays open until its holder closes it.
        if (node && TopLevelOf(*node).surface == context.surface)
            MoveSurfaceDC(context.dc, ContextOrigin(*node, context.part),
                          DrawableOf(*node, context.part, context.area));
        else
            MoveSurfaceDC(context.dc, {}, Region());
    }
}

// At a scale of 1.5, a move by 2 units is 3 whole pixels, but a move by 1 unit would need half a
// pixel.
bool CanMovePixels(const PixelSurface& surface, int dx, int dy) {
    return surface.Scale().IsWhole(dx) && surface.Scale().IsWhole(dy);
}

void MovePixels(PixelSurface& surface, const Region& targetInUnits, int dx, int dy) {
    if (!dx && !dy) return;
    const Region target = surface.Scale().ToPixels(targetInUnits);
    // From here on both distances are in pixels, like the target.
    dx = surface.Scale().ToPixels(dx);
    dy = surface.Scale().ToPixels(dy);
    // Rows and rectangles go in the order that reads every pixel before it is written.
    bool backwards = dy > 0 || (dy == 0 && dx > 0);
    auto rectangles = target.Rectangles();
    for (size_t i = 0; i < rectangles.size(); i++) {
        // Moving down, the last rectangle and its lowest row go first. Within a row memmove copes
        // with the overlap.
        const RECT& to = rectangles[backwards ? rectangles.size() - 1 - i : i];
        for (int n = 0; n < Height(to); n++) {
            int y = backwards ? to.bottom - 1 - n : to.top + n;
            // The row to read from lies outside the surface.
            if (y - dy < 0 || y - dy >= surface.Height()) continue;
            // Keeps the columns read within the surface. With a width of 100, dx of 10 and a
            // target from 0 to 100, columns 10 to 100 are filled from 0 to 90.
            int left = std::max<int>(to.left, dx);
            int right = std::min<int>(to.right, surface.Width() + dx);
            if (left < right)
                std::memmove(surface.Row(y) + left, surface.Row(y - dy) + left - dx,
                             (right - left) * sizeof(uint32_t));
        }
        surface.AddDamage(to);
    }
}

HBRUSH ClassBrush(const WindowNode& node) {
    HBRUSH brush = node.windowClass->background;
    auto colour = reinterpret_cast<uintptr_t>(brush);
    constexpr uintptr_t kLastColour = 32;
    // A class may give a system colour plus one in place of a brush: COLOR_WINDOW is 5, so the
    // value 6 yields the brush of colour 5.
    return colour && colour <= kLastColour ? GetSysColorBrush(static_cast<int>(colour - 1)) : brush;
}

} // namespace platform

using namespace platform;

HDC BeginPaint(HWND window, PAINTSTRUCT* paint) {
    *paint = {};
    WindowNode* node = CheckNode(window);
    if (!node) return nullptr;
    if (node->isFrameStale && IsShownInTree(*node)) {
        node->isFrameStale = false;
        SendMessage(window, WM_NCPAINT, 1, 0);
    }
    // Taken out before the background is erased, so that whatever handlers invalidate from now on
    // is kept for another WM_PAINT.
    Region update = std::move(node->update);
    node->update = Region();
    bool erase = std::exchange(node->wantsErase, false);
    // An empty update region is passed on as a limit too, and then the context draws nothing.
    paint->hdc = OpenContext(*node, Part::Client, &update);
    paint->rcPaint = update.Bounds();
    // A handler that returns zero has not erased, and fErase leaves that to the painting code.
    if (erase && !update.IsEmpty())
        paint->fErase =
            !SendMessage(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc), 0);
    return paint->hdc;
}

BOOL EndPaint(HWND, const PAINTSTRUCT* paint) {
    return CloseContext(paint->hdc);
}

HDC GetDC(HWND window) {
    if (!window) return OpenDisplayDC();
    WindowNode* node = CheckNode(window);
    return node ? OpenContext(*node, Part::Client) : nullptr;
}

HDC GetWindowDC(HWND window) {
    if (!window) return OpenDisplayDC();
    WindowNode* node = CheckNode(window);
    return node ? OpenContext(*node, Part::Frame) : nullptr;
}

// Window contexts are found by their handle alone; the window only matters for a context of the
// whole screen.
int ReleaseDC(HWND window, HDC dc) {
    if (CloseContext(dc)) return TRUE;
    return !window && dc ? DeleteDC(dc) : FALSE; // one of the whole screen
}

BOOL InvalidateRect(HWND window, const RECT* client, BOOL erase) {
    return RedrawWindow(window, client, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL InvalidateRgn(HWND window, HRGN client, BOOL erase) {
    return RedrawWindow(window, nullptr, client, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL ValidateRect(HWND window, const RECT* client) {
    return RedrawWindow(window, client, nullptr, RDW_VALIDATE);
}

BOOL UpdateWindow(HWND window) {
    WindowNode* node = CheckNode(window);
    if (!node) return FALSE;
    if (IsShownInTree(*node)) PaintNow(*node);
    PresentDamage(); // long work may follow before the next message
    return TRUE;
}

BOOL RedrawWindow(HWND window, const RECT* client, HRGN region, UINT flags) {
    if (!window) { // everything on the screen
        // Works on a copy, since RDW_UPDATENOW runs handlers that may open or close windows.
        for (WindowNode* top : std::vector(Desktop().children))
            RedrawWindow(top->handle, nullptr, nullptr, flags | RDW_ALLCHILDREN);
        return TRUE;
    }
    WindowNode* node = CheckNode(window);
    if (!node) return FALSE;
    Region area(RECT{0, 0, node->ClientWidth(), node->ClientHeight()});
    // A region takes precedence over the rectangle; with neither, the whole client area is meant.
    if (Region* given = region ? RegionOf(region) : nullptr)
        area.Intersect(*given);
    else if (client)
        area.Intersect(*client);

    auto children = flags & RDW_ALLCHILDREN  ? WithChildren::Always
                    : flags & RDW_NOCHILDREN ? WithChildren::Never
                                             : WithChildren::ByStyle;
    if (flags & RDW_INVALIDATE) {
        Invalidate(*node, area, flags & RDW_ERASE, children);
        if (flags & RDW_FRAME) {
            node->isFrameStale = true;
            mayNeedPainting = true;
        }
    } else if (flags & RDW_VALIDATE) {
        // Validating concerns this node alone, whatever the flags say about children.
        node->update.Subtract(area);
        if (node->update.IsEmpty() || (flags & RDW_NOERASE)) node->wantsErase = false;
        if (flags & RDW_NOFRAME) node->isFrameStale = false;
    }
    // Either flag paints in full, as UpdateWindow doesn't tell erasing from painting.
    if (flags & (RDW_UPDATENOW | RDW_ERASENOW)) UpdateWindow(window);
    return TRUE;
}

int GetUpdateRgn(HWND window, HRGN region, BOOL) {
    WindowNode* node = CheckNode(window);
    Region* target = RegionOf(region);
    if (!node || !target) return REGION_ERROR;
    *target = node->update;
    if (target->IsEmpty()) return NULLREGION;
    return target->Rectangles().size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

BOOL GetUpdateRect(HWND window, RECT* client, BOOL) {
    WindowNode* node = CheckNode(window);
    if (!node) return FALSE;
    if (client) *client = node->update.Bounds();
    return !node->update.IsEmpty();
}

BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scrolled, const RECT* clip) {
    WindowNode* node = CheckNode(window);
    if (!node) return FALSE;
    Region area(scrolled ? *scrolled : RECT{0, 0, node->ClientWidth(), node->ClientHeight()});
    if (clip) area.Intersect(*clip);
    POINT origin = SurfaceOrigin(*node);

    // Children count as part of the picture and move with it. Siblings above are left out whatever
    // the style, or their pixels would be dragged along.
    Region source = VisiblePart(*node, Part::Client, false, true);
    Region onSurface(area);
    onSurface.Offset(origin.x, origin.y);
    source.Intersect(onSurface);
    Region target(source);
    target.Offset(dx, dy);
    // Only pixels that are visible both before and after can be copied. With rows 0 to 100 and dy
    // of -10, the target is rows 0 to 90, and rows 90 to 100 are left to paint.
    target.Intersect(source);
    const std::shared_ptr<PixelSurface> surface = TopLevelOf(*node).surface;
    if (surface && CanMovePixels(*surface, dx, dy))
        MovePixels(*surface, target, dx, dy);
    else
        target.Clear(); // all is painted anew

    // What was invalid before moves along.
    Region moved(node->update);
    // This adds the shifted part only; the old update region stays in the node as well.
    moved.Intersect(area);
    moved.Offset(dx, dy);
    moved.Intersect(area);
    source.Subtract(target);
    source.Offset(-origin.x, -origin.y);
    source.Union(moved);
    // Children move only when the whole client area scrolls, not with a given rectangle.
    if (!scrolled)
        for (WindowNode* child : node->children)
            child->frame = Moved(child->frame, dx, dy);
    // Has to follow the change of the frames, from which the visible regions are worked out.
    RefreshContexts();
    Invalidate(*node, source, true);
    return TRUE;
}

BOOL LockWindowUpdate(HWND window) {
    if (window && LockedWindow()) return FALSE; // one at a time
    // Looked up before the lock changes, because it is needed after the release.
    WindowNode* locked = FindNode(LockedWindow());
    if (window && !CheckNode(window)) return FALSE;
    LockDrawing(window);
    RefreshContexts();
    // Comes after the release, since VisiblePart is empty for a locked window and nothing would be
    // invalidated.
    if (locked) InvalidateAll(*locked);
    return TRUE;
}
