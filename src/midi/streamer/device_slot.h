#pragma once

#include "midi/streamer/playback_clock.h"
#include "midi/streamer/shared_keys.h"
#include "midi/system/midi_output_device.h"

#include <array>
#include <memory>
#include <vector>

// Which messages a score may use to choose sounds.
struct SoundChangeOptions {
    bool sendsBankHigh = true;
    bool sendsBankLow = true;
    bool sendsPrograms = true;
};

// An output with its device, when that is open, and with what its channels were told.
class DeviceSlot {
public:
    static constexpr int kChannels = 16;

    std::unique_ptr<MIDIOutputDevice> device;
    StreamTime delay = 0; // after which it sounds together with the slowest device

    // Remembers what the message tells its channel. False: the channel knows it, or the score
    // doesn't want it said.
    bool Accepts(ShortMessage message, const SoundChangeOptions& options);
    void ForgetPrograms(); // so that the next notes choose theirs
    void ForgetSounds();   // the same, and pedals are up

    int GetVolume(int channel) const { return channels_[channel].volume; }
    int GetPedal(int channel) const { return channels_[channel].pedal; } // 0 when it is up

    SharedKeys keys;
    void CountNote(ShortMessage message); // on or off, as it is sent
    void ForgetNotes();
    std::vector<ShortMessage> EndNotes(int channel); // a note-off for every note-on

private:
    struct Channel {
        static constexpr int kUnknown = -1;
        int bankHigh = kUnknown, bankLow = kUnknown, program = kUnknown;
        int volume = 100, pedal = 0;
        std::array<uint8_t, 128> heldNotes{}; // how often each key is down
    };
    std::array<Channel, kChannels> channels_;
};
