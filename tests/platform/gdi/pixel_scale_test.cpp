#include "platform/gdi/pixel_scale.h"

#include "platform/fonts.h"
#include "platform/gdi/memory_picture.h"

#include <gtest/gtest.h>

namespace {

using platform::PixelScale;
using platform::SetScreenScale;

// Screens with so many pixels a unit, while it lives.
struct DenseScreen {
    explicit DenseScreen(double factor) { SetScreenScale(PixelScale(factor)); }
    ~DenseScreen() { SetScreenScale(PixelScale()); }
};

SIZE InkOfText() {
    MemoryPicture picture(200, 40);
    TextOut(picture.dc, 5, 5, u"Andante cantabile", 17);
    const RECT ink = picture.Ink();
    return {ink.right - ink.left, ink.bottom - ink.top};
}

} // namespace

TEST(DenseScreens, DrawTheSameSizesWithMorePixels) {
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

        const RECT box{12, 20, 24, 40};
        FillRect(picture.dc, &box, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        EXPECT_EQ(picture.Ink().left, 12 * factor);
        EXPECT_EQ(picture.Ink().bottom, 40 * factor);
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
            EXPECT_EQ(line.Ink().bottom - line.Ink().top, 32 * factor);
        }
        const SIZE larger = InkOfText();
        EXPECT_NEAR(larger.cx, text.cx * factor, 4);
        EXPECT_NEAR(larger.cy, text.cy * factor, 3);
    }
}
