/*
 * Passes messages on only while started, with times in ms since Start.
 */
#include "platform/midi/midi_input.h"

#include "platform/time.h"

void MidiInput::Start() {
    const std::lock_guard lock(mutex_);
    isStarted_ = true;
    startTime_ = timeGetTime();
}

void MidiInput::Stop() {
    const std::lock_guard lock(mutex_);
    isStarted_ = false;
}

void MidiInput::Receive(uint32_t message, std::optional<uint32_t> at) {
    DWORD time = 0;
    {
        const std::lock_guard lock(mutex_);
        if (!isStarted_) return;
        time = at.value_or(timeGetTime() - startTime_);
    }
    // Called with the mutex free, so that the callback may itself call Stop or Start.
    if (callback_) callback_(this, MIM_DATA, instance_, message, time);
}
