/*
 * Draws images from a masked list onto a plain target and compares single pixels. Picture makes
 * both the strip that is cut into images and the target; its dot in the mask's colour shows
 * whether the mask holds.
 */
#include "platform/common_controls.h"
#include "platform/gdi.h"

#include <gtest/gtest.h>

namespace {

constexpr COLORREF kMask = RGB(255, 0, 255);
constexpr COLORREF kInk = RGB(0, 0, 200);
constexpr COLORREF kPaper = RGB(250, 240, 230);

// A picture w x h in one colour, with a dot of the mask's colour at (0, 0).
HBITMAP Picture(int width, int height) {
    HDC screen = CreateCompatibleDC(nullptr);
    BITMAPINFO info{};
    info.bmiHeader = {40, width, height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    HBITMAP bitmap = CreateDIBSection(screen, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
    const HGDIOBJ old = SelectObject(screen, bitmap);
    const RECT all{0, 0, width, height};
    HBRUSH brush = CreateSolidBrush(kInk);
    FillRect(screen, &all, brush);
    DeleteObject(brush);
    SetPixel(screen, 0, 0, kMask);
    // A bitmap can be selected into one device context at a time, so it is taken out here before
    // the caller, who has to delete it, uses it elsewhere.
    SelectObject(screen, old);
    DeleteDC(screen);
    return bitmap;
}

TEST(ImageList, DrawsWhatIsNotMasked) {
    HIMAGELIST list = ImageList_Create(8, 8, ILC_COLOR24 | ILC_MASK, 0, 1);
    HBITMAP strip = Picture(16, 8);
    HBITMAP small = Picture(4, 8);
    // The strip of 16 is cut into two images of 8, and the answer is the index of the first.
    EXPECT_EQ(ImageList_AddMasked(list, strip, kMask), 0);
    EXPECT_EQ(ImageList_GetImageCount(list), 2);
    // Four pixels do not fill one image, so nothing is added.
    EXPECT_EQ(ImageList_AddMasked(list, small, kMask), -1);

    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP target = Picture(20, 20);
    const HGDIOBJ old = SelectObject(dc, target);
    HBRUSH paper = CreateSolidBrush(kPaper);
    const RECT all{0, 0, 20, 20};
    FillRect(dc, &all, paper);
    EXPECT_TRUE(ImageList_Draw(list, 0, dc, 5, 5, ILD_TRANSPARENT));
    EXPECT_EQ(GetPixel(dc, 5, 5), kPaper);
    EXPECT_EQ(GetPixel(dc, 6, 5), kInk);
    // Drawn at 5 with a width of 8, the image ends at 12, and 13 is paper again.
    EXPECT_EQ(GetPixel(dc, 12, 12), kInk);
    EXPECT_EQ(GetPixel(dc, 13, 12), kPaper);
    ImageList_DrawEx(list, 1, dc, 5, 5, 0, 0, CLR_NONE, RGB(200, 200, 200),
                     ILD_TRANSPARENT | ILD_BLEND25);
    // A quarter of the blend colour and three quarters of the ink: 200 / 4 = 50 for red and green,
    // 150 + 50 = 200 for blue.
    EXPECT_EQ(GetPixel(dc, 6, 6), RGB(50, 50, 200));
    EXPECT_FALSE(ImageList_Draw(list, 2, dc, 0, 0, ILD_TRANSPARENT));

    SelectObject(dc, old);
    for (HGDIOBJ object : {HGDIOBJ{strip}, HGDIOBJ{small}, HGDIOBJ{target}, HGDIOBJ{paper}})
        DeleteObject(object);
    DeleteDC(dc);
    ImageList_Destroy(list);
}

} // namespace
