#pragma once

#include <cstdint>
#include <vector>

// How one string of a chord diagram is played.
struct FrameString {
    enum State : uint8_t { NotPlayed, Played, UnderBarre };

    uint8_t chrom2 = 0; // the sounding pitch, in quarter tones
    uint8_t fretState = NotPlayed;

    bool IsPlayed() const { return fretState != NotPlayed; }
    // The pitch of a string that is not played means nothing.
    bool operator==(const FrameString& other) const {
        return fretState == other.fretState && (fretState == NotPlayed || chrom2 == other.chrom2);
    }
};

// The strings of a tuning, the lowest first.
using FrameStringArray = std::vector<FrameString>;
