/*
 * Checks that measuring and drawing agree: advances, cell and em heights, symbol codes, large
 * sizes and rotation are compared with the ink that lands in a memory picture. The last two tests
 * read a table of the font file and list the installed families. Each font is declared after its
 * picture, so it is deselected and deleted while the device context still exists.
 */
#include "platform/fonts.h"
#include "platform/fonts/font_selection.h"
#include "platform/gdi/memory_picture.h"

#include <gtest/gtest.h>

#include <string>

TEST(Text, IsDrawnWithTheAdvancesItIsMeasuredWith) {
    for (const char16_t* face : {u"Times New Roman", u"Arial", u"Tahoma"}) {
        for (const int height : {-8, -11, -13, -16, -20, -24, -33, -48, -77, -100}) {
            MemoryPicture picture(1000, 200);
            const FontSelection font(picture.dc, face, height);
            // Advances are whole pixels that add up without rounding on the way, so fifty letters
            // are exactly fifty times as wide as one.
            EXPECT_EQ(Width(picture.dc, std::u16string(50, u'm')), 50 * Width(picture.dc, u"m"));

            const std::u16string text = u"Hamburg";
            SIZE size{};
            GetTextExtentPoint32(picture.dc, text.c_str(), 7, &size);
            TextOut(picture.dc, 20, 10, text.c_str(), 7);
            const RECT ink = picture.Ink();
            // A stroke may stick out of its advance by one pixel on either side.
            EXPECT_GE(ink.left, 20 - 1) << height;
            EXPECT_LE(ink.right, 20 + size.cx + 1) << height;
            // The default alignment puts the top of the cell at y = 10, so the ink must lie
            // between that and the cell height below it.
            EXPECT_GE(ink.top, 10);
            EXPECT_LE(ink.bottom, 10 + size.cy);
            // Keeps the measured width from being far too large: for 100 pixels the ink must be
            // wider than 88.
            EXPECT_GT(ink.right - ink.left, size.cx * 9 / 10 - 2);
        }
    }
}

TEST(Text, PositiveHeightsAreThoseOfCells) {
    MemoryPicture picture(10, 10);
    TEXTMETRIC em{}, cell{};
    {
        // A negative height is that of the em, which is the cell without its internal leading. The
        // block ends this font's life before the next one is selected.
        const FontSelection font(picture.dc, u"Arial", -40);
        GetTextMetrics(picture.dc, &em);
    }
    const FontSelection font(picture.dc, u"Arial", 40);
    GetTextMetrics(picture.dc, &cell);
    EXPECT_EQ(em.tmHeight - em.tmInternalLeading, 40);
    EXPECT_NEAR(cell.tmHeight, 40, 1);
    EXPECT_LT(cell.tmHeight, em.tmHeight);
}

TEST(Text, BytesAndPrivateCodesOfASymbolFontAreTheSameCharacters) {
    MemoryPicture bytes(60, 60), codes(60, 60);
    SetTextAlign(bytes.dc, TA_BASELINE);
    SetTextAlign(codes.dc, TA_BASELINE);
    const FontSelection first(bytes.dc, u"Orlan", -40), second(codes.dc, u"Orlan", -40);
    // The two codes are only the same character in a symbol font, so the test stops here with any
    // other.
    ASSERT_EQ(GetTextCharset(bytes.dc), SYMBOL_CHARSET);
    // The byte "&" is 0x26, and its private code is 0xF000 + 0x26 = 0xF026.
    TextOutA(bytes.dc, 10, 40, "&", 1); // a treble clef
    ExtTextOut(codes.dc, 10, 40, 0, nullptr, u"\uF026", 1, nullptr);
    EXPECT_GT(bytes.Ink().bottom - bytes.Ink().top, 20);
    EXPECT_EQ(bytes.Pixels(), codes.Pixels());
}

TEST(Text, VeryLargeCharactersAreLikeSmallOnes) {
    RECT boxes[2];
    for (int i = 0; i < 2; ++i) {
        MemoryPicture picture(700, 700);
        SetTextAlign(picture.dc, TA_BASELINE);
        const FontSelection font(picture.dc, u"Times New Roman", i == 0 ? -120 : -600);
        TextOut(picture.dc, 100, 500, u"g", 1);
        boxes[i] = picture.Ink();
    }
    // Distances are taken from the origin at 100, 500, and 600 is five times 120. One pixel of
    // error in the small letter makes five in the large one, hence the slack.
    EXPECT_NEAR(boxes[1].left - 100, 5 * (boxes[0].left - 100), 5);
    EXPECT_NEAR(boxes[1].bottom - 500, 5 * (boxes[0].bottom - 500), 5);
    EXPECT_NEAR(boxes[1].top - 500, 5 * (boxes[0].top - 500), 5);
}

TEST(Text, RotatedTextRunsUpThePage) {
    MemoryPicture picture(300, 300);
    SetTextAlign(picture.dc, TA_BASELINE);
    // Escapement counts tenths of a degree against the clock, so 900 turns the text a quarter and
    // it climbs from y = 280.
    const FontSelection font(picture.dc, u"Arial", -20, 900);
    TextOut(picture.dc, 100, 280, u"Upwards", 7);
    const RECT ink = picture.Ink();
    EXPECT_LE(ink.right, 100 + 6); // the baseline is on the right, descenders stick out
    EXPECT_GT(ink.left, 100 - 20);
    EXPECT_LE(ink.bottom, 280);
    EXPECT_GT(ink.bottom - ink.top, 60);
}

TEST(Text, TablesOfTheFontFileCanBeRead) {
    MemoryPicture picture(1, 1);
    const FontSelection font(picture.dc, u"Arial", -20);
    // The first letter of a table's name goes into the lowest byte.
    const DWORD head = 'h' | 'e' << 8 | 'a' << 16 | 'd' << 24;
    BYTE bytes[54] = {};
    // Without a buffer the call only tells the size of the table.
    EXPECT_EQ(GetFontData(picture.dc, head, 0, nullptr, 0), 54u);
    EXPECT_EQ(GetFontData(picture.dc, head, 0, bytes, 54), 54u);
    // Font files store the high byte first, and the number begins at byte 12 of this table.
    EXPECT_EQ(bytes[12], 0x5F); // the magic number 5F0F3CF5
    EXPECT_EQ(GetFontData(picture.dc, 0x01010101, 0, nullptr, 0), ~0u);
}

TEST(Text, FamiliesAreListedOnceWithTheWellKnownNamesFirst) {
    std::vector<std::u16string> names;
    // The lambda captures nothing, so that it can serve as a plain callback; the list travels in
    // the last argument. Returning 1 asks for the next family.
    const auto add = [](const LOGFONT* font, const TEXTMETRIC*, DWORD, LPARAM data) {
        reinterpret_cast<std::vector<std::u16string>*>(data)->push_back(font->lfFaceName);
        return 1;
    };
    EnumFontFamiliesEx(nullptr, nullptr, add, reinterpret_cast<LPARAM>(&names), 0);
    ASSERT_GT(names.size(), 4u);
    EXPECT_EQ(names[0], u"Times New Roman");
    // The first name is checked before this, as sorting loses the order. Afterwards equal names
    // would stand side by side.
    std::sort(names.begin(), names.end());
    EXPECT_EQ(std::adjacent_find(names.begin(), names.end()), names.end());
}
