#pragma once

#include "core/text/text.h"
#include "score/playback/midi_patch.h"

#include <bitset>
#include <cstdint>
#include <optional>

struct MIDIFileEvent;

// What a track or a channel of a MIDI file says about the instrument that plays it. Pitches are in
// quarter tones.
struct ChannelInfo {
    String name;
    int channel = 0; // of its last message
    int port = 0;
    int lowest = 255;
    int highest = 0;
    int noteCount = 0;
    std::optional<MIDIPatch> patch; // its first program
    // The first of each counts.
    std::optional<uint8_t> volume;
    std::optional<uint8_t> pan;
    std::optional<uint8_t> reverb;

    void AddMessage(const MIDIFileEvent& event, int reverbController);
    bool HasNotes() const { return noteCount > 0; }
    int GetMeanPitch() const;
    // False for somebody who keeps holding keys that are more than a tenth apart.
    bool IsForOneHand() const;
    // Whoever asks for no sound gets the first one.
    bool SoundsLike(const ChannelInfo& other) const;
    // Adds the notes of the other one.
    void Join(const ChannelInfo& other);

private:
    bool IsStretched(size_t struck) const;

    MIDIPatch bank_;
    int64_t pitchSum_ = 0;
    std::bitset<128> held_; // keys
    int wideCount_ = 0;     // notes that were struck while a key was held far away
};
