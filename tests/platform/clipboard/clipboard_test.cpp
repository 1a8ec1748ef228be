#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "platform/base.h"
#include "platform/clipboard.h"
#include "platform/display/display.h"

namespace {

HGLOBAL Block(const void* bytes, size_t size) {
    HGLOBAL block = GlobalAlloc(GHND, size);
    std::memcpy(GlobalLock(block), bytes, size);
    GlobalUnlock(block);
    return block;
}

std::u16string ClipboardText() {
    EXPECT_TRUE(OpenClipboard(nullptr));
    HANDLE data = GetClipboardData(CF_UNICODETEXT);
    std::u16string text =
        data ? static_cast<WCHAR*>(GlobalLock(static_cast<HGLOBAL>(data))) : u"none";
    CloseClipboard();
    return text;
}

TEST(Clipboard, TextGoesOutAndComesBack) {
    const std::u16string text = u"One\r\nCaf\u00E9";
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_FALSE(OpenClipboard(nullptr)) << "it is open already";
    EXPECT_TRUE(EmptyClipboard());
    // The terminating zero may be missing.
    HGLOBAL block = Block(text.data(), text.size() * sizeof(WCHAR));
    EXPECT_EQ(SetClipboardData(CF_UNICODETEXT, block), block);
    HANDLE ansi = GetClipboardData(CF_TEXT);
    ASSERT_TRUE(ansi);
    EXPECT_STREQ(static_cast<char*>(GlobalLock(static_cast<HGLOBAL>(ansi))), "One\r\nCaf\xE9");
    EXPECT_TRUE(CloseClipboard());
    EXPECT_EQ(platform::Display::Get().ClipboardText(), u"One\nCaf\u00E9");
    EXPECT_EQ(ClipboardText(), text);
}

TEST(Clipboard, ForeignTextReplacesEverything) {
    ASSERT_TRUE(OpenClipboard(nullptr));
    EmptyClipboard();
    SetClipboardData(CF_DIB, Block("picture", 7));
    CloseClipboard();
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_DIB));
    platform::Display::Get().SetClipboardText(u"from\nelsewhere");
    EXPECT_FALSE(IsClipboardFormatAvailable(CF_DIB));
    EXPECT_EQ(ClipboardText(), u"from\r\nelsewhere");
    EXPECT_FALSE(GetClipboardData(CF_TEXT)) << "only while it is open";
}

} // namespace
