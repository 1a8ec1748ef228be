/*
 * Checks shapes, pens, clipping and the copying of pictures by drawing into small memory pictures
 * and looking at single pixels or at the box of the ink. Many tests rest on edges that exclude
 * their right and bottom, so that neighbours meet exactly. The bitmap tests also cover how objects
 * are counted, selected and deleted: an object is taken out of its device context before it goes.
 */
#include "platform/fonts.h"
#include "platform/gdi/memory_picture.h"

#include <gtest/gtest.h>

namespace {

HBRUSH Stock(int index) {
    return static_cast<HBRUSH>(GetStockObject(index));
}

LOGFONT Font(const char16_t* face, int height) {
    LOGFONT record{};
    record.lfHeight = height;
    // Copies the closing zero along with the name.
    std::copy_n(face, std::char_traits<char16_t>::length(face) + 1, record.lfFaceName);
    return record;
}

} // namespace

TEST(Drawing, RectanglesHaveTheSameExtentWhicheverWayRound) {
    MemoryPicture picture(100, 100);
    // The top of 50 lies below the bottom of 40; the extent must come out as if they were sorted.
    const RECT upsideDown{10, 50, 20, 40};
    FillRect(picture.dc, &upsideDown, Stock(BLACK_BRUSH));
    EXPECT_EQ(picture.Ink().left, 10);
    EXPECT_EQ(picture.Ink().top, 40);
    EXPECT_EQ(picture.Ink().right, 20);
    EXPECT_EQ(picture.Ink().bottom, 50);

    // Neighbours leave no gap and do not overlap.
    SetROP2(picture.dc, R2_NOTXORPEN);
    // In this mode black turns white to black, and a second time back to white. A gap and an
    // overlap would therefore both show as white.
    SelectObject(picture.dc, GetStockObject(NULL_PEN));
    SelectObject(picture.dc, GetStockObject(BLACK_BRUSH));
    Rectangle(picture.dc, 60, 60, 70, 70);
    // Both pairs of corners are swapped. The box still covers 70 to 79 and meets the first one at
    // 70.
    Rectangle(picture.dc, 80, 70, 70, 60);
    for (int x = 60; x < 80; ++x)
        EXPECT_EQ(picture.At(x, 65), 0u) << x;
    EXPECT_EQ(picture.At(59, 65), 0xFFFFFFu);
    EXPECT_EQ(picture.At(80, 65), 0xFFFFFFu);
}

TEST(Drawing, WidePensCoverAsManyRowsAsTheyAreWide) {
    for (int width = 1; width <= 5; ++width) {
        MemoryPicture picture(40, 40);
        const LOGBRUSH black{BS_SOLID, 0, 0};
        const HPEN pen = ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_FLAT | PS_JOIN_MITER,
                                      static_cast<DWORD>(width), &black, 0, nullptr);
        SelectObject(picture.dc, pen);
        // Drawn from right to left, which must not shift the covered pixels.
        MoveToEx(picture.dc, 30, 20, nullptr);
        LineTo(picture.dc, 10, 20);
        const RECT ink = picture.Ink();
        // Half the width, rounded down, lies above y = 20: a pen of 4 covers rows 18 to 21 and one
        // of 5 rows 18 to 22.
        EXPECT_EQ(ink.top, 20 - width / 2) << width;
        EXPECT_EQ(ink.bottom - ink.top, width);
        // Flat ends add nothing to the length, so 10 to 30 gives 20 pixels at any width.
        EXPECT_EQ(ink.right - ink.left, 20);
        DeleteObject(pen);
    }
}

TEST(Drawing, ExclusiveOrDrawingTwiceRestoresEveryPixel) {
    MemoryPicture picture(200, 120);
    const LOGFONT record = Font(u"Times New Roman", -40);
    const HFONT font = CreateFontIndirect(&record);
    const HGDIOBJ oldFont = SelectObject(picture.dc, font);
    TextOut(picture.dc, 10, 30, u"Allegro", 7);
    const std::vector<uint32_t> before = picture.Pixels();

    const HRGN clip = CreateRectRgn(20, 20, 150, 100);
    const HPEN wide = CreatePen(PS_SOLID, 4, 0x0000FF);
    // Drawing this way inverts wherever the pen is black, so the same strokes in the same order
    // cancel themselves, even where they cross.
    SetROP2(picture.dc, R2_NOTXORPEN);
    // Null means no clip. The second pass can use the same starting picture because the first has
    // to restore it.
    for (const HRGN region : {static_cast<HRGN>(nullptr), clip}) {
        SelectClipRgn(picture.dc, region);
        std::vector<uint32_t> between;
        for (int round = 0; round < 2; ++round) {
            SelectObject(picture.dc, GetStockObject(BLACK_PEN));
            // The line begins and ends outside the picture, so its cut-off parts must also fall on
            // the same pixels each time.
            MoveToEx(picture.dc, -50, -30, nullptr);
            LineTo(picture.dc, 300, 177);
            Rectangle(picture.dc, 15, 15, 120, 90);
            SelectObject(picture.dc, wide);
            const POINT curve[] = {{5, 5}, {90, 200}, {100, -90}, {190, 110}};
            PolyBezier(picture.dc, curve, 4);
            // Kept to show that the first round changed something; otherwise drawing nothing at
            // all would pass.
            if (round == 0) between = picture.Pixels();
        }
        EXPECT_NE(between, before);
        EXPECT_EQ(picture.Pixels(), before);
    }
    // The font leaves the device context before it is deleted below.
    SelectObject(picture.dc, oldFont);
    for (const HGDIOBJ object : {HGDIOBJ(font), HGDIOBJ(clip), HGDIOBJ(wide)})
        DeleteObject(object);
}

TEST(Drawing, ClipIsNoneUntilOneIsSelected) {
    MemoryPicture picture(20, 20);
    const HRGN region = CreateRectRgn(1, 2, 3, 4);
    // With no clip the call gives 0 and leaves the region as it was, so its right edge is still 3.
    EXPECT_EQ(GetClipRgn(picture.dc, region), 0);
    RECT box{};
    GetRgnBox(region, &box);
    EXPECT_EQ(box.right, 3);

    SelectClipRgn(picture.dc, region);
    const RECT all{0, 0, 20, 20};
    FillRect(picture.dc, &all, Stock(BLACK_BRUSH));
    // The fill asks for the whole picture, but the clip lets only columns 1 and 2 through.
    EXPECT_EQ(picture.Ink().right, 3);
    EXPECT_EQ(GetClipRgn(picture.dc, region), 1);
    // Null takes the clip away; it does not stand for an empty one.
    SelectClipRgn(picture.dc, nullptr);
    FillRect(picture.dc, &all, Stock(BLACK_BRUSH));
    EXPECT_EQ(picture.Ink().right, 20);
    DeleteObject(region);
}

TEST(Drawing, FarAwayPointsAreCutOff) {
    MemoryPicture picture(30, 30);
    // Fits into 32 bits, but the distance from one end to the other, 4000000000, does not. Lengths
    // and slopes must be worked out in a wider type.
    constexpr int kFar = 2000000000;
    const LOGBRUSH black{BS_SOLID, 0, 0};
    const HPEN wide = ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_FLAT, 3, &black, 0, nullptr);
    for (const HGDIOBJ pen : {GetStockObject(BLACK_PEN), HGDIOBJ(wide)}) {
        SelectObject(picture.dc, pen);
        MoveToEx(picture.dc, -kFar, 10, nullptr);
        LineTo(picture.dc, kFar, 10);
        // Both ends lie far outside, yet the middle must still pass exactly through the picture.
        EXPECT_EQ(picture.At(15, 10), 0u);
        MoveToEx(picture.dc, -kFar, -kFar, nullptr);
        LineTo(picture.dc, kFar, kFar);
        EXPECT_EQ(picture.At(20, 20), 0u);
        // These shapes are only required to come to an end. The white fill after them wipes out
        // what they drew.
        const POINT triangle[] = {{-kFar, kFar}, {kFar, kFar}, {0, -kFar}};
        Polygon(picture.dc, triangle, 3);
        Ellipse(picture.dc, -kFar, -kFar, kFar, kFar);
        Rectangle(picture.dc, -kFar, -kFar, kFar, kFar);
        const RECT all{-kFar, -kFar, kFar, kFar};
        FillRect(picture.dc, &all, Stock(WHITE_BRUSH));
        // With nothing but white left, the left of the ink keeps its starting value, which is far
        // beyond 30. A fill that missed a part would leave ink within the picture.
        EXPECT_GT(picture.Ink().left, 30);
        TextOut(picture.dc, kFar, -kFar, u"x", 1);
    }
    SelectObject(picture.dc, GetStockObject(BLACK_PEN));
    DeleteObject(wide);
}

TEST(Pictures, NegativeExtentsMirror) {
    MemoryPicture source(2, 2);
    SetPixel(source.dc, 0, 0, RGB(255, 0, 0)); // red at the top left
    MemoryPicture picture(8, 8);
    // From y = 8 with height -8 the rows run upwards, so the top row of the source lands at the
    // bottom. Each of its pixels becomes a block of 4 by 4, with red at x 0 to 3 and y 4 to 7.
    StretchBlt(picture.dc, 0, 8, 8, -8, source.dc, 0, 0, 2, 2, SRCCOPY);
    EXPECT_EQ(picture.At(0, 7), 0xFF0000u);
    EXPECT_EQ(picture.At(0, 0), 0xFFFFFFu);
    EXPECT_EQ(picture.At(4, 7), 0xFFFFFFu);

    // The bottom row of packed pixels comes first; a box mirrored twice stands upright again.
    const BYTE rows[] = {0,   0, 0, 0,
                         255, 0, 0, 0}; // black below blue, a pixel and two to spare each
    BITMAPINFO info{};
    // One pixel wide and two high, with 24 bits each. The positive height means that the bottom
    // row is stored first, and each row is filled up to four bytes.
    info.bmiHeader = {40, 1, 2, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    StretchDIBits(picture.dc, 0, 0, 8, 8, 0, 0, 1, 2, rows, &info, DIB_RGB_COLORS, SRCCOPY);
    EXPECT_EQ(picture.At(5, 1), 0x0000FFu);
    EXPECT_EQ(picture.At(5, 6), 0x000000u);
    // The negative height turns it over, so black, which was below, is now on top.
    StretchDIBits(picture.dc, 0, 8, 8, -8, 0, 0, 1, 2, rows, &info, DIB_RGB_COLORS, SRCCOPY);
    EXPECT_EQ(picture.At(5, 1), 0x000000u);
}

TEST(Pictures, ScrollingInsideOnePictureKeepsItWhole) {
    MemoryPicture picture(1, 10);
    for (int y = 0; y < 10; ++y)
        SetPixel(picture.dc, 0, y, RGB(y, 0, 0));
    // Source and target overlap by eight rows. Copied plainly from the top, row 0 would be smeared
    // over all of them; row 5 must instead hold what row 4 held.
    BitBlt(picture.dc, 0, 1, 1, 9, picture.dc, 0, 0, SRCCOPY);
    for (int y = 1; y < 10; ++y)
        EXPECT_EQ(picture.At(0, y), uint32_t(y - 1) << 16);
}

TEST(Pictures, MemoryBitmapsTakeTheDepthOfTheirContext) {
    const int before = platform::GdiObject::LiveCount();
    // So many rounds make a leaked object show in the count.
    for (int round = 0; round < 10000; ++round) {
        const HDC dc = CreateCompatibleDC(nullptr);
        const HBITMAP bitmap = CreateCompatibleBitmap(dc, 33, 40);
        const HGDIOBJ old = SelectObject(dc, bitmap);
        // The bitmap has to leave the device context before it can be deleted.
        SelectObject(dc, old);
        ASSERT_TRUE(DeleteObject(bitmap));
        ASSERT_TRUE(DeleteDC(dc));
    }
    EXPECT_EQ(platform::GdiObject::LiveCount(), before);

    // A new memory context holds a bitmap of one bit per pixel, and bitmaps made to match it take
    // that depth. The display gives 32.
    const HDC memory = CreateCompatibleDC(nullptr);
    const HDC display = CreateDC(u"DISPLAY", nullptr, nullptr, nullptr);
    for (const HDC reference : {memory, display}) {
        const HBITMAP bitmap = CreateCompatibleBitmap(reference, 33, 40);
        BITMAP described{};
        GetObject(bitmap, sizeof described, &described);
        EXPECT_EQ(described.bmBitsPixel, reference == memory ? 1 : 32);

        const HDC dc = CreateCompatibleDC(nullptr);
        const HGDIOBJ old = SelectObject(dc, bitmap);
        const RECT all{0, 0, 33, 40};
        FillRect(dc, &all, Stock(WHITE_BRUSH));
        SetPixel(dc, 10, 20, 0);
        const WORD bits = described.bmBitsPixel == 1 ? 1 : 24;
        // BITMAPINFO has room for one colour only, while a picture of one bit per pixel brings
        // two. The negative height in the header puts the top row first, so row 20 of the bytes is
        // y = 20.
        struct {
            BITMAPINFOHEADER header;
            RGBQUAD colours[2];
        } info{{40, 33, -40, 1, bits, 0, 0, 0, 0, 0, 0}, {}};
        auto* asked = reinterpret_cast<BITMAPINFO*>(&info);
        // Without a buffer only the header is filled in, which gives the size to allocate.
        ASSERT_NE(GetDIBits(dc, bitmap, 0, 40, nullptr, asked, DIB_RGB_COLORS), 0);
        // Rows are filled up to four bytes: 33 bits need 5 bytes and take 8, while 33 pixels of 3
        // bytes need 99 and take 100.
        const size_t stride = bits == 1 ? 8 : 100;
        EXPECT_EQ(info.header.biSizeImage, stride * 40);
        std::vector<BYTE> rows(info.header.biSizeImage);
        EXPECT_EQ(GetDIBits(dc, bitmap, 0, 40, rows.data(), asked, DIB_RGB_COLORS), 40);
        if (bits == 1) {
            // The leftmost pixel is the highest bit, so x = 10 is the third bit of byte 1. It
            // alone is black.
            EXPECT_EQ(rows[20 * stride + 1], 0b11011111);
            EXPECT_EQ(rows[19 * stride + 1], 0xFF);
            EXPECT_EQ(info.colours[0].rgbRed, 0);
            EXPECT_EQ(info.colours[1].rgbRed, 255);
        } else {
            // At three bytes a pixel, x = 10 begins at byte 30 and its white neighbour at 33.
            EXPECT_EQ(rows[20 * stride + 30], 0);
            EXPECT_EQ(rows[20 * stride + 33], 255);
        }
        SelectObject(dc, old);
        DeleteDC(dc);
        DeleteObject(bitmap);
        // A handle that has been deleted is refused the second time.
        EXPECT_FALSE(DeleteObject(bitmap));
    }
    DeleteDC(memory);
    DeleteDC(display);
}
