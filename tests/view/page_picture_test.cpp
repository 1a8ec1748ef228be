/*
 * Draws a page of a sample score once whole and once as a cut-out, at three zooms, and compares
 * each pixel of the cut-out with its counterpart in the whole. Both pictures share one painter and
 * start from white paper. GetPlace() links them: it tells where the cut-out lies in the whole, in
 * pixels.
 */
#include "view/painting/page_picture.h"

#include "layout/page.h"
#include "platform/gdi.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "view/sample_score.h"

#include <gtest/gtest.h>

namespace {

// Views draw what shows after an edit, and more when they are scrolled: nothing may jump.
TEST(PagePicture, PartsLookAsInTheWhole) {
    const std::unique_ptr<Score> score = MakeSampleScore(2, 16);
    const PartSelection part;
    const Page& page = *score->GetPages().GetPage(part, 0);
    const MusicOptions& rules = score->GetMusic().GetEngravingRules();
    const ScoreRect sheet = {0, rules.GetPageH(part), rules.GetPageW(part), 0};
    MusicPainter painter(part, ScreenPainting);
    painter.AttachMusic(&score->GetMusic());
    const auto draw = [&](PagePicture& picture) {
        DrawnRegionList regions;
        picture.GetPaper().FillRect(RECT{0, 0, picture.GetWidth(), picture.GetHeight()}, 0xFFFFFF);
        picture.DrawPage(page, painter, regions);
    };
    for (const float zoom : {0.5f, 1.0f, 1.37f}) {
        PagePicture whole(sheet, zoom);
        draw(whole);
        // Heights of the score grow upwards from 0 at the foot of the sheet, so the upper edge is
        // the larger number.
        const ScoreRect corner = {701, sheet.top - 503, 1302, sheet.top - 1207};
        PagePicture cut(sheet, corner, zoom);
        draw(cut);
        const RECT& place = cut.GetPlace();
        // Two blank pictures would match as well, so pixels that are not white are counted to show
        // that music was compared.
        int ink = 0;
        for (int y = 0; y < cut.GetHeight(); ++y)
            for (int x = 0; x < cut.GetWidth(); ++x) {
                const COLORREF pixel = GetPixel(cut.GetSurface().GetDC(), x, y);
                ink += pixel != 0xFFFFFF;
                ASSERT_EQ(pixel,
                          GetPixel(whole.GetSurface().GetDC(), place.left + x, place.top + y))
                    << zoom << ": " << x << ", " << y;
            }
        EXPECT_GT(ink, 100);
    }
}

} // namespace
