/*
 * Paints one page of music, again and again, at two sizes. The music is written, spaced and laid
 * out once; a pass then wipes the surface, gathers the styles and draws the staves system by
 * system. The drawer works through the painter, which holds the surface, the music and the scale
 * from page units to pixels, so these are set before the first pass.
 */
#include "graphics/memory_surface.h"
#include "graphics/smoothing.h"
#include "score/engraving/stave_drawer.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "support/score_sketch.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kStaves = 4;
constexpr int kSystems = 5;
constexpr int kBarsInSystem = 5;
constexpr int kPageWidth = 3840;
constexpr int kPageHeight = 5431;

// A page of a string quartet on the screen: at most 10 ms.
void PaintQuartetPage(benchmark::State& state) {
    // Each pattern fills a bar of four crotchets, and between them they bring in ties, dots,
    // accidentals, chords, a rest and a triplet.
    const char* const bars[] = {
        "c5/8 d5/8 e5/16 f5/16 g5/16 a5/16 b5/4 c6/8. a5/16",
        "f#4/4~ f#4/8 g4/8 a4/4.!1 bb4/8",
        "c4+e4/4 r/8 d4/8!5 {3:2 e4/8 f4/8 g4/8 } a4/4",
        "g4/16 a4/16 g4/16 f4/16 e4/8 d4/8 c4+g4/2",
    };
    ScoreSketch sketch(kStaves);
    sketch.SetKey(2);
    // Stave and bar together choose the pattern, so the four staves have different ones in any
    // bar: in the first, stave 0 has pattern 0 and stave 3 has pattern 3.
    for (int bar = 0; bar < kSystems * kBarsInSystem; ++bar)
        for (int stave = 0; stave < kStaves; ++stave)
            sketch.Write(stave, bar + 1, 1, bars[(bar + stave) % 4]);
    sketch.Respace();
    // Five bars to a system, counted from 1: system 0 has bars 1 to 5, system 4 has 21 to 25.
    for (int system = 0; system < kSystems; ++system)
        sketch.LayOut(1 + system * kBarsInSystem, (system + 1) * kBarsInSystem, 300);

    const int width = static_cast<int>(state.range(0));
    // Keeps the shape of the page, rounded down: a width of 800 gives a height of 1131.
    const int height = width * kPageHeight / kPageWidth;
    MemorySurface surface(width, height);
    DrawnRegionList regions;
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&surface);
    painter.AttachMusic(&sketch.music);
    painter.SetTextQuality(SmoothsPaths | SmoothsLargeText);
    painter.SetViewport(width, height, kPageWidth, kPageHeight);
    painter.SetRegionList(&regions);
    for (auto _ : state) {
        // Emptied so that the list does not grow from pass to pass.
        regions.Clear();
        surface.FillRect(RECT{0, 0, kPageWidth, kPageHeight}, GuiColors::White);
        const EngravingStyles styles(sketch.music, PartSelection());
        StaveDrawer drawer(painter, styles);
        for (int system = 0; system < kSystems; ++system) {
            for (int stave = 0; stave < kStaves; ++stave) {
                // Heights count upwards from the foot of the page, so later staves get smaller
                // values: 5131 for the first and 267 for the twentieth.
                const int y = kPageHeight - 300 - (system * kStaves + stave) * 256;
                const StaveDrawer::Stretch stretch{&sketch.music.GetStaveAt(stave),
                                                   y,
                                                   60,
                                                   3700,
                                                   1 + system * kBarsInSystem,
                                                   (system + 1) * kBarsInSystem};
                drawer.DrawLines(stretch);
                drawer.DrawSystemStart(stretch);
                drawer.DrawBars(stretch);
            }
        }
    }
    // Takes the surface away from the painter before either is destroyed.
    painter.SetSurface(nullptr);
}
BENCHMARK(PaintQuartetPage)->Arg(800)->Arg(1600)->Unit(benchmark::kMillisecond);

} // namespace
