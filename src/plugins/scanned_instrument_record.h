#pragma once

#include <cstdint>

// A stave that a library asks an instrument for. Its layout is part of the interface in C. Names
// are UTF-8 and end with a zero, unless they fill their field.
struct ScannedInstrumentRecord {
    static constexpr int kNameSize = 128;

    char name[kNameSize];
    // What was chosen: its name, how it is transposed in parts and in the score, and its sound.
    char instrument[kNameSize];
    int16_t partDiatonic;
    int16_t partChromatic;
    int16_t scoreDiatonic;
    int16_t scoreChromatic;
    int32_t program;
};
static_assert(sizeof(ScannedInstrumentRecord) == 268);
