#pragma once

#include <cstdint>

// What an item means to the order in which the bars are played: the item that turns playback back
// or sends it on owns one, and playback reads it.
struct RepeatMarker {
    enum Kind : int32_t { Place, Jump, EndRepeat, Ending };
    enum Type : int32_t { Plain, Repeat, End = 3, Coda, Segno };

    int32_t kind = Place;
    int32_t type = Plain;
    uint8_t passMask = 255; // bit n - 1: it acts on pass n
    int32_t length = 0;
    uint32_t flags = 0;
    bool last = true;
};
