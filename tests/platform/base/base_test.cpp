/*
 * Exercises the Win32-style base calls: scaled arithmetic, memory blocks, module lookup, text
 * conversion, string comparison, character classes and version records. The tests pass nothing to
 * one another; what they share is state inside the platform layer, such as the last error, which
 * is read straight after the call that sets it. Expected values are written out as literals, so a
 * change in rounding, ordering or length rules shows up as a plain mismatch.
 */
#include <gtest/gtest.h>

#include <string>

#include "platform/base.h"
#include "platform/base/native_text.h"

namespace {

TEST(MulDiv, RoundsHalvesAwayFromZero) {
    EXPECT_EQ(MulDiv(5, 1, 2), 3);
    EXPECT_EQ(MulDiv(-5, 1, 2), -3);
    // -11 * 72 / 96 is -8.25 and goes to the nearer -8, while 2.5 and -2.5 above lie halfway and
    // move away from zero.
    EXPECT_EQ(MulDiv(-11, 72, 96), -8);
    EXPECT_EQ(MulDiv(7, -1, -3), 2);
    // The product 6000000000 does not fit in 32 bits although the result does, so the
    // multiplication needs a wider type.
    EXPECT_EQ(MulDiv(2000000000, 3, 4), 1500000000);
    EXPECT_EQ(MulDiv(1, 1, 0), -1);
    // A result of 4000000000 does not fit in an int and gives -1, the same answer as a zero
    // divisor.
    EXPECT_EQ(MulDiv(2000000000, 2, 1), -1);
}

TEST(GlobalMemory, KeepsContentsAndCountsLocks) {
    HGLOBAL block = GlobalAlloc(GHND, 10);
    auto* bytes = static_cast<char*>(GlobalLock(block));
    EXPECT_EQ(bytes[9], 0);
    bytes[9] = 'x';
    // GlobalUnlock answers FALSE once the lock count has dropped to zero, so FALSE is the good
    // outcome here.
    EXPECT_FALSE(GlobalUnlock(block));
    ASSERT_TRUE(GlobalReAlloc(block, 100000, GHND));
    EXPECT_EQ(GlobalSize(block), 100000u);
    // Growing may move the block, so the old pointer is dead and the block has to be locked again.
    bytes = static_cast<char*>(GlobalLock(block));
    EXPECT_EQ(bytes[9], 'x');
    EXPECT_EQ(bytes[99999], 0);
    // GlobalFree answers null on success.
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
    // The list mixes valid UTF-8 with bytes that are not: a lone E9, the overlong C0 80, an
    // encoded surrogate and a sequence cut after two bytes.
    for (const std::string bytes : {"Op. 3 \xC3\xA9", "\xF0\x9D\x84\x9E", "latin \xE9t\xE9",
                                    "\xC0\x80", "\xED\xA0\x80 surrogate", "cut \xE2\x82"})
        EXPECT_EQ(ToNative(FromNative(bytes)), bytes);
    EXPECT_EQ(FromNative("\xF0\x9D\x84\x9E"), u"\U0001D11E");
}

TEST(CodePages, ConvertWithBothLengthRules) {
    struct Case {
        UINT page;
        std::string bytes;
        std::u16string text;
    };
    const Case cases[] = {
        {CP_ACP, "Caf\xE9 \x80", u"Caf\u00E9 \u20AC"},
        {CP_SHIFT_JIS, "\x89\xB9", u"\u97F3"},
        {CP_MAC_ROMAN, "\x8E", u"\u00E9"},
        {CP_UTF8, "\xF0\x9D\x84\x9E", u"\U0001D11E"},
    };
    for (const Case& each : cases) {
        WCHAR wide[16] = {};
        const int units = static_cast<int>(each.text.size());
        // A length of -1 counts the terminating zero too, so the six units of the first case give
        // 7.
        EXPECT_EQ(MultiByteToWideChar(each.page, 0, each.bytes.c_str(), -1, wide, 16), units + 1);
        EXPECT_EQ(std::u16string(wide), each.text);
        char bytes[16] = {};
        const int size = static_cast<int>(each.bytes.size());
        // With an explicit length no zero is counted, and a null buffer of size 0 only asks for
        // the size.
        EXPECT_EQ(WideCharToMultiByte(each.page, 0, wide, units, nullptr, 0, nullptr, nullptr),
                  size);
        EXPECT_EQ(WideCharToMultiByte(each.page, 0, wide, units, bytes, size, nullptr, nullptr),
                  size);
        EXPECT_EQ(std::string(bytes), each.bytes);
        // The buffer has room for the text but not for its zero, so the call fails with 0.
        EXPECT_EQ(MultiByteToWideChar(each.page, 0, each.bytes.c_str(), -1, wide, units), 0);
    }
    BOOL substituted = FALSE;
    WideCharToMultiByte(CP_ACP, 0, u"\u97F3", -1, nullptr, 0, nullptr, &substituted);
    EXPECT_TRUE(substituted);
}

// Each text of the list comes before the next.
TEST(Locale, DictionaryOrder) {
    const std::u16string ordered[] = {u"- x",           u"2nd",  u"a",      u"\u00E4hnlich",
                                      u"alto",          u"Alto", u"Alto 2", u"b",
                                      u"\u0158e\u017E", u"rf",   u"zart"};
    for (size_t i = 1; i < std::size(ordered); ++i) {
        const WCHAR* first = ordered[i - 1].c_str();
        const WCHAR* second = ordered[i].c_str();
        EXPECT_EQ(CompareString(0, 0, first, -1, second, -1), CSTR_LESS_THAN) << i;
        EXPECT_EQ(CompareString(0, 0, second, -1, first, -1), CSTR_GREATER_THAN) << i;
    }
    EXPECT_EQ(CompareString(0, NORM_IGNORECASE, u"ALTO", -1, u"alto", -1), CSTR_EQUAL);
    EXPECT_EQ(CompareString(0, NORM_IGNORECASE, u"Re", -1, u"R\u00E9", -1), CSTR_LESS_THAN);
}

TEST(Locale, CharacterClasses) {
    WORD classes[5];
    ASSERT_TRUE(GetStringType(CT_CTYPE1, u"\u00C9a7 \b", 5, classes));
    EXPECT_EQ(classes[0], C1_UPPER | C1_ALPHA);
    EXPECT_EQ(classes[1], C1_LOWER | C1_ALPHA | C1_XDIGIT);
    // A digit is a hexadecimal digit as well, so the other bits are masked away.
    EXPECT_EQ(classes[2] & (C1_DIGIT | C1_ALPHA), C1_DIGIT);
    EXPECT_EQ(classes[3], C1_SPACE | C1_BLANK);
    EXPECT_EQ(classes[4], C1_CNTRL);
}

TEST(FileVersion, CommonControls) {
    BYTE block[256];
    ASSERT_LE(GetFileVersionInfoSize(u"comctl32.dll", nullptr), sizeof block);
    ASSERT_TRUE(GetFileVersionInfo(u"comctl32.dll", 0, sizeof block, block));
    void* value;
    ASSERT_TRUE(VerQueryValue(block, u"\\", &value, nullptr));
    // The high word is the major and the low word the minor version: 0x0005 and 0x0052 make 5.82.
    EXPECT_EQ(static_cast<VS_FIXEDFILEINFO*>(value)->dwFileVersionMS, 0x50052u);
    EXPECT_EQ(GetFileVersionInfoSize(u"/no/such/file", nullptr), 0u);
}

} // namespace
