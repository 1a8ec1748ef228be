/*
 * Checks how the place of a tool window is described relative to a frame, stored in a tree and
 * found again in a frame of another size. Of makes anchors from a rectangle, GetPosition turns
 * them back into a point, and Store and Load carry them through a tree node. Two helpers that keep
 * windows on a monitor are tested with them.
 */
#include "core/tree/tree_node.h"
#include "toolwindows/window_anchors.h"

#include <gtest/gtest.h>

namespace {

constexpr RECT kFrame{100, 50, 1100, 850};
constexpr SIZE kSize{200, 100};

RECT At(int x, int y) {
    return {x, y, x + kSize.cx, y + kSize.cy};
}

// Near an edge of the frame a window lines up with it, and finds it again in another frame.
TEST(WindowAnchors, WindowsKeepTheirPlaceInTheFrame) {
    // The frame is 1000 by 800, the other one 500 by 400. At x = 120 the distance of 20 is 0.02 of
    // the width, which gives 10 in the other frame. At x = 885 the right edge is 1085, 15 short of
    // 1100, so the window lines up at 900 and stands at 500 - 200 = 300 in the other.
    const struct {
        int x, y;
        POINT lined;
        POINT inOther;
    } cases[] = {
        {119, 350, {100, 350}, {0, 150}},  // 19 pixels from the left edge
        {120, 350, {120, 350}, {10, 150}}, // 20
        {885, 735, {900, 750}, {300, 300}},
        {600, 69, {600, 50}, {250, 0}},
    };
    constexpr RECT other{0, 0, 500, 400};
    for (const auto& each : cases) {
        const WindowAnchors anchors = WindowAnchors::Of(At(each.x, each.y), kFrame, true);
        const POINT lined = anchors.GetPosition(kSize, kFrame);
        EXPECT_EQ(each.lined.x, lined.x);
        EXPECT_EQ(each.lined.y, lined.y);

        TreeNode stored(u"Keypad");
        anchors.Store(stored);
        WindowAnchors again;
        again.Load(stored);
        const POINT there = again.GetPosition(kSize, other);
        EXPECT_EQ(each.inOther.x, there.x);
        EXPECT_EQ(each.inOther.y, there.y);
    }
}

TEST(WindowAnchors, ADamagedPlaceIsNotTaken) {
    const WindowAnchors usual{.vertical = WindowAnchors::Bottom,
                              .horizontal = WindowAnchors::Right};
    const struct {
        int anchor;
        const WChar* ratio;
    } cases[] = {{7, u"0.5"}, {-1, u"0.5"}, {6, u"1000000"}};
    for (const auto& each : cases) {
        TreeNode stored(u"Keypad");
        stored.AddChild(u"VertPosition", int32_t{1});
        stored.AddChild(u"HorzPosition", int32_t{each.anchor});
        stored.AddChild(u"HorzRatio", String(each.ratio));
        // Loading into a copy of the usual place shows whether damaged values leave the anchors as
        // they were.
        WindowAnchors read = usual;
        read.Load(stored);
        EXPECT_EQ(read.vertical, usual.vertical);
        EXPECT_EQ(read.horizontal, usual.horizontal);
    }
}

TEST(WindowAnchors, AnotherMonitorOrNoFrameAtAll) {
    // 5 pixels from both edges would line up, but the last argument turns that off.
    const WindowAnchors free = WindowAnchors::Of(At(105, 55), kFrame, false);
    EXPECT_EQ(free.horizontal, WindowAnchors::Proportional);
    // An empty frame has no width to divide by, so the ratio holds the plain position, 105.
    const WindowAnchors none = WindowAnchors::Of(At(105, 55), {0, 0, 0, 0}, true);
    EXPECT_EQ(none.horizontalRatio, 105);
}

TEST(WindowAnchors, WindowsStayWithinReach) {
    constexpr RECT area{0, 0, 1000, 800};
    // 950 + 200 passes the right edge at 1000, so x goes back to 800; the -40 becomes 0.
    const POINT inside = KeepInside({950, -40}, kSize, area);
    EXPECT_EQ(inside.x, 800);
    EXPECT_EQ(inside.y, 0);
    // Here 20 pixels have to stay visible: x stops at 20 - 200 = -180, and y at 800 - 20 = 780.
    const POINT reachable = KeepReachable({-500, 795}, kSize, area);
    EXPECT_EQ(reachable.x, 20 - kSize.cx);
    EXPECT_EQ(reachable.y, 780);
}

} // namespace
