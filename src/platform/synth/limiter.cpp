/*
 * Scales samples by a volume that falls within one part when a peak demands it and climbs back
 * slowly, then rounds them to 16 bits.
 */
#include "platform/synth/limiter.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

constexpr float kLoudest = 0.95f;
constexpr float kRecovery = 0.5f; // of the full volume, in a second

} // namespace

void Limiter::Convert(const float* left, const float* right, int16_t* frames, int count) {
    float peak = 0;
    for (int i = 0; i < count; ++i)
        peak = std::max({peak, std::abs(left[i]), std::abs(right[i])});
    const float recovered = volume_ + kRecovery * count / sampleRate_;
    // A peak of 1.9 gives 0.95 / 1.9 = 0.5, from which the way back to 1 takes a second.
    const float wanted = std::min({recovered, 1.0f, kLoudest / std::max(peak, kLoudest)});
    const float step = (wanted - volume_) / count;
    for (int i = 0; i < count; ++i) {
        volume_ += step;
        for (const float sample : {left[i], right[i]})
            *frames++ = static_cast<int16_t>(
                std::clamp(std::lround(sample * volume_ * INT16_MAX), -32767L, 32767L));
    }
    volume_ = wanted;
}

} // namespace platform
