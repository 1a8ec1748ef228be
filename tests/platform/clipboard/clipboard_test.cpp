/*
 * Checks the traffic between the program's clipboard and the display's, in both directions. Data
 * goes in as global memory blocks between OpenClipboard and CloseClipboard; after closing, the
 * display holds text with plain line feeds or a PNG picture, and text set on the display comes
 * back with CR LF. The clipboard is shared by the tests, so those that put data in empty it first.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "platform/base.h"
#include "platform/clipboard.h"
#include "platform/display/headless_display.h"
#include "platform/gdi.h"

namespace {

// Makes a movable block with exactly the given bytes and adds no terminating zero. It is unlocked
// before it is returned, and SetClipboardData takes over its ownership, so callers do not free it.
HGLOBAL Block(const void* bytes, size_t size) {
    HGLOBAL block = GlobalAlloc(GHND, size);
    std::memcpy(GlobalLock(block), bytes, size);
    GlobalUnlock(block);
    return block;
}

// Opens the clipboard itself, so the caller must have closed it. The text is copied before
// closing, because the block still belongs to the clipboard; "none" stands for a missing format.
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
    // Only the Unicode text was set; the ANSI form is derived from it on request.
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

// Reads four bytes, highest first, as PNG stores its numbers. The cast to uint8_t keeps bytes from
// 0x80 up from being sign-extended over the others.
uint32_t NumberAt(const std::string& png, size_t place) {
    uint32_t number = 0;
    for (size_t i = 0; i < 4; ++i)
        number = number << 8 | static_cast<uint8_t>(png[place + i]);
    return number;
}

TEST(Clipboard, PicturesAreOfferedInTheirSize) {
    constexpr int width = 5, height = 3, pixelsPerMetre = 11811;
    // Five pixels of three bytes make 15, padded to 16, so three rows take 48 bytes.
    constexpr size_t rows = height * 16; // padded to 4 bytes
    std::string picture(sizeof(BITMAPINFOHEADER) + rows, '\0');
    BITMAPINFOHEADER header{sizeof(BITMAPINFOHEADER), width,          height, 1, 24, BI_RGB, rows,
                            pixelsPerMetre,           pixelsPerMetre, 0,      0};
    std::memcpy(picture.data(), &header, sizeof header);
    // The size is a parameter so that the same picture can be offered whole or cut short.
    const auto put = [&](size_t size) {
        ASSERT_TRUE(OpenClipboard(nullptr));
        EmptyClipboard();
        SetClipboardData(CF_DIB, Block(picture.data(), size));
        CloseClipboard();
    };
    put(picture.size() - 1);
    EXPECT_FALSE(IsClipboardPictureShared()) << "a row is cut off";
    put(picture.size());
    EXPECT_TRUE(IsClipboardPictureShared());
    const std::string& png =
        static_cast<platform::HeadlessDisplay&>(platform::Display::Get()).ClipboardPicture();
    ASSERT_GT(png.size(), 60U);
    // Eight bytes of signature and eight of chunk length and type come before the width at 16.
    EXPECT_EQ(NumberAt(png, 16), uint32_t{width});
    EXPECT_EQ(NumberAt(png, 20), uint32_t{height});
    // The header chunk ends at 33; after the next chunk's length its type stands at 37 and its
    // data at 41.
    EXPECT_EQ(png.substr(37, 4), "pHYs");
    EXPECT_EQ(NumberAt(png, 41), uint32_t{pixelsPerMetre});
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_DIB)) << "it is the program's own";
}

} // namespace
