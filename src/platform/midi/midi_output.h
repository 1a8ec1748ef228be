#pragma once

#include "platform/midi/midi_ports.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

// An output that is open. Long messages leave on a thread, at the pace of a MIDI cable; what is
// sent meanwhile keeps its place behind them.
struct MidiOutput {
public:
    MidiOutput(UINT number, std::unique_ptr<platform::MidiSender> sender, MIDIOUTPROC callback,
               DWORD_PTR instance);
    ~MidiOutput(); // waits until all has left

    UINT Send(uint32_t message);
    UINT Send(MIDIHDR& message);

private:
    struct Waiting {
        uint32_t message = 0;
        MIDIHDR* header = nullptr; // of a long one
    };
    void Run();
    UINT SendNow(const uint8_t* bytes, size_t size);
    UINT SendNow(uint32_t message);
    void SendParts(MIDIHDR& message);

    const UINT number_;
    const std::unique_ptr<platform::MidiSender> sender_;
    const MIDIOUTPROC callback_;
    const DWORD_PTR instance_;
    std::chrono::steady_clock::time_point cableIsFree_;

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Waiting> waiting_; // the first is on its way
    bool isClosing_ = false;
    std::thread thread_; // begins with the first long message
};
