/*
 * Tests small services of the program: rounding and mapping, moving a span, a pool of small
 * blocks, floating-point traps, texts shared by threads, and the user's locale. The floating-point
 * and locale tests work on state that outlives them, namely the registry, the traps and LC_ALL, so
 * they put it back before they end. The pool and text tests use several threads, because a block
 * may be freed on another thread than the one that got it and constants are copied on all of them.
 */
#include "core/system/system.h"

#include <fenv.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>
#include <vector>

#include "core/maths.h"
#include "core/settings/registry.h"
#include "core/test_home.h"
#include "core/text/floating_point.h"
#include "core/text/text.h"

namespace {

TEST(MathsTest, MapsAndRounds) {
    // Halves go away from zero.
    EXPECT_EQ(RoundFloatToInt(-2.5f), -3);
    // The largest float below one half. Adding .5f to it gives exactly 1, so adding and cutting
    // off would return 1.
    EXPECT_EQ(RoundFloatToInt(0.49999997f), 0);
    EXPECT_EQ(RoundFloatToInt(1e20f), 2147483647);
    // -100 + 64 * 200 / 127 is 0.79, which rounds to 1.
    EXPECT_EQ(LinearMapClamped(64, 0, 127, -100, 100), 1);
    EXPECT_EQ(LinearMapClamped(200, 0, 127, -100, 100), 100);
    // The target runs downwards: 10 - 1 * 10 / 4 = 7.5, which rounds to 8.
    EXPECT_EQ(ScaleToRange(1, 0, 4, 10, 0), 8);
    // A source range without length gives the start of the target instead of a division by zero.
    EXPECT_EQ(ScaleToRange(5, 3, 3, 7, 9), 7);
    EXPECT_EQ(ShapeCurve(0, .25f), .25f);
    EXPECT_FLOAT_EQ(ShapeCurve(.04f, .5f), .54f);
    EXPECT_EQ(ShapeCurve(-.08f, .001f), 0);
    EXPECT_EQ(PitchClassName(127, true), u"D#"_s);
    EXPECT_EQ(PitchClassName(-1, false), u"B"_s);
}

TEST(MathsTest, SpanRevealsATarget) {
    // The window keeps its length of 100 and moves no further than it must: {195, 205} with a
    // margin of 10 needs 215 in view, which gives {115, 215}. Of a target longer than the window
    // it shows as much as fits, so {150, 400} gives {150, 250}, and a target that already covers
    // the window moves nothing.
    struct {
        Span target;
        int margin;
        Span moved;
    } const cases[] = {
        {{150, 400}, 0, {150, 250}}, {{0, 150}, 0, {50, 150}},     {{120, 180}, 0, {100, 200}},
        {{50, 300}, 0, {100, 200}},  {{195, 205}, 10, {115, 215}}, {{90, 110}, 5, {85, 185}},
    };
    for (const auto& each : cases) {
        Span window{100, 200};
        window.Reveal(each.target, each.margin);
        EXPECT_EQ(window, each.moved) << each.target.start;
    }
}

TEST(SmallObjectPoolTest, BlocksAreDistinctAndComeBack) {
    EXPECT_EQ(SmallObjectPool::Allocate(0), nullptr);
    // The sizes tested here as served go from 1 to 99; for 0 and 100 the caller gets null.
    EXPECT_EQ(SmallObjectPool::Allocate(100), nullptr);
    int onHeap = 0;
    EXPECT_FALSE(SmallObjectPool::Free(&onHeap, 100));
    std::vector<unsigned char*> blocks;
    for (int i = 0; i < 5000; ++i) {
        // Runs through all sizes from 1 to 99. The loops below work the size out again, since Free
        // has to be told it.
        const size_t size = static_cast<size_t>(i % 99 + 1);
        blocks.push_back(static_cast<unsigned char*>(SmallObjectPool::Allocate(size)));
        // Marks the block with the low byte of i, so blocks that overlap would spoil each other's
        // marks.
        memset(blocks.back(), i, size);
    }
    for (size_t i = 0; i < blocks.size(); ++i) {
        EXPECT_EQ(reinterpret_cast<uintptr_t>(blocks[i]) % 16, 0u);
        for (size_t at = 0; at < i % 99 + 1; ++at)
            ASSERT_EQ(blocks[i][at], static_cast<unsigned char>(i));
    }
    // Another thread frees them all; a later one gets them again.
    std::thread([&] {
        for (size_t i = 0; i < blocks.size(); ++i)
            SmallObjectPool::Free(blocks[i], i % 99 + 1);
    }).join();
    // Starts after the join above, when all blocks are free again.
    std::thread([&] {
        void* block = SmallObjectPool::Allocate(50);
        EXPECT_NE(std::find(blocks.begin(), blocks.end(), block), blocks.end());
        SmallObjectPool::Free(block, 50);
    }).join();
}

TEST(FloatingPointTest, TrapsWhatTheUserChose) {
    const String key = u"Software\\Vellomar Software\\VellomarDiagnostics\\FloatingPoint";
    Registry& registry = Registry::Of(RegistryRoot::CurrentUser);
    // Must come before FloatingPointInit, which takes the choice from the registry.
    ASSERT_TRUE(registry.WriteValue(key, u"Win32ZeroDivide", RegistryValue::OfNumber(1)));
    FloatingPointInit();
    EXPECT_EQ(fegetexcept(), FE_DIVBYZERO);
    fedisableexcept(FE_ALL_EXCEPT); // as a driver might
    fesetround(FE_UPWARD);
    FloatingPointReset();
    EXPECT_EQ(fegetexcept(), FE_DIVBYZERO);
    EXPECT_EQ(fegetround(), FE_TONEAREST);
    // Without the key a new start turns the trap off, which also leaves none behind for later
    // tests.
    registry.DeleteKey(key);
    FloatingPointInit();
    EXPECT_EQ(fegetexcept(), 0);
}

// The empty text and constants are the only texts that threads share.
TEST(ThreadsTest, ConstantTextsAreCopiedOnEveryThread) {
    static constexpr String kConstant = u"constant"_s;
    const auto copyALot = [] {
        // Many rounds, to give two threads that count or free the same text a chance to collide.
        for (int i = 0; i < 20000; ++i) {
            const String copies[] = {String::Empty(), kConstant, kConstant};
            String longer = copies[1];
            longer += u'!';
            ASSERT_EQ(longer.Length() + copies[0].Length(), 9);
        }
    };
    std::thread other(copyALot);
    copyALot();
    other.join();
}

TEST(UserLocaleTest, KnowsCountriesAndDates) {
    // The country decides, with or without an encoding behind it; C names none and gives false.
    struct {
        const char* variable;
        const char* value;
        bool isLetter;
    } const cases[] = {{"LC_ALL", "en_US.UTF-8", true},
                       {"LC_ALL", "fr_CA", true},
                       {"LC_ALL", "de_DE@euro", false},
                       {"LC_ALL", "C", false}};
    const char* const before = getenv("LC_ALL");
    // Copied, because setenv may invalidate the pointer from getenv.
    const std::string kept = before ? before : "";
    for (const auto& each : cases) {
        setenv(each.variable, each.value, 1);
        EXPECT_EQ(IsLetterPaperCountry(), each.isLetter) << each.value;
    }
    if (before)
        setenv("LC_ALL", kept.c_str(), 1);
    else
        unsetenv("LC_ALL");

    tm parts{};
    // tm counts years from 1900 and months from 0, so this is December 2026; GetMonthName counts
    // from 1 and needs 12.
    parts.tm_year = 126;
    parts.tm_mon = 11;
    parts.tm_mday = 5;
    parts.tm_hour = 9;
    parts.tm_min = 7;
    parts.tm_isdst = -1;
    const time_t time = mktime(&parts);
    const String date = FormatDateWithLocale(DateStyle::LongWithTime, time);
    EXPECT_TRUE(date.Contains(UserLocale::GetMonthName(12)) &&
                date.EndsWith(u"5 " + UserLocale::GetMonthName(12) + u" 2026 09:07"));
    EXPECT_EQ(FormatTimeWithLocale(TimeStyle::HoursAndMinutes, time), u"09:07"_s);
}

} // namespace
