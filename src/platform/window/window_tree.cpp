/*
 * Holds the tree of windows and works out positions, stacking and visibility from it. A handle
 * table owns the live nodes, while parents and children refer to each other by plain pointers.
 * Frames are stored relative to the parent's client area, so positions on the screen or on a
 * surface are summed up along the parents. RetireNode moves a node from the table to a second
 * list, where it lives on without a handle until BuryRetiredNodes.
 */
#include "platform/window/window_tree.h"

#include "platform/base.h"
#include "platform/display/display.h"
#include "platform/gdi/device_context.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/handle_table.h"
#include "platform/window/window_class.h"

#include <utility>

namespace platform {
namespace {

HandleTable<WindowNode, HWND>& Nodes() {
    static auto* nodes = new HandleTable<WindowNode, HWND>;
    return *nodes;
}

// Owns destroyed nodes, so that pointers held by handlers still running stay valid.
std::vector<std::unique_ptr<WindowNode>>& Retired() {
    static auto* retired = new std::vector<std::unique_ptr<WindowNode>>;
    return *retired;
}

HWND lockedWindow = nullptr;

WindowNode& MakeDesktop() {
    WindowClass::RegisterSystem(u"#32769", 0, DefWindowProc);
    WindowNode& root = AddNode(*WindowClass::Find(u"#32769"));
    root.style = WS_VISIBLE | WS_CLIPCHILDREN;
    SetScreenScale(PixelScale(Display::Get().Scale()));
    SIZE size = Display::Get().Size();
    SetDisplaySize(size, Display::Get().SizeInMillimetres());
    // Both rectangles start at zero, so the desktop adds nothing to the sums in ClientOrigin.
    root.frame = root.client = {0, 0, size.cx, size.cy};
    return root;
}

// Takes away the first `count` windows. As lists run from the topmost down, a window's own index
// as the count means just those above it.
void SubtractShown(Region& region, const std::vector<WindowNode*>& windows, size_t count, int dx,
                   int dy) {
    for (size_t i = 0; i < count; i++)
        if (windows[i]->IsShown() && !(windows[i]->exStyle & WS_EX_TRANSPARENT))
            region.Subtract(Moved(windows[i]->frame, dx, dy));
}

size_t PlaceAmongSiblings(const WindowNode& node) {
    const auto& siblings = node.parent->children;
    return std::find(siblings.begin(), siblings.end(), &node) - siblings.begin();
}

// Owned windows lie above their owners, the program's frame below everything.
void SortTopLevels() {
    auto& windows = Desktop().children;
    for (size_t i = 0; i < windows.size(); i++) {
        WindowNode* owner = windows[i]->owner;
        if (!owner) continue;
        size_t at = std::find(windows.begin(), windows.end(), owner) - windows.begin();
        // The owner already lies below.
        if (at >= i) continue;
        // Puts the window directly above its owner. If C belongs to A, the order A, B, C becomes
        // C, A, B, and the loop goes on right behind C.
        std::rotate(windows.begin() + at, windows.begin() + i, windows.begin() + i + 1);
        i = at; // what belongs to the moved window has to follow it
    }
    // Stable, so the order found above survives among the other windows.
    std::stable_partition(windows.begin(), windows.end(), [](auto* w) { return !w->isHosted; });
}

} // namespace

WindowNode& Desktop() {
    static WindowNode& root = MakeDesktop();
    return root;
}

WindowNode* FindNode(HWND window) {
    return Nodes().Find(window);
}

WindowNode* CheckNode(HWND window) {
    WindowNode* node = FindNode(window);
    if (!node) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return node;
}

WindowNode& AddNode(WindowClass& windowClass) {
    auto added = std::make_unique<WindowNode>();
    WindowNode& node = *added;
    node.windowClass = &windowClass;
    node.procedure = windowClass.procedure;
    node.extra.resize(windowClass.extraBytes);
    // Counted down again in RetireNode, so that the class knows how many windows it has.
    windowClass.windowCount++;
    node.handle = Nodes().Add(std::move(added));
    return node;
}

void RetireNode(WindowNode& node) {
    node.isDestroyed = true;
    node.windowClass->windowCount--;
    // Only the parent's list forgets the node. Its own parent pointer stays, so walks upwards
    // still work.
    if (node.parent) std::erase(node.parent->children, &node);
    node.surface.reset();
    Retired().push_back(Nodes().Remove(node.handle));
}

void BuryRetiredNodes() {
    Retired().clear();
}

WindowNode* HostedFrame() {
    for (WindowNode* window : Desktop().children)
        if (window->isHosted) return window;
    return nullptr;
}

// Stops below the desktop; the desktop itself is its own top level.
const WindowNode& TopLevelOf(const WindowNode& node) {
    const WindowNode* top = &node;
    while (top->parent && top->parent != &Desktop())
        top = top->parent;
    return *top;
}

WindowNode& TopLevelOf(WindowNode& node) {
    return const_cast<WindowNode&>(TopLevelOf(std::as_const(node)));
}

bool IsWithin(const WindowNode& node, const WindowNode& ancestor) {
    for (const WindowNode* at = &node; at; at = at->parent)
        if (at == &ancestor) return true;
    return false;
}

bool IsShownInTree(const WindowNode& node) {
    for (const WindowNode* at = &node; at; at = at->parent)
        if (!at->IsShown()) return false;
    return true;
}

bool IsEnabledInTree(const WindowNode& node) {
    for (const WindowNode* at = &node; at; at = at->parent)
        if (at->IsDisabled()) return false;
    return true;
}

// A top-level frame at (100, 50) with a client offset of (4, 24) and a borderless child at (10,
// 10) put the child's client area at (114, 84).
POINT ClientOrigin(const WindowNode& node) {
    POINT origin{};
    for (const WindowNode* at = &node; at; at = at->parent) {
        origin.x += at->frame.left + at->client.left;
        origin.y += at->frame.top + at->client.top;
    }
    return origin;
}

RECT FrameOnScreen(const WindowNode& node) {
    POINT origin = ClientOrigin(node);
    return {origin.x - node.client.left, origin.y - node.client.top,
            origin.x - node.client.left + node.Width(), origin.y - node.client.top + node.Height()};
}

RECT ClientOnScreen(const WindowNode& node) {
    POINT origin = ClientOrigin(node);
    return {origin.x, origin.y, origin.x + node.ClientWidth(), origin.y + node.ClientHeight()};
}

// The surface starts at the top-level's frame corner, not at its client area: in the example of
// ClientOrigin the child's origin is (14, 34).
POINT SurfaceOrigin(const WindowNode& node) {
    POINT origin = ClientOrigin(node);
    RECT top = FrameOnScreen(TopLevelOf(node));
    return {origin.x - top.left, origin.y - top.top};
}

// Starts with the node's own rectangle and narrows it on the way up to the top-level window. Other
// top-level windows are never subtracted, as each draws on a surface of its own.
Region VisiblePart(const WindowNode& node, Part part, bool withoutChildren, bool strictly) {
    const WindowNode& top = TopLevelOf(node);
    // The program's frame goes on painting: nobody tells it what changed meanwhile.
    if (!top.surface || (top.style & WS_MINIMIZE && !top.isHosted)) return {};
    // One hidden, locked or non-redrawing ancestor is enough to leave nothing.
    for (const WindowNode* at = &node; at; at = at->parent)
        if (!at->IsShown() || at->drawsNothing || at->handle == lockedWindow) return {};

    POINT origin = SurfaceOrigin(node);
    RECT client{origin.x, origin.y, origin.x + node.ClientWidth(), origin.y + node.ClientHeight()};
    RECT frame{origin.x - node.client.left, origin.y - node.client.top,
               origin.x - node.client.left + node.Width(),
               origin.y - node.client.top + node.Height()};
    Region visible(part == Part::Client ? Intersection(client, frame) : frame);

    for (const WindowNode* at = &node; at != &top; at = at->parent) {
        const WindowNode& parent = *at->parent;
        POINT corner = SurfaceOrigin(parent);
        // Each level cuts to the parent's client area, so a grandchild can't show outside any
        // window above it.
        visible.Intersect(RECT{corner.x, corner.y, corner.x + parent.ClientWidth(),
                               corner.y + parent.ClientHeight()});
        // Sibling frames are in the parent's client coordinates; its corner shifts them onto the
        // surface.
        if (strictly || (at->style & WS_CLIPSIBLINGS))
            SubtractShown(visible, parent.children, PlaceAmongSiblings(*at), corner.x, corner.y);
    }
    visible.Intersect(RECT{0, 0, top.Width(), top.Height()});
    if (!withoutChildren) return visible;
    // Children may reach out of the client area, but don't cover the frame.
    Region frameAlone(visible);
    frameAlone.Subtract(client);
    SubtractShown(visible, node.children, node.children.size(), origin.x, origin.y);
    visible.Union(frameAlone);
    return visible;
}

void Reorder(WindowNode& node, HWND after) {
    auto& siblings = node.parent->children;
    if (after == HWND_TOPMOST) node.exStyle |= WS_EX_TOPMOST;
    if (after == HWND_NOTOPMOST || after == HWND_BOTTOM) node.exStyle &= ~WS_EX_TOPMOST;

    std::erase(siblings, &node);
    // The front is the default, for HWND_TOP as well as for an `after` that is no sibling.
    auto place = siblings.begin();
    if (after == HWND_BOTTOM) {
        place = siblings.end();
    } else if (WindowNode* above = FindNode(after); above && above->parent == node.parent) {
        // The place behind `above` in the list is directly below it on the screen.
        place = std::find(siblings.begin(), siblings.end(), above);
        if (place != siblings.end()) ++place;
    }
    // An ordinary window can't go in front of topmost ones: at HWND_TOP with the order T1, T2, N
    // it lands between T2 and N.
    if (!(node.exStyle & WS_EX_TOPMOST))
        while (place != siblings.end() && ((*place)->exStyle & WS_EX_TOPMOST))
            ++place;
    siblings.insert(place, &node);
    if (node.parent == &Desktop()) SortTopLevels();
}

void LockDrawing(HWND window) {
    lockedWindow = window;
}
HWND LockedWindow() {
    return lockedWindow;
}

} // namespace platform
