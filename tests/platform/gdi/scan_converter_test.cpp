#include "platform/gdi/scan_converter.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

namespace platform {
namespace {

// Boxes have a way of their own, as nearly all lines of music are boxes. A further corner on a side
// makes them ordinary figures.
TEST(ScanConverter, FillsBoxesAsAnyFigure) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> place(-4, 24);
    const RECT bounds{2, 3, 18, 15};
    for (int i = 0; i < 500; ++i) {
        const double x1 = place(random), x2 = place(random), y1 = place(random), y2 = place(random);
        const PathPoint box[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}};
        const PathPoint figure[] = {{x1, y1}, {x2, y1}, {x2, (y1 + y2) / 2}, {x2, y2}, {x1, y2}};
        const auto scan = [&](std::span<const PathPoint> points) {
            ScanConverter shape;
            shape.Add(points);
            std::vector<std::array<int, 3>> spans;
            for (const Span& span : shape.Scan(FillRule::Winding, bounds))
                spans.push_back({span.y, span.x1, span.x2});
            return spans;
        };
        EXPECT_EQ(scan(box), scan(figure)) << x1 << " " << y1 << " " << x2 << " " << y2;
    }
}

} // namespace
} // namespace platform
