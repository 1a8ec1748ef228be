#include "score/chords/chord_name.h"
#include "score/chords/chord_shape_search.h"
#include "score/chords/chord_type_table.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <vector>

namespace {

// The shapes of any chord on six strings: at most 5 ms, the slowest one too. Shapes that were found
// are remembered, so every search is for another chord.
void FindShapesOfAllChords(benchmark::State& state) {
    constexpr int span = 4;
    constexpr int roots = 17;
    const std::vector<uint8_t> tuning = {80, 90, 100, 110, 118, 128};
    double slowest = 0;
    int next = 0;
    for (auto _ : state) {
        const int root = next % roots;
        const int type = next / roots % ChordTypeTable::GetCount();
        ++next;
        const auto start = std::chrono::steady_clock::now();
        benchmark::DoNotOptimize(FindChordShapes(ChordName(root, type, root), tuning, span).size());
        const std::chrono::duration<double, std::milli> taken =
            std::chrono::steady_clock::now() - start;
        slowest = std::max(slowest, taken.count());
    }
    state.counters["slowest_ms"] = slowest;
}
BENCHMARK(FindShapesOfAllChords)->Iterations(1000)->Unit(benchmark::kMillisecond);

} // namespace
