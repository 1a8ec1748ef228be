/*
 * Checks that drawing keeps its sizes in units while a denser screen gives it more pixels.
 * DenseScreen sets the scale that the whole process shares, so it has to live before the pictures,
 * bitmaps and device contexts it is meant for are made. Sizes told by GetObject stay in units,
 * while Ink, At and Pixels look at the real pixels. The first test compares a bitmap of four
 * pixels a unit with expected grey values, the second compares boxes, lines and text with their
 * sizes at scale one.
 */
#include "platform/gdi/pixel_scale.h"

#include "platform/fonts.h"
#include "platform/gdi/memory_picture.h"
#include "platform/resource_pictures.h"

#include <gtest/gtest.h>

namespace {

using platform::PixelScale;
using platform::SetScreenScale;

// Screens with so many pixels a unit, while it lives.
struct DenseScreen {
    // The destructor puts back the default scale, not the one found before, so two of these must
    // not be nested.
    explicit DenseScreen(double factor) { SetScreenScale(PixelScale(factor)); }
    ~DenseScreen() { SetScreenScale(PixelScale()); }
};

SIZE InkOfText() {
    MemoryPicture picture(200, 40);
    TextOut(picture.dc, 5, 5, u"Andante cantabile", 17);
    const RECT ink = picture.Ink();
    return {ink.right - ink.left, ink.bottom - ink.top};
}

// 4 x 2 units, each with four pixels a side: black, white and two grey ones above white and black.
HBITMAP LoadFineChequers() {
    constexpr int density = 4, width = 4 * density, height = 2 * density;
    // The header claims 15120 pixels a metre, four times the 3780 of about 96 pixels an inch.
    // FitToScreen gets this header along with the bitmap. The positive height means that rows run
    // from the bottom upwards.
    BITMAPINFO info{{sizeof(BITMAPINFOHEADER), width, height, 1, 24, BI_RGB, 0, 3780 * density,
                     3780 * density, 0, 0},
                    {}};
    constexpr BYTE rows[2][4] = {{255, 0, 0, 0}, {0, 255, 100, 100}}; // the lower one first
    std::vector<BYTE> bits;
    // A row takes 16 * 3 = 48 bytes, a multiple of four as bitmaps demand, so no padding is added.
    // Another width may need some.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            bits.insert(bits.end(), 3, rows[y / density][x / density]);
    const HDC display = CreateDC(u"DISPLAY", nullptr, nullptr, nullptr);
    const HBITMAP bitmap =
        CreateDIBitmap(display, &info.bmiHeader, CBM_INIT, bits.data(), &info, DIB_RGB_COLORS);
    DeleteDC(display);
    FitToScreen(bitmap, info.bmiHeader);
    return bitmap;
}

} // namespace

// Edges between their units stay sharp where they meet pixels, and are mixed where they do not.
TEST(DenseScreens, ShowPicturesOfResourcesWithAllTheirPixels) {
    // At 1.5 the first edge falls on 1.5 pixels, so pixel 1 is half black and half white: 127. The
    // second edge falls on 3 and stays sharp. At 4 the list ends after the first nine of sixteen
    // pixels.
    const struct {
        double factor;
        std::vector<uint32_t> upperRow;
    } cases[] = {{1, {0, 255, 100, 100}},
                 {1.5, {0, 127, 255, 100, 100, 100}},
                 {2, {0, 0, 255, 255, 100, 100, 100, 100}},
                 {4, {0, 0, 0, 0, 255, 255, 255, 255, 100}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.factor);
        const DenseScreen dense(c.factor);
        const HBITMAP bitmap = LoadFineChequers();
        BITMAP record{};
        GetObject(bitmap, sizeof record, &record);
        EXPECT_EQ(record.bmWidth, 4);
        const HDC source = CreateCompatibleDC(nullptr);
        const HGDIOBJ first = SelectObject(source, bitmap);
        MemoryPicture plain(4, 2), transparent(4, 2);
        BitBlt(plain.dc, 0, 0, 4, 2, source, 0, 0, SRCCOPY);
        // The bitmap has no magenta, so nothing is left out and the result must equal that of
        // BitBlt.
        TransparentBlt(transparent.dc, 0, 0, 4, 2, source, 0, 0, 4, 2, RGB(255, 0, 255));
        for (int x = 0; x < static_cast<int>(c.upperRow.size()); ++x) {
            EXPECT_EQ(plain.At(x, 0) & 0xFF, c.upperRow[x]) << x;
            EXPECT_EQ(transparent.At(x, 0) & 0xFF, c.upperRow[x]) << x;
        }
        // A bitmap has to leave its device context before DeleteObject can free it.
        SelectObject(source, first);
        DeleteDC(source);
        DeleteObject(bitmap);
    }
}

TEST(DenseScreens, DrawTheSameSizesWithMorePixels) {
    // Measured before any DenseScreen lives: this is the size at scale one.
    const SIZE text = InkOfText();
    for (const double factor : {1.25, 1.5, 2.0}) {
        SCOPED_TRACE(factor);
        const DenseScreen dense(factor);
        const PixelScale scale(factor);
        MemoryPicture picture(60, 60);
        EXPECT_EQ(picture.bitmap->pixels.Width(), 60 * factor);
        BITMAP record{};
        GetObject(picture.bitmap, sizeof record, &record);
        EXPECT_EQ(record.bmWidth, 60);

        // These edges fall on whole pixels at each factor: at 1.25 the box runs from 15 to 30
        // across and from 25 to 50 down.
        const RECT box{12, 20, 24, 40};
        FillRect(picture.dc, &box, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        EXPECT_EQ(picture.Ink().left, 12 * factor);
        EXPECT_EQ(picture.Ink().bottom, 40 * factor);
        // GetPixel takes units. The right and bottom edges are outside the box, so 23, 39 is its
        // last black point.
        EXPECT_EQ(GetPixel(picture.dc, 23, 39), 0u);
        EXPECT_EQ(GetPixel(picture.dc, 24, 40), 0xFFFFFFu);

        MemoryPicture copy(60, 60);
        BitBlt(copy.dc, 0, 0, 60, 60, picture.dc, 0, 0, SRCCOPY);
        EXPECT_EQ(copy.Pixels(), picture.Pixels());

        for (int x = 1; x < 9; ++x) { // lines are equally thick wherever they stand
            MemoryPicture line(60, 60);
            MoveToEx(line.dc, x, 8, nullptr);
            LineTo(line.dc, x, 40);
            EXPECT_EQ(line.Ink().right - line.Ink().left, scale.LineWidth());
            // LineTo leaves its end point out: from 8 to 40 are 32 units, or 40 pixels at 1.25.
            EXPECT_EQ(line.Ink().bottom - line.Ink().top, 32 * factor);
        }
        const SIZE larger = InkOfText();
        // Glyphs need not grow in exact proportion, hence the few pixels of tolerance.
        EXPECT_NEAR(larger.cx, text.cx * factor, 4);
        EXPECT_NEAR(larger.cy, text.cy * factor, 3);
    }
}
