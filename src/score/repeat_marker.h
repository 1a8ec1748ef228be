#pragma once

#include <cstdint>

// What an item means to the order in which the bars are played: the item that turns playback back
// or sends it on owns one, and playback reads it.
struct RepeatMarker {
    int32_t kind = 0;
    int32_t type = 0;
    uint8_t passMask = 255; // bit n - 1: it acts on pass n
    int32_t length = 0;
    uint32_t flags = 0;
    bool last = true;
};
