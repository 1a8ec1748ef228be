/*
 * Times small operations on String: copying, comparing with literals, growing and formatting a
 * number. Each result goes to DoNotOptimize, as the compiler could otherwise drop the work.
 */
#include <benchmark/benchmark.h>

#include "core/text/text.h"

namespace {

void CopyString(benchmark::State& state) {
    const String text = u"a text in a buffer of its own";
    for (auto _ : state) {
        String copy = text;
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(CopyString);

// How scripts find a member by its name.
void DispatchByName(benchmark::State& state) {
    const String name = u"NumSelectedBars";
    for (auto _ : state) {
        // Makes the compiler treat the name as unknown, so it can't work out the comparisons
        // beforehand. The name matches the last of the five, so all of them are made.
        benchmark::DoNotOptimize(&name);
        const bool found = name == u"Name" || name == u"BarNumber" || name == u"SelectionLength" ||
                           name == u"NumStaves" || name == u"NumSelectedBars";
        benchmark::DoNotOptimize(found);
    }
}
BENCHMARK(DispatchByName);

void AppendUnits(benchmark::State& state) {
    for (auto _ : state) {
        String text;
        for (int i = 0; i < state.range(0); ++i)
            text += u'x';
        benchmark::DoNotOptimize(text);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(AppendUnits)->Arg(100)->Arg(1000000);

void FormatReal(benchmark::State& state) {
    double value = 0;
    // Adds .37 each time, so no round formats the number of the round before.
    for (auto _ : state)
        benchmark::DoNotOptimize(String(value += .37, 4, true));
}
BENCHMARK(FormatReal);

} // namespace
