#include "transcription/tempo_follower.h"

#include "score/bars/bar_position.h"
#include "score/music.h"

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

// Where notes begin in a crotchet, and how seldom they do.
struct Division {
    int parts;
    float doubt;
};
constexpr int kTriplet = 3;
constexpr Division kDivisions[] = {{1, 0}, {2, 1}, {4, 2.5F}, {kTriplet, 2.5F}};

// How far a place in a bar is from the nearest one of the division.
float GetDistance(float offset, const Division& division) {
    const float grid = static_cast<float>(kQuarterNote) / static_cast<float>(division.parts);
    return offset - std::floor(offset / grid + 0.5F) * grid;
}

// What was meant by a note. After a long one the player can be farther away.
const Division& FindDivision(float offset, int32_t passed) {
    constexpr float kFingers = 12; // units
    constexpr float kDrift = 0.02F;
    constexpr int32_t kLongest = 1024;
    const int32_t wait = std::clamp(passed, 0, kLongest);
    const float usual = kFingers + kDrift * static_cast<float>(wait);
    const auto getDoubt = [&](const Division& division) {
        const float distance = GetDistance(offset, division) / usual;
        return division.doubt + distance * distance;
    };
    return *std::ranges::min_element(kDivisions, {}, getDoubt);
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
    const int32_t passed = lastOnset_ == kNever ? 0 : position - lastOnset_;
    if (lastOnset_ != kNever && passed >= 0 && passed < kOneChord) return;
    if (passed > 0)
        late_ += static_cast<float>(passed) * (static_cast<float>(speed_) / playerSpeed_ - 1);
    lastOnset_ = position;

    const float offset = static_cast<float>(music_.PositionToBar(position).position) - late_;
    const Division& division = FindDivision(offset, passed);
    if (division.parts == kTriplet) return;
    const float distance = GetDistance(offset, division);
    const float trust = std::clamp(std::abs(distance) / kCertain, kLeastTrust, kMostTrust);
    late_ += trust * distance;
    const auto wait = static_cast<float>(std::max<int32_t>(passed, kQuarterNote));
    playerSpeed_ *= 1 - kSpeedPerBeat * trust * distance / wait;
    playerSpeed_ =
        Limit(playerSpeed_, static_cast<float>(startSpeed_), kLimits[flexibility_].whole);
}

int32_t TempoFollower::GetLateness() const {
    constexpr float kMost = 128;
    if (flexibility_ == 0) return 0;
    return static_cast<int32_t>(std::lround(std::clamp(late_, -kMost, kMost)));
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
