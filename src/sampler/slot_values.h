#pragma once

#include <algorithm>

// The parameters of a slot count in steps of their own, up to 8000 or 10000.
enum SlotParameter : int {
    kSlotVolume = 0,
    kSlotPan = 9,
    kSlotReverb = 16,
};

constexpr int kFullSlotValue = 10000;
constexpr int kFullController = 127;

// The last steps of a fader make much more of a difference.
constexpr int ToSlotVolume(int volume) {
    constexpr int kBend = 110;
    const int value = volume < kBend ? volume * 3000 / kBend : (volume - kBend) * 5000 / 17 + 3000;
    return std::clamp(value, 0, 8000);
}

constexpr int FromSlotVolume(int value) {
    const int volume = value < 3000 ? value * 110 / 3000 : (value * 17 - 51000) / 5000 + 110;
    return std::clamp(volume, 0, kFullController);
}

// Sets of sounds say how much of the usual reverb theirs need.
constexpr int ToSlotReverb(int reverb, int percent) {
    return std::clamp(reverb * kFullSlotValue / kFullController * percent / 100, 0, kFullSlotValue);
}

constexpr int FromSlotReverb(int value, int percent) {
    if (percent <= 0) return 0;
    return std::clamp(value * 100 / percent * kFullController / kFullSlotValue, 0, kFullController);
}

constexpr int FromSlotPan(int value) {
    return std::clamp(value * kFullController / kFullSlotValue, 0, kFullController);
}
