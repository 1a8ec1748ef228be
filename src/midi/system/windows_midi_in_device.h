#pragma once

#include "platform/midi.h"
#include "sounds/midi_message.h"

#include <atomic>

class WindowsMIDIInDevice;

// Hears what comes in, on a thread of the driver.
class MIDIInCallback {
public:
    // The time is in milliseconds since the device was started.
    virtual void OnMIDIIn(WindowsMIDIInDevice& device, ShortMessage message, uint32_t time) = 0;

protected:
    ~MIDIInCallback() = default;
};

// An input port of the system. Clocks and signs of life don't get through.
class WindowsMIDIInDevice {
public:
    WindowsMIDIInDevice(unsigned deviceIndex, MIDIInCallback& listener)
        : deviceIndex_(deviceIndex), listener_(listener) {}
    ~WindowsMIDIInDevice(); // waits for a message that is being heard
    WindowsMIDIInDevice(const WindowsMIDIInDevice&) = delete;
    WindowsMIDIInDevice& operator=(const WindowsMIDIInDevice&) = delete;

    unsigned Open(); // answers the system's result

    // Both throw a MIDIException. Start answers the time of the start on the system's clock.
    uint32_t Start();
    void Stop();

    // Some drivers stamp messages wrongly; the editor's own clock is used instead.
    static void SetInternalTimeStamps(bool on) { hasInternalTimeStamps_ = on; }
    static bool HasInternalTimeStamps() { return hasInternalTimeStamps_; }

private:
    static void OnDriverMessage(HMIDIIN input, UINT kind, DWORD_PTR instance, DWORD_PTR message,
                                DWORD_PTR time);

    static inline std::atomic<bool> hasInternalTimeStamps_ = false;

    unsigned deviceIndex_;
    MIDIInCallback& listener_;
    HMIDIIN handle_ = nullptr;
    std::atomic<uint32_t> startTime_ = 0;
};
