#pragma once

#include "core/text/utf16_string.h"
#include "midi/system/midi_output_device.h"
#include "platform/midi.h"

// An output port of the system.
class WindowsMIDIOutDevice : public MIDIOutputDevice {
public:
    explicit WindowsMIDIOutDevice(unsigned deviceId) : deviceId_(deviceId) {}
    ~WindowsMIDIOutDevice() override;

    // Answers the system's result. When it fails, the error says why.
    unsigned Open(String& error);

    void SendShortMessage(ShortMessage message) override;
    void SendSysEx(std::span<const uint8_t> data, bool isPart) override;

private:
    unsigned deviceId_;
    HMIDIOUT handle_ = nullptr;
};
