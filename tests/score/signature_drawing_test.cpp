/*
 * Tests where key signatures and clefs end up on the page, by drawing them and reading the regions
 * that the painter records. The fixture connects the painter to a picture, a score with the
 * default house style and a region list, and puts the middle line at a height of 400. Expected
 * places are counted in half spaces from that line.
 */
#include "graphics/pixels.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_change.h"
#include "score/staves/stave_context.h"

#include <gtest/gtest.h>

namespace {

// The distance from a line to the space next to it, in the units of the regions.
constexpr int kHalfSpace = 16;

class SignatureDrawing : public testing::Test {
protected:
    SignatureDrawing() : picture(400, 400) {
        FillDefaultHouseStyle(music.GetHouseStyle());
        painter.SetSurface(&picture);
        painter.AttachMusic(&music);
        painter.SetViewport(400, 400, 800, 800);
        painter.SetYOrigin(400, 0);
        painter.SetRegionList(&regions);
    }
    ~SignatureDrawing() override { painter.SetSurface(nullptr); }
    // Above the middle line.
    static int MiddleOf(const DrawnRegion& region) {
        return (region.top + region.bottom) / 2 - 400;
    }

    Music music;
    PixelPicture picture;
    DrawnRegionList regions;
    // Declared last and so destroyed first, before the score, picture and regions that it was
    // given.
    MusicPainter painter{PartSelection(), ScreenPainting};
};

TEST_F(SignatureDrawing, AccidentalsOfKeysStandOnTheirLines) {
    StaveContext state{PartSelection()};
    state.SetEngravingRules(&music.GetEngravingRules());
    Clef clef;
    DrawKeyChange(0, painter, state, 0, 7, {.item = &clef});
    // Stops the test on a wrong count, which would also lead the pointer below past its seven
    // places.
    ASSERT_EQ(regions.Count(), 7);
    const int places[] = {4, 1, 5, 2, -1, 3, 0};
    const int* place = places;
    // The first sharp, F, belongs four half spaces above the middle line: 4 * 16 = 64, give or
    // take 4.
    for (const DrawnRegion& sharp : regions)
        EXPECT_NEAR(MiddleOf(sharp), *place++ * kHalfSpace, 4);
}

// A change of clef is drawn small, around the same line.
TEST_F(SignatureDrawing, SmallClefsKeepTheirLine) {
    for (const StyleId& id : {StyleIds::ClefTreble, StyleIds::ClefBass, StyleIds::ClefTenor}) {
        const ClefStyle* const style = music.GetHouseStyle().ClefStyles().Find(id);
        const Clef clef;
        regions.Clear();
        DrawClef(100, painter, style, {.item = &clef}, false);
        DrawClef(300, painter, style, {.item = &clef}, true);
        ASSERT_EQ(regions.Count(), 2);
        const DrawnRegion& large = *regions.begin();
        const DrawnRegion& small = *(regions.begin() + 1);
        // The height a clef is centred on. Sizes are compared from here: an edge 60 above it in
        // the large clef must be 45 above it in the small one.
        const double line = 400 + style->CentrePos * kHalfSpace;
        const double scale = 0.75;
        EXPECT_NEAR(small.top - line, (large.top - line) * scale, 3);
        EXPECT_NEAR(small.bottom - line, (large.bottom - line) * scale, 3);
    }
}

} // namespace
