/*
 * Checks the conversion of times and frame numbers to text and back. Timecodes are formatted and
 * parsed again for seven frame types, while the other tests compare with fixed strings and
 * numbers. Times count 100000 to the second.
 */
#include "document/time_text.h"

#include <gtest/gtest.h>

namespace {

// Narrows each character, which is enough for the plain digits and marks used here.
std::string Plain(const String& text) {
    return {text.begin(), text.end()};
}

using enum TimecodeFrameType;

} // namespace

TEST(TimeText, EveryTimecodeComesBackAsItWasTyped) {
    // The ranges cross zero, the first minute at 30 frames (1800) and the tenth drop-frame minute
    // (17982), where labels change.
    constexpr int32_t starts[] = {-60, 0, 1770, 17950}; // and the 60 frames from there on
    for (const TimecodeFrameType type : {F24, F25, F30, F100, F2997, F2997Drop, F15})
        for (int32_t i = 0; i < 240; ++i) {
            const int32_t frame = starts[i / 60] + i % 60;
            const String text = FormatTimecode(frame, type);
            ASSERT_EQ(ParseTimeToFrames(text, type), frame)
                << Plain(text) << " " << static_cast<int>(type);
        }
}

TEST(TimeText, DropFrameLeavesOutLabelsThatDoNotExist) {
    // Frame 1800 is labelled 02, as 00 and 01 are left out at each minute but the tenth: 10 * 1800
    // - 9 * 2 = 17982.
    EXPECT_EQ(TimecodeToFrames(0, 1, 0, 2, F2997Drop), 1800);
    EXPECT_EQ(TimecodeToFrames(0, 10, 0, 0, F2997Drop), 17982);
    EXPECT_EQ(Plain(FormatTimecode(1799, F2997Drop)), "00:00:59:29");
    EXPECT_EQ(Plain(FormatTimecode(1800, F2997Drop)), "00:01:00:02");
    EXPECT_EQ(Plain(FormatTimecode(17982, F2997Drop)), "00:10:00:00");
}

TEST(TimeText, TimesHaveAFixedAndACompactForm) {
    using enum TimeDisplayStyle;
    // Digits that aren't shown are cut off: -150000 is -1.5 seconds and gives -1.
    struct {
        int64_t time;
        TimeDisplayStyle style;
        bool compact;
        const char* text;
    } const cases[] = {{-150000, Seconds, false, "-00:00'01\""},
                       {-150000, Seconds, true, "-1\""},
                       {1234567, Tenths, false, "00:00'12.3\""},
                       {372300000, Seconds, true, "1:02'03\""},
                       {6500000, Tenths, true, "1'05.0\""}};
    for (const auto& test : cases)
        EXPECT_EQ(Plain(FormatTime(test.time, test.style, F25, test.compact)), test.text);
}

TEST(TimeText, ReadsWhateverNamesATime) {
    // The last part of a timecode counts frames, so 02:05 at 25 frames is 2 + 5 / 25 = 2.2
    // seconds. Text without a time gives 0.
    struct {
        const WChar* text;
        int64_t time;
    } const cases[] = {{u"1:02'03.5\"", 372350000},
                       {u"62'03.5", 372350000},
                       {u"3723.5", 372350000},
                       {u"-1'30", -9000000},
                       {u"abc", 0},
                       {u"2.5", 250000},
                       {u"8.2", 820000}, // a little less in binary digits
                       {u"00:00:02:05", 220000},
                       {u"", 0}};
    for (const auto& test : cases)
        EXPECT_EQ(ParseTime(test.text, F25), test.time) << Plain(test.text);
    // Too many digits must not overflow into a negative result.
    EXPECT_GT(ParseTime(u"99999999999999:99999999999'9999999999999999", F25), 0);
    EXPECT_GT(ParseTimeToFrames(u"99999999:99999999:99999999:99999999", F100), 0);
    EXPECT_GT(ParseTimeToFrames(u"99999999", F2997), 0);
}
