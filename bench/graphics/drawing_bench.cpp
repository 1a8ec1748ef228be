/*
 * Times drawing on a surface in memory, and the measuring of text. Each benchmark makes its fonts,
 * pens and surface before the loop, so a pass holds just the calls in question. The surface is not
 * wiped between passes: later ones draw over the same places.
 */
#include "core/text/text.h"
#include "graphics/memory_surface.h"
#include "graphics/smoothing.h"

#include <benchmark/benchmark.h>

namespace {

GuiFont Font(const WChar* face, int size) {
    FontSpec spec;
    spec.faceName = face;
    spec.size = size;
    return GuiFont(spec);
}

// A large page full of notes, side by side in two hundred lines: at most 10 ms.
void DrawGlyphs(benchmark::State& state) {
    MemorySurface surface(1600, 1000);
    surface.FillRect(RECT{0, 0, 1600, 1000}, GuiColors::White);
    const GuiFont music = Font(u"Orlan", 32);
    const WChar characters[] = {u'0', u'1', u'2', u'3', u'4', u'5', u'&', u'c'};
    for (auto _ : state)
        for (int i = 0; i < 20000; ++i)
            surface.DrawChar(i % 100 * 16, 50 + i / 100 * 4, characters[i % 8], music, 0);
}
BENCHMARK(DrawGlyphs)->Unit(benchmark::kMillisecond);

void DrawWords(benchmark::State& state) {
    MemorySurface surface(1600, 1000);
    const GuiFont font = Font(u"Times New Roman", 16);
    const String text = u"Allegro";
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i)
            surface.DrawString(i * 17 % 1500, 50 + i * 7 % 900, text, font, 0);
}
BENCHMARK(DrawWords)->Unit(benchmark::kMillisecond);

// Argument: the smoothing options.
void DrawLines(benchmark::State& state) {
    MemorySurface surface(1600, 1000);
    uint32_t smoothing = static_cast<uint32_t>(state.range(0));
    // Control takes a pointer, so the options need a variable.
    surface.Control(Surface::SetSmoothing, &smoothing);
    const GuiPen pen = MakePen(0);
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i) {
            // Three kinds of line: a short upright one, a long level one and a slanting one.
            surface.DrawLine(pen, i, 5, i, 60);
            surface.DrawLine(pen, 5, i % 1000, 1500, i % 1000);
            surface.DrawLine(pen, i, 100, i + 80, 120);
        }
    }
}
BENCHMARK(DrawLines)->Arg(0)->Arg(SmoothsPaths)->Unit(benchmark::kMillisecond);

void MeasureWords(benchmark::State& state) {
    const GuiFont font = Font(u"Times New Roman", 100);
    const String text = u"Andante cantabile";
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i)
            benchmark::DoNotOptimize(font.GetExtent(text).width);
}
BENCHMARK(MeasureWords)->Unit(benchmark::kMillisecond);

} // namespace
