/*
 * Checks the set operations of Region and the way PixelSurface gathers damage as a Region and
 * keeps its pixels when resized. Rectangles leave out their right and bottom edges.
 */
#include "platform/gdi/pixel_surface.h"
#include "platform/gdi/region.h"

#include <gtest/gtest.h>

using platform::PixelSurface;
using platform::Region;

TEST(Region, CombinesRectangles) {
    Region region({0, 0, 10, 10});
    region.Subtract({2, 2, 4, 4});
    // A hole inside leaves four pieces, for instance one above, one below and one on either side.
    EXPECT_EQ(region.Rectangles().size(), 4u);
    EXPECT_FALSE(region.Contains({3, 3}));
    EXPECT_TRUE(region.Contains({4, 4}));
    EXPECT_TRUE(region.Covers({4, 0, 10, 10}));

    Region moved = region;
    moved.Offset(100, 0);
    region.Union(moved);
    EXPECT_EQ(region.Bounds().right, 110);
    // The first part ends at 10, so the cut from 100 on leaves just the moved copy.
    region.Intersect({100, 0, 200, 200});
    EXPECT_EQ(region, moved);
    region.Subtract(moved);
    EXPECT_TRUE(region.IsEmpty());
    EXPECT_EQ(region.Bounds().right, 0);
}

TEST(PixelSurface, DamageCoversWhatWasDrawnAndStartsAnew) {
    PixelSurface surface(1000, 1000);
    for (int i = 0; i < 100; ++i)
        surface.AddDamage({i * 9, 0, i * 9 + 5, 5});
    // This reaches past the bottom of the surface and must be cut at 1000.
    surface.AddDamage({0, 990, 10, 1200});
    const Region damage = surface.TakeDamage();
    EXPECT_TRUE(damage.Covers({0, 990, 10, 1000}));
    EXPECT_TRUE(damage.Covers({99 * 9, 0, 99 * 9 + 5, 5}));
    EXPECT_FALSE(damage.Contains({500, 500}));
    EXPECT_LE(damage.Bounds().bottom, 1000);
    EXPECT_TRUE(surface.TakeDamage().IsEmpty());
}

TEST(PixelSurface, ResizeKeepsTheCommonPart) {
    PixelSurface surface(4, 4);
    surface.Row(1)[2] = 0xFF123456;
    surface.Resize(8, 3);
    EXPECT_EQ(surface.Row(1)[2], 0xFF123456u);
    // Column 5 is new, and new pixels start as zero.
    EXPECT_EQ(surface.Row(1)[5], 0u);
}
