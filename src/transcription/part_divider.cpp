/*
 * Finds the least troublesome way to divide a series of moments between two parts by a beam
 * search. Divide feeds the moments in order to Continue, which tries every split on every path
 * kept so far and adds what Judge says to the path's trouble. Advance and Strike bring the places
 * of a kept path up to date, so that the next Judge sees where both parts are. Paths refer to the
 * growing list of steps by index.
 */
#include "transcription/part_divider.h"

#include <algorithm>

namespace {

// A path dropped at this limit is gone, so a way that only pays off later can be missed.
constexpr size_t kMostPaths = 32; // that are followed at once
// In quarter tones: 32 are 16 semitones, a major tenth.
constexpr int kTenth = 32;

} // namespace

// One moment, divided, and what led there.
struct PartDivider::Step {
    size_t before;
    size_t split;
};

struct PartDivider::Path {
    float trouble;
    size_t last; // step
    Places places;
};

void PartDivider::Place::Strike(std::span<const Key> keys, int32_t start) {
    std::erase_if(held, [&](const Key& key) { return key.end <= start; });
    if (keys.empty()) return;
    lowest = keys.front().pitch;
    highest = keys.back().pitch;
    const bool isFirst = struck == kNever;
    const bool goesDown = isFirst || lowest < reachFrom;
    const bool goesUp = isFirst || highest > reachTo;
    if (goesDown) reachFrom = lowest;
    if (goesUp) reachTo = highest;
    // Growing downwards pulls the top after it: with a reach of 100 to 130, a key at 90 gives 90
    // to 122. The struck keys stay inside, even if they span more than a tenth.
    if (goesDown && !goesUp) reachTo = std::max(highest, std::min(reachTo, lowest + kTenth));
    if (goesUp && !goesDown) reachFrom = std::min(lowest, std::max(reachFrom, highest - kTenth));
    struck = start;
    end = keys.front().end;
    held.insert(held.end(), keys.begin(), keys.end());
    count = held.size();
}

bool PartDivider::Place::IsHolding(int32_t position) const {
    return std::ranges::any_of(held, [&](const Key& key) { return key.end > position; });
}

void PartDivider::Advance(Places& places, const Moment& moment, size_t split) {
    const std::span<const Key> keys(moment.keys);
    places[Lower].Strike(keys.first(split), moment.start);
    places[Upper].Strike(keys.subspan(split), moment.start);
}

std::vector<PartDivider::Path> PartDivider::Continue(const std::vector<Path>& paths,
                                                     const Moment& moment,
                                                     std::vector<Step>& steps) const {
    struct Choice {
        float trouble;
        const Path* path;
        size_t split;
    };
    std::vector<Choice> choices;
    for (const Path& path : paths)
        for (size_t split = 0; split <= moment.keys.size(); ++split)
            choices.push_back({path.trouble + Judge(path.places, moment, split), &path, split});
    // Stable, so of equal troubles the earlier path and then the lower split wins.
    std::ranges::stable_sort(choices, {}, &Choice::trouble);

    const std::span<const Key> all(moment.keys);
    // Foresees a place without copying it: a part that strikes nothing keeps what it had. Reach
    // and held keys are left out of the comparison.
    const auto leadsTo = [&](const Place& after, const Place& before, std::span<const Key> keys) {
        if (keys.empty())
            return after.struck == before.struck && after.lowest == before.lowest &&
                   after.highest == before.highest;
        return after.struck == moment.start && after.lowest == keys.front().pitch &&
               after.highest == keys.back().pitch;
    };
    std::vector<Path> next;
    next.reserve(std::min(choices.size(), kMostPaths));
    for (const Choice& choice : choices) {
        if (next.size() == kMostPaths) break;
        const Places& before = choice.path->places;
        // Ways that lead to the same places differ no more: the first one is the best.
        const bool isKnown = std::ranges::any_of(next, [&](const Path& other) {
            return leadsTo(other.places[Lower], before[Lower], all.first(choice.split)) &&
                   leadsTo(other.places[Upper], before[Upper], all.subspan(choice.split));
        });
        if (isKnown) continue;
        // The index is taken before the step is added, so the two must stay in this order.
        next.push_back({choice.trouble, steps.size(), before});
        Advance(next.back().places, moment, choice.split);
        steps.push_back({choice.path->last, choice.split});
    }
    return next;
}

std::vector<size_t> PartDivider::Divide(std::span<const Moment> moments,
                                        const Places& before) const {
    std::vector<Step> steps(1); // where all begin
    std::vector<Path> paths{{0, 0, before}};
    for (const Moment& moment : moments)
        paths = Continue(paths, moment, steps);

    std::vector<size_t> splits;
    // The best path comes first, and step 0 stands for the beginning, so it ends the walk back.
    for (size_t step = paths[0].last; step > 0; step = steps[step].before)
        splits.push_back(steps[step].split);
    std::ranges::reverse(splits);
    return splits;
}
