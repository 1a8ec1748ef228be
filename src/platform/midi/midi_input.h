#pragma once

#include "platform/midi/midi_ports.h"

#include <atomic>
#include <mutex>

// An input that is open. Messages reach its owner between Start and Stop.
struct MidiInput {
public:
    MidiInput(MIDIINPROC callback, DWORD_PTR instance) : callback_(callback), instance_(instance) {}

    std::unique_ptr<platform::MidiListener> listener;

    void Start();
    void Stop();
    void Receive(uint32_t message, std::optional<uint32_t> at); // on the port's thread

private:
    const MIDIINPROC callback_;
    const DWORD_PTR instance_;
    std::mutex mutex_;
    bool isStarted_ = false;
    DWORD startTime_ = 0;
};
