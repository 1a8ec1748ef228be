/*
 * Draws on small in-memory pictures and checks the pixels that result, mostly through At() for one
 * pixel and Ink() for the box around what was painted. SetSmoothingOf chooses which kinds of
 * drawing are smoothed, and has to be called before the drawing it is meant for. Several tests
 * draw the same thing on two fresh pictures, with different flags or scales, and compare the boxes
 * within a pixel or a few.
 */
#include "core/text/text.h"
#include "graphics/gui_region.h"
#include "graphics/pixels.h"
#include "graphics/sheenpaint_library.h"
#include "graphics/smoothing.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

FontSpec Font(const WChar* face, int size) {
    FontSpec spec;
    spec.faceName = face;
    spec.size = size;
    return spec;
}

} // namespace

TEST(Surface, MapsLogicalUnitsThroughScaleOriginAndFlip) {
    PixelPicture picture(10, 10);
    picture.BeginMapping(500, 1000, 1000, 2000, 500, 1000);
    POINT point{100, 100};
    // Both axes are halved and y is flipped from 1000: x = 100 / 2 = 50, y = 1000 - 100 / 2 = 950.
    picture.ToDevice(point);
    EXPECT_EQ(point.x, 50);
    EXPECT_EQ(point.y, 950);
    // The origin is in logical units and comes off before scaling: x = (100 - 20) / 2 = 40, y =
    // 1000 - (100 - 40) / 2 = 970.
    picture.SetOrigin(20, 40);
    point = {100, 100};
    picture.ToDevice(point);
    EXPECT_EQ(point.x, 40);
    EXPECT_EQ(point.y, 970);
}

TEST(Surface, FillsWhatTheColourAsksFor) {
    PixelPicture picture(10, 10);
    // A rectangle without width or height still paints one pixel, here (3, 4).
    picture.FillRect(RECT{3, 4, 3, 4}, 0x123456);
    EXPECT_EQ(picture.Ink(), (RECT{3, 4, 4, 5}));
    EXPECT_EQ(picture.At(3, 4), 0x123456u);
    // None paints nothing at all, while PlainPaper below really covers the old pixel with white.
    picture.FillRect(RECT{0, 0, 10, 10}, GuiColors::None);
    EXPECT_EQ(picture.At(3, 4), 0x123456u);
    picture.FillRect(RECT{0, 0, 10, 10}, GuiColors::PlainPaper);
    EXPECT_EQ(picture.At(3, 4), GuiColors::White);
}

TEST(Surface, AClipThatWasNoneIsNoneAgain) {
    PixelPicture picture(20, 20);
    GuiRegion previous;
    picture.SetClipRegion(GuiRegion(RECT{5, 5, 10, 10}), &previous);
    picture.FillRect(RECT{0, 0, 20, 20}, 0);
    EXPECT_EQ(picture.Ink(), (RECT{5, 5, 10, 10}));
    // The region handed back stands for having had no clip. Were it taken as an empty region
    // instead, the second fill would paint nothing and Ink() would stay at 5..10.
    picture.SetClipRegion(previous, nullptr);
    picture.FillRect(RECT{0, 0, 20, 20}, 0);
    EXPECT_EQ(picture.Ink(), (RECT{0, 0, 20, 20}));
}

TEST(Surface, SmoothedLinesAlongAnAxisFillWholePixels) {
    ASSERT_TRUE(SheenpaintLibrary::Get());
    for (const bool isLevel : {true, false}) {
        PixelPicture picture(40, 40);
        SetSmoothingOf(picture, SmoothsPaths);
        const GuiPen pen = MakePen(0);
        if (isLevel)
            picture.DrawLine(pen, 5, 10, 30, 10);
        else
            picture.DrawLine(pen, 10, 5, 10, 30);
        const RECT ink = picture.Ink();
        // The line must fill row or column 10 alone. Smoothing centred on the edge between two
        // pixels would spread it over two of them in half shades, and the box would be wider than
        // 10..11.
        EXPECT_EQ(isLevel ? ink.top : ink.left, 10);
        EXPECT_EQ(isLevel ? ink.bottom : ink.right, 11);
        for (int i = 5; i < 30; ++i)
            EXPECT_EQ(isLevel ? picture.At(i, 10) : picture.At(10, i), 0u);
    }
}

TEST(Surface, SlantedLinesAreSmoothedOnlyWhenAsked) {
    for (const bool isSmoothed : {true, false}) {
        PixelPicture picture(60, 30);
        // The second round does smooth something, but not slanted lines, so the flag for level
        // lines must leave this one in pure black and white.
        SetSmoothingOf(picture, isSmoothed ? SmoothsDiagonalLines : SmoothsHorizontalLines);
        picture.DrawLine(MakePen(0), 5, 5, 50, 20);
        int shades = 0;
        // Pixels that are neither ink nor paper are the blended ones. The line is 45 pixels wide,
        // so smoothing gives more than 20 of them.
        for (const GuiColor pixel : picture.Pixels())
            shades += pixel != 0 && pixel != GuiColors::White;
        EXPECT_EQ(shades > 20, isSmoothed);
    }
}

TEST(Surface, CirclesHaveTheSameBoxSmoothedOrNot) {
    for (const int radius : {3, 8, 20}) {
        RECT boxes[2];
        for (int i = 0; i < 2; ++i) {
            PixelPicture picture(60, 60);
            SetSmoothingOf(picture, i == 0 ? SmoothsCircles : 0);
            picture.FillCircle(30, 30, radius, 0);
            boxes[i] = picture.Ink();
        }
        EXPECT_LE(std::abs(boxes[0].left - boxes[1].left), 1) << radius;
        EXPECT_LE(std::abs(boxes[0].bottom - boxes[1].bottom), 1) << radius;
        EXPECT_NEAR(boxes[1].right - boxes[1].left, 2 * radius, 1);
    }
}

TEST(Surface, SmoothedPathsShowOnlyWhatPaintsThem) {
    PixelPicture picture(60, 60);
    SetSmoothingOf(picture, SmoothsPaths);
    picture.DrawLine(MakePen(0xFF0000), 0, 0, 2, 2); // leaves a red pen behind
    picture.BeginPath();
    picture.MoveTo(10, 10);
    picture.LineTo(50, 10);
    picture.LineTo(30, 40);
    picture.CloseFigure();
    // Ending the path must draw nothing by itself; the top edge is still white until FillPath.
    picture.EndPath();
    EXPECT_EQ(picture.At(30, 10), GuiColors::White);
    picture.FillPath(GuiBrush(0x0000FF));
    EXPECT_EQ(picture.At(30, 20), 0x0000FFu);
    // White mixed with blue keeps red and green equal, as in 0x8080FF. An outline drawn with the
    // leftover red pen would raise red above green.
    EXPECT_EQ(picture.At(30, 10) >> 16, picture.At(30, 10) >> 8 & 0xFF); // no red in it
}

TEST(Surface, ExclusiveOrDrawingIgnoresSmoothing) {
    PixelPicture picture(100, 60);
    SetSmoothingOf(picture, SmoothsPaths | SmoothsLargeText);
    // The smoothed text gives the line blended pixels to cross, not just black and white.
    picture.DrawString(5, 40, u"Adagio", GuiFont(Font(u"Times New Roman", 30)), 0);
    const std::vector<GuiColor> before = picture.Pixels();
    for (int i = 0; i < 2; ++i) {
        const int mode = picture.BeginXorDrawing();
        picture.DrawLine(MakePen(0xFF), 0, 0, 90, 55);
        picture.EndXorDrawing(mode);
        // The first pass changes the picture and the second restores it exactly. Blended edges
        // could not be undone by drawing again, so smoothing must not apply here.
        EXPECT_EQ(picture.Pixels() == before, i == 1);
    }
}

TEST(Surface, DashesLeaveGaps) {
    PixelPicture picture(100, 10);
    picture.DrawLine(MakePen(0), 10, 5, 90, 5, GuiColors::None, 5, 10);
    // The pixels fit dashes of ten and gaps of five from x = 10: 15 lies in 10..19, 22 in the gap
    // 20..24, and 27 in the next dash.
    EXPECT_EQ(picture.At(15, 5), 0u);
    EXPECT_EQ(picture.At(22, 5), GuiColors::White);
    EXPECT_EQ(picture.At(27, 5), 0u);
}

TEST(Surface, LargeSmoothedTextStandsWherePlainTextDoes) {
    const GuiFont font(Font(u"Arial", 260));
    RECT boxes[2];
    for (int i = 0; i < 2; ++i) {
        PixelPicture picture(700, 400);
        SetSmoothingOf(picture, i == 0 ? SmoothsLargeText : 0);
        // The y given is the baseline, so the g reaches below 280 in both pictures.
        picture.DrawString(20, 280, u"Bag", font, 0);
        boxes[i] = picture.Ink();
    }
    EXPECT_NEAR(boxes[0].left, boxes[1].left, 1);
    EXPECT_NEAR(boxes[0].bottom, boxes[1].bottom, 1);
    EXPECT_NEAR(boxes[0].right, boxes[1].right, 1);
    EXPECT_GT(boxes[0].bottom, 290); // the tail of the g
}

TEST(Surface, MeasuresThroughTheLibraryOnlyWhatItDraws) {
    PixelPicture picture(10, 10);
    SetSmoothingOf(picture, SmoothsAllText);
    const GuiFont font(Font(u"Arial", 30));
    double width = 0, height = 0;
    // A single character is not measured this way and answers false; two are, and fill in the
    // width compared below.
    EXPECT_FALSE(picture.MeasureString(font, u"m", width, height, false));
    EXPECT_TRUE(picture.MeasureString(font, u"mm", width, height, false));
    SetSmoothingOf(picture, 0);
    EXPECT_NEAR(width, font.MeasureString(picture, u"mm").width, 1);
}

TEST(Surface, StretchedCharactersFillTheirScale) {
    const GuiFont font(Font(u"Orlan", 40));
    RECT boxes[2];
    for (int i = 0; i < 2; ++i) {
        PixelPicture picture(300, 300);
        picture.DrawChar(50, 200, u'&', font, 0, i == 0 ? 8192 : 24576, i == 0 ? 8192 : 16384);
        boxes[i] = picture.Ink();
    }
    const auto width = [](const RECT& r) { return r.right - r.left; };
    const auto height = [](const RECT& r) { return r.bottom - r.top; };
    // Only the ratio of the scales matters: 24576 / 8192 = 3 across and 16384 / 8192 = 2 down. The
    // tolerances leave room for rounding to pixels.
    EXPECT_NEAR(width(boxes[1]), 3 * width(boxes[0]), 5);
    EXPECT_NEAR(height(boxes[1]), 2 * height(boxes[0]), 4);
}
