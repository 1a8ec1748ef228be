#include "score/notes/tuplet_list.h"

#include <gtest/gtest.h>

namespace {

// Pasting into tuplets again and again nests them deeper than anybody writes.
TEST(TupletList, FindsPositionsInManyNestedTuplets) {
    TupletList nested;
    for (int i = 0; i < 20; ++i)
        nested.Add({.position = 0, .end = 1024, .left = 9, .right = 2, .unit = 64});
    EXPECT_EQ(nested.PositionPlusDuration(0, 64), 0);
    EXPECT_LE(nested.PositionPlusDuration(1000, 64), 1024);
}

} // namespace
