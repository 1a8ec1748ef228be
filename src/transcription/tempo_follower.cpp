#include "transcription/tempo_follower.h"

#include "score/bars/bar_position.h"
#include "score/music.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// How far the speed may go in one step, and from where it began; and how far from it a player is
// expected to be, at the start and once more after each crotchet.
struct Limits {
    float step;
    float whole;
    float unknown;
    float wander;
};
constexpr Limits kLimits[] = {{1, 1, 0, 0},
                              {1.035F, 1.3F, 0.06F, 0.02F},
                              {1.06F, 1.5F, 0.08F, 0.03F},
                              {1.1F, 1.75F, 0.1F, 0.04F}};

constexpr float Squared(float value) {
    return value * value;
}

float Limit(float speed, float around, float factor) {
    return std::clamp(speed, around / factor, around * factor);
}

// Where notes begin in a crotchet, and how seldom they do.
struct Division {
    int parts;
    float rarity;
};
constexpr Division kDivisions[] = {{1, 0}, {2, 1}, {4, 2.5F}, {3, 2.5F}};

// How far a place in a bar is from the nearest one of the division.
float GetDistance(float offset, const Division& division) {
    const float grid = static_cast<float>(kQuarterNote) / static_cast<float>(division.parts);
    return offset - std::floor(offset / grid + 0.5F) * grid;
}

// How far a note is from where it was meant. Each division has its say, as likely as it is.
struct Guess {
    float distance = 0;
    float variance = 0;
};
Guess GuessDistance(float offset, float expected) {
    float sum = 0, first = 0, second = 0;
    for (const Division& division : kDivisions) {
        const float distance = GetDistance(offset, division);
        const float weight = std::exp(-Squared(distance) / expected - division.rarity);
        sum += weight;
        first += weight * distance;
        second += weight * Squared(distance);
    }
    const float mean = first / sum;
    return {mean, std::max(second / sum - Squared(mean), 0.0F)};
}

} // namespace

TempoFollower::TempoFollower(const Music& music, int flexibility, int speed)
    : music_(music),
      flexibility_(std::clamp(flexibility, 0, static_cast<int>(std::size(kLimits)) - 1)),
      startSpeed_(speed), speed_(speed), playerSpeed_(static_cast<float>(speed)) {
    constexpr float kFirstNote = 6; // units
    doubt_ = {Squared(kFirstNote), 0, Squared(kLimits[flexibility_].unknown)};
}

// A Kalman filter: fingers are never exact, so a note tells the more, the less is known of where
// the player is, as after a long one.
void TempoFollower::AddOnset(int32_t position) {
    constexpr int32_t kOneChord = 24;
    constexpr float kFingers = 12; // units
    const int32_t passed = lastOnset_ == kNever ? 0 : position - lastOnset_;
    if (lastOnset_ != kNever && passed >= 0 && passed < kOneChord) return;
    lastOnset_ = position;
    if (passed > 0) Wait(static_cast<float>(passed));

    const float expected = doubt_.late + Squared(kFingers);
    const float offset = static_cast<float>(music_.PositionToBar(position).position) - late_;
    const Guess guess = GuessDistance(offset, expected);
    const float lateGain = doubt_.late / expected;
    const float speedGain = doubt_.both / expected;
    late_ += lateGain * guess.distance;
    playerSpeed_ = Limit(playerSpeed_ * (1 - speedGain * guess.distance),
                         static_cast<float>(startSpeed_), kLimits[flexibility_].whole);
    const float known = expected - guess.variance;
    doubt_.late -= lateGain * lateGain * known;
    doubt_.both -= lateGain * speedGain * known;
    doubt_.speed -= speedGain * speedGain * known;
}

void TempoFollower::Wait(float passed) {
    late_ += passed * (static_cast<float>(speed_) / playerSpeed_ - 1);
    doubt_.late += passed * (2 * doubt_.both + passed * doubt_.speed);
    doubt_.both += passed * doubt_.speed;
    doubt_.speed += Squared(kLimits[flexibility_].wander) * passed / kQuarterNote;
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
