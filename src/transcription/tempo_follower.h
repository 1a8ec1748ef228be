#pragma once

#include <cstdint>

class Music;

// Lets playback follow somebody who plays along: faster when notes come early, slower when they
// come late. Speeds are in per cent.
class TempoFollower {
public:
    // Flexibility 0 keeps the speed, 3 follows a player anywhere.
    TempoFollower(const Music& music, int flexibility, int speed);

    void AddOnset(int32_t position);
    // The speed from that position on.
    int Follow(int32_t position, int speed);

private:
    const Music& music_;
    int flexibility_;
    int startSpeed_;
    int32_t lastChange_ = 0;
    int64_t offsets_ = 0; // how late notes came, weighted
    int64_t weights_ = 0;
};
