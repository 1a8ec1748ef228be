#pragma once

#include "playback/order/performance_order.h"
#include "playback/render/tempo_changes.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <vector>

class Music;

// When the bars of an order are played, in ticks since its start.
class PlayedTimes {
public:
    // Both have to outlive it.
    PlayedTimes(const Music& music, const PerformanceOrder& order);

    const PerformanceOrder& GetOrder() const { return order_; }
    int32_t GetStart(int playedBar) const { return starts_[playedBar]; }
    // Where the positions of the bar count from: a repeat sign within it can have split it.
    int32_t GetBarStart(int playedBar) const {
        return starts_[playedBar] - std::max<int>(order_[playedBar].start, 0);
    }
    // Whether repeats or jumps lead back into the bar, and whether they do now.
    bool IsReturnedTo(int bar) const { return returns_.contains(bar); }
    bool GoesBack(int playedBar) const;
    int32_t GetNextJump(int playedBar) const; // when what is written behind the bar stops to follow

    struct Place {
        int playedBar;
        int16_t position;
    };
    // What ends between two bars still belongs to the first.
    enum class Edge { Start, End };
    Place Locate(int32_t tick, Edge edge) const; // times outside the order come to its ends

    double ToSeconds(int32_t ticks, int32_t at) const;
    int32_t ToTicks(double seconds, int32_t at) const;

private:
    int32_t GetTempo(int32_t tick) const; // microseconds a quarter note

    const Music& music_;
    const PerformanceOrder& order_;
    std::vector<int32_t> starts_; // and the end of the last bar
    std::set<int> returns_;
    mutable std::vector<PlayedTempo> tempi_; // found when somebody asks
};
