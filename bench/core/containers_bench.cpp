/*
 * Times lists of up to a million elements, and objects from a pool against the same ones from the
 * heap. The lists are given the addresses of events in a vector that is filled before the clock
 * runs. That vector must therefore stay as it is while a list uses its elements.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "core/containers/containers.h"
#include "core/containers/small_object_pool.h"

namespace {

struct Event : IListElement {
    explicit Event(int time) : time(time) {}
    int GetSortKey() const { return time; }
    int time;
};

std::vector<Event> MakeEvents(int count) {
    std::vector<Event> events;
    events.reserve(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i)
        events.emplace_back(i);
    return events;
}

// The events come in rising order, so each one belongs at the end of the list so far. This says
// nothing about inserting in the middle.
void InsertMillionSorted(benchmark::State& state) {
    std::vector<Event> events = MakeEvents(1000000);
    for (auto _ : state) {
        TList<Event> list;
        for (Event& event : events)
            list.InsertSorted(&event);
        benchmark::DoNotOptimize(list.Count());
    }
}
BENCHMARK(InsertMillionSorted)->Unit(benchmark::kMillisecond);

void ReachEveryIndex(benchmark::State& state) {
    std::vector<Event> events = MakeEvents(1000000);
    TList<Event> list;
    for (Event& event : events)
        list.Append(&event);
    for (auto _ : state) {
        // Asks for the indices from first to last, not in random order.
        for (int i = 0; i < list.Count(); ++i)
            benchmark::DoNotOptimize(list.At(i));
    }
}
BENCHMARK(ReachEveryIndex)->Unit(benchmark::kMillisecond);

void DetachInRandomOrder(benchmark::State& state) {
    std::vector<Event> events = MakeEvents(800000);
    std::vector<Event*> order;
    for (Event& event : events)
        order.push_back(&event);
    // The fixed seed gives the same order in each run.
    std::shuffle(order.begin(), order.end(), std::mt19937(1));
    for (auto _ : state) {
        TIList<Event> list;
        for (Event& event : events)
            list.Append(&event);
        // Filling the list is timed as well; this loop empties it again for the next round.
        for (Event* event : order)
            list.Detach(event);
    }
}
BENCHMARK(DetachInRandomOrder)->Unit(benchmark::kMillisecond);

struct Pooled : PooledObject {
    long words[5];
};
struct OnHeap {
    long words[5];
};

template <typename Object>
void MakeObjects(benchmark::State& state) {
    // All 1000 objects live at the same time before the first is deleted, so one piece of memory
    // can't serve them all.
    std::vector<Object*> objects(1000);
    for (auto _ : state) {
        for (Object*& each : objects)
            each = new Object;
        benchmark::DoNotOptimize(objects.data());
        for (Object* each : objects)
            delete each;
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(MakeObjects<Pooled>);
BENCHMARK(MakeObjects<OnHeap>);

} // namespace
