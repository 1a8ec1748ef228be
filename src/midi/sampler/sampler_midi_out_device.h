/*
 * Puts the sample player behind the interface of MIDI outputs, passing the work on to a
 * SamplerManager. Notes that come with their sound are sent by that sound, other messages by
 * channel. The test sound calls Prepare first.
 */
#pragma once

#include "midi/sampler/sampler_manager.h"
#include "midi/system/midi_output_device.h"

// The sample player as an output.
class SamplerMIDIOutDevice : public MIDIOutputDevice {
public:
    // Only a reference is kept, so the manager has to outlive the device.
    explicit SamplerMIDIOutDevice(SamplerManager& manager) : manager_(manager) {}

    void Prepare() override { manager_.LoadPlaceholder(); }
    void SendShortMessage(ShortMessage message) override;
    bool WantsNotesWithSound() const override { return true; }
    void SendMessageWithSound(ShortMessage message, const SoundRequest& sound) override;
    void LoadSounds(const std::vector<SoundRequest>& requests) override {
        manager_.LoadSounds(requests);
    }

    bool SilencesItself() const override { return true; }
    void Silence() override { manager_.Silence(); }

    bool PlaysOwnTestSound() const override { return true; }
    void PlayTestSound() override;

private:
    SamplerManager& manager_;
};
