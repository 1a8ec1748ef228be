/*
 * Passes the start, running time, state and speed of playback straight on to every receiver, in
 * the order in which they were added.
 */
#include "playback/player/time_code_sender.h"

#include <algorithm>

void TimeCodeSender::AddReceiver(TimeCodeReceiver& receiver) {
    // Receivers are told apart by address and are not owned, so each must be removed before it is
    // destroyed.
    if (std::ranges::find(receivers_, &receiver) == receivers_.end())
        receivers_.push_back(&receiver);
}

void TimeCodeSender::RemoveReceiver(TimeCodeReceiver& receiver) {
    std::erase(receivers_, &receiver);
}

void TimeCodeSender::PlayStarted(int64_t time) {
    lastTime_ = time;
    for (TimeCodeReceiver* receiver : receivers_)
        receiver->OnPlayStarted(time);
}

void TimeCodeSender::TimeCode(int64_t time, bool isLate) {
    lastTime_ = time;
    for (TimeCodeReceiver* receiver : receivers_)
        receiver->OnTimeCode(time, isLate);
}

void TimeCodeSender::PlayerStateChanged(PlayerState state) {
    const bool isRunning = state == PlayerState::Playing;
    // States other than playing, stopped and paused are not passed on; receivers keep what they
    // were told last.
    if (!isRunning && state != PlayerState::Stopped && state != PlayerState::Paused) return;
    for (TimeCodeReceiver* receiver : receivers_)
        receiver->OnRunning(isRunning);
}

void TimeCodeSender::SpeedChanged(float factor) {
    for (TimeCodeReceiver* receiver : receivers_)
        receiver->OnSpeedFactor(factor);
}
