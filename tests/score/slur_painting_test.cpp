/*
 * Tests how a slur's curve becomes dashes and outlines, and how finished dashes are cached. Curves
 * are Bézier point lists, a start and three more points for each segment. The tests use a straight
 * one of length 100, on which distances can be read off as x.
 */
#include "score/painting/slur_dash_cache.h"

#include <gtest/gtest.h>

namespace {

const PointList kStraight = {{0, 0}, {33, 0}, {67, 0}, {100, 0}};

TEST(SlurPainting, DashesEndWithTheSlur) {
    const struct {
        int dash;
        int gap;
        std::vector<double> starts;
        double end;
    } cases[] = {
        {24, 16, {0, 38, 76}, 100},
        {60, 16, {0, 40}, 100}, // one at each end
        {200, 16, {0}, 100},    // shorter than a dash
        {0, 0, {0}, 100},
    };
    for (const auto& c : cases) {
        const std::vector<SlurDash> dashes = MakeSlurDashes(kStraight, 5, c.dash, c.gap);
        ASSERT_EQ(dashes.size(), c.starts.size()) << c.dash;
        for (size_t i = 0; i < dashes.size(); ++i)
            EXPECT_NEAR(dashes[i].from, c.starts[i], 0.01) << c.dash;
        EXPECT_NEAR(dashes.back().to, c.end, 0.01) << c.dash;
    }
}

TEST(SlurPainting, DashesKeepTheEdgesOfTheSlur) {
    const std::vector<SlurDash> dashes = MakeSlurDashes(kStraight, 8, 24, 16);
    // The middle one reaches from 38 to 62; there the ink is three quarters of 8
    // up and down.
    const PointList& outline = dashes[1].outline;
    EXPECT_EQ(outline.size() % 3, 1u);
    EXPECT_NEAR(outline.front().x, 38, 1);
    EXPECT_NEAR(outline.front().y, 6, 1);
    EXPECT_EQ(outline.back().x, outline.front().x);
    // The first one starts at the tip.
    EXPECT_EQ(dashes[0].outline.front().y, 0);
}

TEST(SlurPainting, CurvesWithoutLengthHaveOneDash) {
    // Seven equal points are two segments without length. A single point, as in the last call, has
    // no segment and gives no dash.
    const PointList point(7, PagePoint{5, 5});
    EXPECT_EQ(MakeSlurDashes(point, 5, 24, 16).size(), 1u);
    EXPECT_TRUE(MakeSlurDashes({{0, 0}}, 5, 24, 16).empty());
}

TEST(SlurPainting, DashesAreKeptUntilOthersNeedTheRoom) {
    SlurDashCache cache(9); // of three slurs
    const auto first = cache.Find(kStraight, 5, 24, 16);
    const PointList moved = {{10, 3}, {43, 3}, {77, 3}, {110, 3}};
    // The same curve moved by 10 and 3 finds the same dashes, so its place is not part of the key.
    // Thickness and gap are.
    EXPECT_EQ(cache.Find(moved, 5, 24, 16), first);
    EXPECT_NE(cache.Find(kStraight, 5, 24, 17), first);
    cache.Find(kStraight, 6, 24, 16);
    EXPECT_EQ(cache.Find(kStraight, 5, 24, 16), first) << "it was used last";
    // Three dashes each fill the room of nine and push out the older entries, including the first.
    for (const int thickness : {7, 8, 9})
        cache.Find(kStraight, thickness, 24, 16);
    EXPECT_NE(cache.Find(kStraight, 5, 24, 16), first);
    // Holding first also keeps its address in use, so the comparison above cannot mistake a new
    // entry for the old one.
    EXPECT_EQ(first->size(), 3u) << "whoever draws them keeps them";
}

TEST(SlurPainting, OutlineIsClosedAndPointed) {
    const PointList outline = MakeSlurOutline(kStraight, 5);
    // Out along one side and back along the other: three points each way after the start, with the
    // tips at 0, 3 and 6.
    ASSERT_EQ(outline.size(), 7u);
    EXPECT_EQ(outline[1].y, 5);
    EXPECT_EQ(outline[3].y, 0);
    EXPECT_EQ(outline[4].y, -5);
    EXPECT_EQ(outline[6].x, 0);
}

} // namespace
