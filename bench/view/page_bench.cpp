// How long a page takes to be drawn as views show it, in pixels that are kept. The argument is the
// number of staves.
#include "graphics/smoothing.h"
#include "layout/page.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "view/painting/page_picture.h"
#include "view/sample_score.h"

#include <benchmark/benchmark.h>

namespace {

void DrawPage(benchmark::State& state) {
    const std::unique_ptr<Score> score = MakeSampleScore(static_cast<int>(state.range(0)), 24);
    const PartSelection part;
    const Page& page = *score->GetPages().GetPage(part, 0);
    const MusicOptions& rules = score->GetMusic().GetEngravingRules();
    const ScoreRect sheet = {0, rules.GetPageH(part), rules.GetPageW(part), 0};
    MusicPainter painter(part, ScreenPainting);
    painter.AttachMusic(&score->GetMusic());
    painter.SetTextQuality(SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves |
                           SmoothsTextLikeSystem);
    DrawnRegionList regions;
    for (auto _ : state) {
        PagePicture picture(sheet, static_cast<float>(state.range(1)) / 100);
        picture.DrawPage(page, painter, regions);
    }
    state.counters["regions"] = regions.Count();
}
BENCHMARK(DrawPage)->Args({4, 100})->Args({4, 50})->Args({4, 200})->Args({20, 100})->Unit(
    benchmark::kMillisecond);

} // namespace
