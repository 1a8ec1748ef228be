/*
 * Turns a window's place on the screen into anchors relative to a frame, and back into a position.
 * Both ways go through an Axis, so that one piece of arithmetic serves across and down. Store and
 * Load carry the anchors through a settings node. The two Keep functions limit a position
 * afterwards, which GetPosition doesn't do itself.
 */
#include "toolwindows/window_anchors.h"

#include "core/tree/tree_node.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kSnapDistance = 20; // pixels
constexpr int kReachableStrip = 20;

// One of the two directions, from the left or from the top.
struct Axis {
    WindowAnchors::Anchor start;
    WindowAnchors::Anchor end;
    int frameStart;
    int frameEnd;

    // The start is tried first, so a window that fills the frame belongs to the left or top. An
    // edge 19 pixels away snaps, one 20 away doesn't.
    WindowAnchors::Anchor Find(int from, int to, bool snaps) const {
        if (snaps && std::abs(from - frameStart) < kSnapDistance) return start;
        if (snaps && std::abs(to - frameEnd) < kSnapDistance) return end;
        return WindowAnchors::Proportional;
    }
    float GetRatio(int from) const {
        // In a frame from 100 to 1100 a window at 350 gets 0.25. Outside the frame the ratio is
        // negative or above one, and an empty frame divides by 1 instead of 0.
        return static_cast<float>(from - frameStart) /
               static_cast<float>(std::max(frameEnd - frameStart, 1));
    }
    int GetPosition(WindowAnchors::Anchor anchor, float ratio, int size) const {
        const int length = frameEnd - frameStart;
        if (anchor == start) return frameStart;
        if (anchor == end) return frameEnd - size;
        // A window of 200 in a frame from 100 to 1100 comes to 500 here, and to 900 at the end
        // anchor.
        if (anchor == WindowAnchors::Centre) return frameStart + length / 2 - size / 2;
        // None, and anchors of the other direction such as Top across, give 0 on the screen, not
        // the frame's start. Load lets them through, since it checks just the range of the number.
        if (anchor != WindowAnchors::Proportional) return 0;
        return frameStart + static_cast<int>(static_cast<float>(length) * ratio);
    }
};

Axis Horizontal(const RECT& frame) {
    return {WindowAnchors::Left, WindowAnchors::Right, frame.left, frame.right};
}
Axis Vertical(const RECT& frame) {
    return {WindowAnchors::Top, WindowAnchors::Bottom, frame.top, frame.bottom};
}

bool Read(const TreeNode& node, const WChar* anchorKey, const WChar* ratioKey,
          WindowAnchors::Anchor& anchor, float& ratio) {
    constexpr float farthest = 10; // sizes of the main window away from it
    const int value = node.GetInt(anchorKey);
    const float part = node.GetFloat(ratioKey);
    const bool isKnown = value >= WindowAnchors::None && value <= WindowAnchors::Proportional;
    // Written as a negation so that a ratio that is not a number fails too: comparisons with it
    // are false.
    if (!isKnown || !(std::abs(part) <= farthest)) return false;
    anchor = static_cast<WindowAnchors::Anchor>(value);
    ratio = part;
    return true;
}

} // namespace

WindowAnchors WindowAnchors::Of(const RECT& window, const RECT& frame, bool snaps) {
    const Axis across = Horizontal(frame);
    const Axis down = Vertical(frame);
    // Vertical comes first, in the order of the struct's fields. The ratios are kept even when an
    // edge snaps.
    return {down.Find(window.top, window.bottom, snaps),
            across.Find(window.left, window.right, snaps), down.GetRatio(window.top),
            across.GetRatio(window.left)};
}

POINT WindowAnchors::GetPosition(SIZE window, const RECT& frame) const {
    return {Horizontal(frame).GetPosition(horizontal, horizontalRatio, window.cx),
            Vertical(frame).GetPosition(vertical, verticalRatio, window.cy)};
}

void WindowAnchors::Store(TreeNode& node) const {
    node.AddChild(u"VertPosition", int32_t{vertical});
    node.AddChild(u"HorzPosition", int32_t{horizontal});
    node.AddChild(u"VertRatio", double{verticalRatio});
    node.AddChild(u"HorzRatio", double{horizontalRatio});
}

void WindowAnchors::Load(const TreeNode& node) {
    // Read into a copy, so that a fault in the second direction doesn't leave the first one
    // changed.
    WindowAnchors read;
    if (Read(node, u"VertPosition", u"VertRatio", read.vertical, read.verticalRatio) &&
        Read(node, u"HorzPosition", u"HorzRatio", read.horizontal, read.horizontalRatio))
        *this = read;
}

POINT KeepInside(POINT position, SIZE window, const RECT& area) {
    // The left and top limits are applied last and win when the window is larger than the area:
    // 500 wide in an area from 0 to 400, it stands at 0, not at -100.
    return {std::max(std::min(position.x, area.right - window.cx), area.left),
            std::max(std::min(position.y, area.bottom - window.cy), area.top)};
}

POINT KeepReachable(POINT position, SIZE window, const RECT& area) {
    // A window of 200 in an area from 0 to 1000 may stand from -180 to 980. Clamping needs the
    // lower limit not to exceed the upper, so window and area together must measure at least two
    // strips.
    return {std::clamp(position.x, area.left + kReachableStrip - window.cx,
                       area.right - kReachableStrip),
            std::clamp(position.y, area.top + kReachableStrip - window.cy,
                       area.bottom - kReachableStrip)};
}
