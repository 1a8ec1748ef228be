#pragma once

#include <cstdint>

// What a synthesizer is told to sound like.
struct MIDIPatch {
    static constexpr uint8_t kNoBank = 255;

    uint8_t program = 0; // from 0
    uint8_t bankHigh = kNoBank;
    uint8_t bankLow = kNoBank;
    bool defined = true; // false: no choice was made, and the stave's own sound plays

    static MIDIPatch None() { return {0, kNoBank, kNoBank, false}; }

    bool HasBank() const { return bankHigh != kNoBank || bankLow != kNoBank; }
    bool operator==(const MIDIPatch&) const = default;

    enum class Likeness { Different, Same, OtherBank };
    // No bank is the same as bank 0.
    Likeness Compare(const MIDIPatch& other) const;
};
