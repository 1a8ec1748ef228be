#pragma once

#include <array>
#include <vector>

class DefaultInstrument;

// The channels of an XF MIDI file that its song is made of, for the user to choose from.
struct XFChannels {
    static constexpr int kCount = 16;
    static constexpr int kNone = -1;

    std::vector<int> melody;
    int rightHand = kNone;
    int leftHand = kNone;
    std::array<const DefaultInstrument*, kCount> instruments{}; // null for those without notes
    std::array<bool, kCount> areWanted{};
    bool hasJapaneseChords = true; // chord symbols as Japanese players write them

    bool HasTwoHands() const {
        return rightHand != kNone && leftHand != kNone && rightHand != leftHand;
    }
    bool IsGuided() const { return rightHand != leftHand; } // one hand is enough
};
