#pragma once

#include "sounds/midi_message.h"

#include <cstdint>
#include <span>
#include <vector>

// One opened device that music is sent to. This base is a silent one. Sending throws an
// InterruptMIDIException when the device fails.
class MIDIOutputDevice {
public:
    virtual ~MIDIOutputDevice() = default;

    virtual void Start() {}           // music is about to be played
    virtual void AfterStartDelay() {} // and the time that the device asked for has passed
    virtual int GetStartDelay() const { return 0; } // ms

    virtual void SendShortMessage(ShortMessage) {}
    // To devices that find a note's sound by what is asked for, not by its channel.
    virtual bool WantsNotesWithSound() const { return false; }
    virtual void SendMessageWithSound(ShortMessage, const SoundRequest&) {}
    virtual void LoadSounds(const std::vector<SoundRequest>&) {}
    virtual bool AcceptsSoundChanges() const { return true; }
    // Without the leading 0xF0; a part goes on with a message that was sent before.
    virtual void SendSysEx(std::span<const uint8_t>, bool /*isPart*/) {}

    // True: Silence ends all notes. Other devices are sent the messages for that.
    virtual bool SilencesItself() const { return false; }
    virtual void Silence() {}

    // For the user's test of the device. True: PlayTestSound plays it all.
    virtual bool PlaysOwnTestSound() const { return false; }
    virtual void PlayTestSound() {}
    virtual void Prepare() {}
    virtual int GetTestTail() const { return 0; } // ms until the last note has ended

    // How long after a message its sound is heard, in ms.
    void SetLatency(int latency) { latency_ = latency; }
    int GetLatency() const { return latency_; }

private:
    int latency_ = 0;
};
