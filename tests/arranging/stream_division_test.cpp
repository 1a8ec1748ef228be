/*
 * Checks how StreamDivision cuts a row of streams into neighbouring groups, one for each pair of
 * limits on its size. MakeStreams builds the row from differences, and Find returns the groups as
 * first index and end, or nothing. Its callback is asked whether to go on; WasStopped tells a
 * search that was broken off from limits that cannot be met.
 */
#include "arranging/stream_division.h"

#include <gtest/gtest.h>

namespace {

using Groups = std::vector<StreamDivision::Group>;

const auto goOn = [] { return true; };

// Ranks fall by one from 100, so the streams are already in order from the highest down.
std::vector<StreamDivision::Stream> MakeStreams(const std::vector<double>& differences) {
    std::vector<StreamDivision::Stream> streams;
    double rank = 100;
    for (const double difference : differences)
        streams.push_back({difference, rank--});
    return streams;
}

} // namespace

TEST(StreamDivision, CutsWhereStreamsDifferMost) {
    // A difference belongs to the stream below the cut: the 5 at index 2 starts the second group
    // there.
    StreamDivision division(MakeStreams({0, 0, 5, 1}), {{}, {}});
    EXPECT_EQ(division.Find(goOn), (Groups{{0, 2}, {2, 4}}));
}

TEST(StreamDivision, KeepsTheLimitsOfSections) {
    // The 9 invites a cut at index 1, but the first group needs at least 3 streams, so the cut
    // moves to index 3.
    StreamDivision division(MakeStreams({0, 9, 1, 2}), {{3, 4}, {}});
    EXPECT_EQ(division.Find(goOn), (Groups{{0, 3}, {3, 4}}));
    // 3 + 2 streams are more than the 4 there are, so the search ends by itself without a result.
    StreamDivision impossible(MakeStreams({0, 9, 1, 2}), {{3, 4}, {2, 2}});
    EXPECT_EQ(impossible.Find(goOn), std::nullopt);
    EXPECT_FALSE(impossible.WasStopped());
}

// 1.7 billion divisions of 40 lines, of which the last ones keep the limits: those that begin badly
// are never made.
TEST(StreamDivision, FindsRareDivisionsSoon) {
    std::vector<double> differences(40);
    for (int i = 0; i < 40; ++i)
        differences[i] = i % 3 ? 40 - i : 0; // good cuts leave groups that are too small
    // Twelve groups of 3 take 36 streams, so exactly four groups must have 4 to use up all 40.
    std::vector<StreamDivision::Limits> sections(12, {3, 4});
    StreamDivision division(MakeStreams(differences), sections);
    // The limit counts questions and not time, so the test gives the same result on a slow
    // machine.
    int questions = 0;
    const auto found = division.Find([&] { return ++questions < 1000; });
    ASSERT_TRUE(found);
    for (const StreamDivision::Group& group : *found)
        EXPECT_GE(group.Count(), 3);
}

TEST(StreamDivision, StopsWhenItIsTold) {
    std::vector<StreamDivision::Limits> sections(12);
    sections[0] = {20, 20}; // the highest group is the smallest one
    sections[11] = {10, 10};
    StreamDivision division(MakeStreams(std::vector<double>(40, 1)), sections);
    EXPECT_EQ(division.Find([] { return false; }), std::nullopt);
    EXPECT_TRUE(division.WasStopped());
}
