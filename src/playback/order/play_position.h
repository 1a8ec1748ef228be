#pragma once

#include <cstdint>

// A place in the order in which a score is played, where bars can come more than once.
struct PlayPosition {
    int32_t playedBar = 0; // index in that order; 0 is the place before the first bar
    int32_t bar = 0;       // of the score; 0 is the place before its first bar
    int32_t position = 0;  // in the bar

    bool operator==(const PlayPosition&) const = default;
};
