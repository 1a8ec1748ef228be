#include <gtest/gtest.h>

#include <string>

#include "platform/base.h"
#include "platform/base/native_text.h"

namespace {

TEST(MulDiv, RoundsHalvesAwayFromZero) {
    EXPECT_EQ(MulDiv(5, 1, 2), 3);
    EXPECT_EQ(MulDiv(-5, 1, 2), -3);
    EXPECT_EQ(MulDiv(-11, 72, 96), -8);
    EXPECT_EQ(MulDiv(7, -1, -3), 2);
    EXPECT_EQ(MulDiv(2000000000, 3, 4), 1500000000);
    EXPECT_EQ(MulDiv(1, 1, 0), -1);
    EXPECT_EQ(MulDiv(2000000000, 2, 1), -1);
}

TEST(GlobalMemory, KeepsContentsAndCountsLocks) {
    HGLOBAL block = GlobalAlloc(GHND, 10);
    auto* bytes = static_cast<char*>(GlobalLock(block));
    EXPECT_EQ(bytes[9], 0);
    bytes[9] = 'x';
    EXPECT_FALSE(GlobalUnlock(block));
    ASSERT_TRUE(GlobalReAlloc(block, 100000, GHND));
    EXPECT_EQ(GlobalSize(block), 100000u);
    bytes = static_cast<char*>(GlobalLock(block));
    EXPECT_EQ(bytes[9], 'x');
    EXPECT_EQ(bytes[99999], 0);
    EXPECT_FALSE(GlobalFree(block));
}

TEST(Modules, SystemModulesAnyCase) {
    HMODULE module = LoadLibrary(u"User32.dll");
    ASSERT_TRUE(module);
    EXPECT_EQ(module, GetModuleHandle(u"USER32"));
    EXPECT_FALSE(GetProcAddress(module, "NoSuchCall"));
    EXPECT_EQ(GetLastError(), ERROR_PROC_NOT_FOUND);
    EXPECT_FALSE(LoadLibrary(u"ATMLIB.DLL"));
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
}

TEST(NativeText, ForeignBytesAndLoneSurrogatesSurvive) {
    for (const std::string bytes : {"Op. 3 \xC3\xA9", "\xF0\x9D\x84\x9E", "latin \xE9t\xE9",
                                    "\xC0\x80", "\xED\xA0\x80 surrogate", "cut \xE2\x82"})
        EXPECT_EQ(ToNative(FromNative(bytes)), bytes);
    EXPECT_EQ(FromNative("\xF0\x9D\x84\x9E"), u"\U0001D11E");
}

TEST(FloatingPoint, MaskReadsBack) {
    _fpreset();
    EXPECT_EQ(_control87(0, 0) & 0x1F, 0x1Fu);
    EXPECT_EQ(_control87(0x17, 0x1F) & 0x1F, 0x17u);
    _fpreset();
    EXPECT_EQ(_control87(0, 0) & 0x1F, 0x1Fu);
}

} // namespace
