#pragma once

#include <cstdint>

// What is heard when the user tries a device: up an octave from middle C, and back.
struct TestScale {
    static constexpr uint8_t kKeys[] = {60, 62, 64, 65, 67, 69, 71, 72, 71, 69, 67, 65, 64, 62, 60};
    static constexpr int kVelocity = 80;
    static constexpr int kLength = 120; // ms of a note
    static constexpr int kLastLength = 300;
};
