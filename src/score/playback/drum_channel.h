#pragma once

#include <cstdint>

// Of General MIDI, where channels count from 0: whatever its program, it plays a drum kit.
constexpr uint8_t kDrumChannel = 9;
