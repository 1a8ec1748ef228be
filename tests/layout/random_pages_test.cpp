/*
 * Makes random edits to a small score and lays out and draws its pages after each batch, so an
 * edit that leaves music which cannot be laid out or drawn shows up here. DrawPages walks through
 * the bars page by page, each page beginning where the last one ended. The test calls it twice on
 * the same edited music, for the whole score and for one part.
 */
#include "graphics/memory_surface.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/undo/edit_history.h"
#include "support/random_edits.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

void DrawPages(Music& music, const ScoreOptions& options, const PartSelection& part) {
    const LayoutSource source{music, options, part};
    const int width = source.Rules().GetPageW(part);
    const int height = source.Rules().GetPageH(part);
    // An eighth of the page each way; the viewport below still maps the whole page onto it.
    MemorySurface surface(width / 8, height / 8);
    MusicPainter painter{part, ScreenPainting};
    painter.SetSurface(&surface);
    painter.AttachMusic(&music);
    painter.SetViewport(width / 8, height / 8, width, height);
    DrawnRegionList regions;
    painter.SetRegionList(&regions);
    int bar = 1;
    // A page's end bar is the next page's first, so a page that takes no bar would stand still; 19
    // pages are the limit.
    for (int number = 1; bar <= music.GetNumBars() && number < 20; ++number) {
        const Page page(source, bar, number);
        PagePainter(page, painter).Draw();
        ASSERT_GT(page.GetEndBar(), bar);
        bar = page.GetEndBar();
    }
    painter.SetSurface(nullptr);
    EXPECT_GT(regions.Count(), 0);
}

// Whatever users do, its pages can be drawn, in the score and in parts.
TEST(RandomPages, AreDrawn) {
    for (unsigned series = 1; series <= 4; ++series) {
        SCOPED_TRACE(series);
        Music music;
        BuildEmptyScore(music, 3, 8);
        const ScoreOptions options;
        const int32_t part = music.GetParts().Add({&music.GetStaveAt(1)}, EditContext());
        RandomEdits edits(music, series);
        // Edits pile up on one score: 150 by the last round.
        for (int round = 0; round < 6; ++round) {
            for (int i = 0; i < 25; ++i)
                edits.MakeOne();
            DrawPages(music, options, PartSelection());
            DrawPages(music, options, PartSelection(part));
        }
    }
}

} // namespace
