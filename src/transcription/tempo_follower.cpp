#include "transcription/tempo_follower.h"

#include "score/bar_position.h"
#include "score/music.h"
#include "score/options/renotation_options.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// How far the speed may go in one step, and from where it began.
struct Limits {
    float step;
    float whole;
};
constexpr Limits kLimits[] = {{1, 1}, {1.035F, 1.3F}, {1.06F, 1.5F}, {1.1F, 1.75F}};

float Limit(float speed, float around, float factor) {
    return std::clamp(speed, around / factor, around * factor);
}

// How far a place in a bar is from the nearest one of the grid.
float GetDistance(float offset, float grid) {
    return offset - std::floor(offset / grid + 0.5F) * grid;
}

// Between two beats, and nearer to a triplet than to the grid.
bool IsInTriplet(float offset, float distance) {
    constexpr float kThird = kQuarterNote / 3.0F;
    const bool isOnBeat = std::abs(GetDistance(offset, kQuarterNote)) < kThird / 2;
    return !isOnBeat && std::abs(GetDistance(offset, kThird)) < std::abs(distance);
}

} // namespace

TempoFollower::TempoFollower(const Music& music, int flexibility, int speed)
    : music_(music),
      flexibility_(std::clamp(flexibility, 0, static_cast<int>(std::size(kLimits)) - 1)),
      startSpeed_(speed), speed_(speed), playerSpeed_(static_cast<float>(speed)) {}

// Fingers are never exact: a small distance tells little, a large one that the player is elsewhere.
void TempoFollower::AddOnset(int32_t position) {
    constexpr int32_t kOneChord = 24;
    constexpr float kCertain = 16; // units
    constexpr float kLeastTrust = 0.1F;
    constexpr float kMostTrust = 0.9F;
    constexpr float kSpeedPerBeat = 0.7F; // of what is still missing after a crotchet
    const int32_t passed = position - lastOnset_;
    if (passed >= 0 && passed < kOneChord) return;
    if (lastOnset_ != kNever && passed > 0)
        late_ += static_cast<float>(passed) * (static_cast<float>(speed_) / playerSpeed_ - 1);
    lastOnset_ = position;

    const auto grid = static_cast<float>(GetRenotationOptions().GetGrid());
    const float offset = static_cast<float>(music_.PositionToBar(position).position) - late_;
    const float distance = GetDistance(offset, grid);
    if (IsInTriplet(offset, distance)) return;
    const float trust = std::clamp(std::abs(distance) / kCertain, kLeastTrust, kMostTrust);
    late_ += trust * distance;
    playerSpeed_ *= 1 - kSpeedPerBeat * trust * distance / kQuarterNote;
    playerSpeed_ =
        Limit(playerSpeed_, static_cast<float>(startSpeed_), kLimits[flexibility_].whole);
}

int TempoFollower::Follow(int32_t position, int speed) {
    constexpr int32_t kShortest = 192;
    constexpr int32_t kLongEnough = 512; // to change the speed between two beats
    constexpr float kCatchUp = 768;      // units, until both are together again
    speed_ = speed;
    const int32_t passed = position - lastChange_;
    const int inBeat = music_.PositionToBar(position).position % kQuarterNote;
    const bool isBetweenBeats = inBeat >= 64 && inBeat <= 192;
    if (flexibility_ == 0 || passed < kShortest || (isBetweenBeats && passed < kLongEnough))
        return speed;

    const Limits& limits = kLimits[flexibility_];
    const float wanted = playerSpeed_ * (1 - late_ / kCatchUp);
    const float stepped = Limit(wanted, static_cast<float>(speed), limits.step);
    const float followed = Limit(stepped, static_cast<float>(startSpeed_), limits.whole);
    // Less than a whole per cent is not worth a change.
    speed_ = static_cast<int>(followed > static_cast<float>(speed) ? std::floor(followed)
                                                                   : std::ceil(followed));
    if (speed_ != speed) lastChange_ = position;
    return speed_;
}
