#pragma once

#include <cstdint>

class Music;

// Lets playback follow somebody who plays along, in speed and in time: whoever comes late is waited
// for. Speeds are in per cent, positions those of the whole score as it is played.
class TempoFollower {
public:
    // Flexibility 0 keeps the speed, 3 follows a player anywhere.
    TempoFollower(const Music& music, int flexibility, int speed);

    void AddOnset(int32_t position);
    // By how much the player is behind the playback, which takes its time to follow.
    int32_t GetLateness() const;
    // The speed from that position on.
    int Follow(int32_t position, int speed);

private:
    static constexpr int32_t kNever = INT32_MIN / 2;

    // Variances, and the covariance of both: of units, and of the part by which the speed is off.
    struct Doubt {
        float late = 0;
        float both = 0;
        float speed = 0;
    };
    void Wait(float passed);

    const Music& music_;
    int flexibility_;
    int startSpeed_;
    int speed_; // of playback
    int32_t lastChange_ = kNever;
    int32_t lastOnset_ = kNever;
    float playerSpeed_;
    float late_ = 0; // by how much the player is behind the playback
    Doubt doubt_;
};
