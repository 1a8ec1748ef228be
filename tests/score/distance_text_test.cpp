/*
 * Turns distances into text and back in the unit set for documents, where 128 units are a stave
 * height of 7 mm.
 */
#include "score/options/distance_text.h"

#include "score/options/music_options.h"

#include <gtest/gtest.h>

namespace {

class DistanceText : public testing::Test {
protected:
    // The unit outlives the fixture, so it is put back for the tests that follow.
    ~DistanceText() override { Use(DistanceUnit::Millimetre); }
    void Use(DistanceUnit unit) { SetDistanceUnit(DistanceUse::Document, unit); }
    String Format(int16_t distance, bool onSmallStave = false) {
        return FormatDistance(rules, kFullScore, DistanceUse::Document, distance, onSmallStave,
                              false);
    }
    int Parse(const WChar* text) {
        return ParseDistance(rules, kFullScore, DistanceUse::Document, text);
    }
    MusicOptions rules;
};

TEST_F(DistanceText, FollowsTheUsersUnit) {
    EXPECT_EQ(Format(128), u"7.0"_s);
    // 64 units are 3.5 mm, and three quarters of that, 2.625, show as 2.6.
    EXPECT_EQ(Format(64, true), u"2.6"_s);
    Use(DistanceUnit::Space);
    EXPECT_EQ(Format(128), u"4.0"_s);
    EXPECT_EQ(Parse(u"0.5"), 16);
    for (int distance = -100; distance <= 100; ++distance) {
        const auto use = DistanceUse::Properties;
        const String shown =
            FormatDistance(rules, kFullScore, use, static_cast<int16_t>(distance), false, false);
        EXPECT_EQ(ParseDistance(rules, kFullScore, use, shown), distance);
    }
    Use(DistanceUnit::Inch);
    // 25.4 mm / 7 mm * 128 is 464.46, cut to 464.
    EXPECT_EQ(Parse(u"1"), 464);
    EXPECT_EQ(Parse(u"many"), 0);
    // Too large a number stops at the highest 16-bit value.
    EXPECT_EQ(Parse(u"1e9"), 32767);
}

} // namespace
