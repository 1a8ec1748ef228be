#pragma once

#include "platform/midi/midi_ports.h"

namespace platform {

// The program's own synthesiser as a MIDI device.
class SynthesiserSender : public MidiSender {
public:
    SynthesiserSender();
    UINT Send(const uint8_t* bytes, size_t size) override;

private:
    std::vector<uint8_t> exclusive_; // a message that comes in parts, without its first byte
    bool isExclusive_ = false;
};

} // namespace platform
