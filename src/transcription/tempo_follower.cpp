#include "transcription/tempo_follower.h"

#include "score/bar_position.h"
#include "score/music.h"
#include "score/options/renotation_options.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

// How far the speed may go in one step, and from where it began.
struct Limits {
    float step;
    float whole;
};
constexpr Limits kLimits[] = {{1, 1}, {1.035F, 1.3F}, {1.06F, 1.5F}, {1.1F, 1.75F}};

// Notes in the middle between two places of the grid tell nothing. By eighths of the grid.
constexpr int kWeights[] = {3, 2, 1, 0, 0, 0, 1, 2, 3};

int Limit(float speed, float around, float factor) {
    return static_cast<int>(std::clamp(speed, around / factor, around * factor));
}

} // namespace

TempoFollower::TempoFollower(const Music& music, int flexibility, int speed)
    : music_(music),
      flexibility_(std::clamp(flexibility, 0, static_cast<int>(std::size(kLimits)) - 1)),
      startSpeed_(speed) {}

void TempoFollower::AddOnset(int32_t position) {
    const int grid = GetRenotationOptions().GetGrid();
    const int offset = music_.PositionToBar(position).position;
    const int late = offset - (offset + grid / 2) / grid * grid;
    const int weight = kWeights[std::abs(late) * 8 / grid];
    offsets_ += int64_t{late} * weight;
    weights_ += weight;
}

int TempoFollower::Follow(int32_t position, int speed) {
    constexpr int32_t kShortest = 192;
    constexpr int32_t kLongEnough = 512; // to change the speed between two beats
    const int32_t passed = position - lastChange_;
    const int inBeat = music_.PositionToBar(position).position % kQuarterNote;
    const bool isBetweenBeats = inBeat >= 64 && inBeat <= 192;
    if (flexibility_ == 0 || weights_ == 0 || passed < kShortest ||
        (isBetweenBeats && passed < kLongEnough))
        return speed;
    const int64_t late = offsets_ / weights_;
    if (passed + late <= 0) return speed;

    const Limits& limits = kLimits[flexibility_];
    const auto wanted = static_cast<float>(int64_t{passed} * speed / (passed + late));
    const int stepped = Limit(wanted, static_cast<float>(speed), limits.step);
    const int followed =
        Limit(static_cast<float>(stepped), static_cast<float>(startSpeed_), limits.whole);
    if (followed == speed) return speed;
    offsets_ = 0;
    weights_ = 0;
    lastChange_ = position;
    return followed;
}
