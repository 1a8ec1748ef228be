#pragma once

#include <cstdint>

// What the sample player's module and the editor tell each other. The names of its functions stand
// in exports.cpp. Nearly all take the number of the instance first and answer 1 for success.

struct SamplerLibInfo {
    int32_t slotCount;
    uint32_t data;
    float latency; // ms
    const char* name;
};

// To the sound of a slot: the status without a channel, and two data bytes.
struct SamplerSlotMessage {
    int32_t slot;
    uint8_t status;
    uint8_t data1;
    uint8_t data2;
    uint8_t unused = 0;
};

enum class SamplerNotice : int32_t {
    LatencyChanged = 1,
    SlotChanged = 3, // by somebody who turned a knob of the player
    SlotsReset = 6,
};
using SamplerNotifyProc = void (*)(void* context, int32_t notice, int32_t slot, int32_t parameter,
                                   int32_t value);
