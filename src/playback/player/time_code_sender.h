#pragma once

#include "playback/player/play_output_listener.h"

#include <cstdint>
#include <vector>

// A window that follows the time of the music, such as a film's. Times count 10 microseconds.
class TimeCodeReceiver {
public:
    virtual ~TimeCodeReceiver() = default;
    virtual void OnPlayStarted(int64_t time) = 0;
    virtual void OnTimeCode(int64_t time, bool isLate) = 0;
    virtual void OnRunning(bool isRunning) = 0;
    virtual void OnSpeedFactor(float factor) = 0;
};

// Hands the time of the music to those who follow it.
class TimeCodeSender {
public:
    void AddReceiver(TimeCodeReceiver& receiver); // once, however often it is added
    void RemoveReceiver(TimeCodeReceiver& receiver);

    void PlayStarted(int64_t time);
    void TimeCode(int64_t time, bool isLate);
    void PlayerStateChanged(PlayerState state);
    void SpeedChanged(float factor);

private:
    std::vector<TimeCodeReceiver*> receivers_;
    int64_t lastTime_ = 0;
};
