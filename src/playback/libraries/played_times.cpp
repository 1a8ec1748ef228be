/*
 * Adds up the times of an order's bars into a list of starts, and turns ticks back into places in
 * those bars. The constructor fills the starts and the set of bars that are returned to, so that
 * later lookups are binary searches. Tempo changes are worked out at the first conversion between
 * ticks and seconds, and kept from then on.
 */
#include "playback/libraries/played_times.h"

#include "playback/states/traced_bars.h"
#include "score/bars/bar_position.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMicroseconds = 1000000;

} // namespace

PlayedTimes::PlayedTimes(const Music& music, const PerformanceOrder& order)
    : music_(music), order_(order) {
    starts_.push_back(0);
    for (const PerformanceOrderEntry& entry : order.Entries())
        starts_.push_back(starts_.back() + entry.GetTimeToNext(music));
    for (int i = 0; i < order.GetCount(); ++i)
        if (GoesBack(i)) returns_.insert(order[i].bar);
}

bool PlayedTimes::GoesBack(int playedBar) const {
    if (playedBar == 0) return false;
    const PerformanceOrderEntry& entry = order_[playedBar];
    const PerformanceOrderEntry& before = order_[playedBar - 1];
    // The two parts of a split bar follow each other with the same number. GoesOnFrom keeps the
    // second from counting as a return.
    return entry.bar <= before.bar && !entry.GoesOnFrom(before);
}

int32_t PlayedTimes::GetNextJump(int playedBar) const {
    const auto follows = [&](int bar) {
        const bool isNext = order_[bar].bar == order_[bar - 1].bar + 1 && order_[bar].start <= 0;
        return isNext || order_[bar].GoesOnFrom(order_[bar - 1]);
    };
    int next = playedBar + 1;
    while (next < order_.GetCount() && follows(next))
        ++next;
    // There is one start more than there are bars, so without a jump this is the end of the order.
    return starts_[next];
}

PlayedTimes::Place PlayedTimes::Locate(int32_t tick, Edge edge) const {
    tick = std::clamp(tick, 0, starts_.back());
    // With starts 0, 1024 and 2048, tick 1024 is position 0 of bar 1 for Start, but position 1024
    // of bar 0 for End.
    const auto next = edge == Edge::Start ? std::upper_bound(starts_.begin(), starts_.end(), tick)
                                          : std::lower_bound(starts_.begin(), starts_.end(), tick);
    // Tick 0 with End and the last tick with Start would otherwise come out one bar outside the
    // order.
    const int bar =
        std::clamp(static_cast<int>(next - starts_.begin()) - 1, 0, order_.GetCount() - 1);
    const int inside = std::min(tick - starts_[bar], order_[bar].GetLength(music_));
    return {bar, static_cast<int16_t>(std::max<int>(order_[bar].start, 0) + inside)};
}

int32_t PlayedTimes::GetTempo(int32_t tick) const {
    if (tempi_.empty()) {
        TracedBars holds(music_, ChangesTempo);
        holds.Update();
        tempi_ = FindTempoChanges(music_, order_.Entries(), holds);
    }
    const auto next = std::upper_bound(tempi_.begin(), tempi_.end(), tick,
                                       [](int32_t a, const auto& b) { return a < b.tick; });
    return next == tempi_.begin() ? tempi_.front().tempo : (next - 1)->tempo;
}

double PlayedTimes::ToSeconds(int32_t ticks, int32_t at) const {
    // One tempo counts for the whole span, even if it changes within: at 500000, two quarter notes
    // take one second.
    return ticks * (GetTempo(at) / kMicroseconds) / kQuarterNote;
}

int32_t PlayedTimes::ToTicks(double seconds, int32_t at) const {
    return static_cast<int32_t>(std::lround(seconds * kMicroseconds / GetTempo(at) * kQuarterNote));
}
