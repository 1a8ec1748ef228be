#pragma once

#include <cstdint>

namespace platform {

// Turns samples into those of sound cards. A single flute is to be heard, and a full orchestra not
// to be torn: where it would be, all is made softer for a while.
class Limiter {
public:
    static constexpr int kLongestPart = 64; // frames

    void SetSampleRate(int rate) { sampleRate_ = rate; }
    // Left and right in turn; `left` and `right` count from -1 to 1 and may go beyond.
    void Convert(const float* left, const float* right, int16_t* frames, int count);

private:
    int sampleRate_ = 44100;
    float volume_ = 1;
};

} // namespace platform
