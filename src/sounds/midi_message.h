#pragma once

#include "score/playback/midi_patch.h"

#include <cstdint>

// A channel message as it leaves: the status byte in bits 0 to 7, then its two data bytes.
using ShortMessage = uint32_t;

constexpr ShortMessage PackMessage(int status, int data1 = 0, int data2 = 0) {
    return (status & 0xff) | (data1 & 0xff) << 8 | (data2 & 0xff) << 16;
}

enum MIDIStatus : uint8_t {
    kNoteOff = 0x80,
    kNoteOn = 0x90, // with velocity 0 a note-off
    kKeyPressure = 0xa0,
    kControlChange = 0xb0,
    kProgramChange = 0xc0,
    kChannelPressure = 0xd0,
    kPitchBend = 0xe0,
};

enum MIDIController : uint8_t {
    kBankHighController = 0,
    kModulationController = 1,
    kVolumeController = 7,
    kPanController = 10,
    kBankLowController = 32,
    kPedalController = 64, // holds notes
    kResetAllControllers = 121,
    kAllNotesOff = 123,
};

// Of a stave whose sound the device itself decides, or whoever played before.
constexpr uint8_t kNoProgram = 255;

// Banks and programs.
constexpr bool ChoosesSound(ShortMessage message) {
    const int status = message & 0xf0;
    const int controller = message >> 8 & 0x7f;
    return status == kProgramChange ||
           (status == kControlChange &&
            (controller == kBankHighController || controller == kBankLowController));
}

// Pedals, and the other switches of a keyboard, act until they come up.
constexpr bool IsPedal(ShortMessage message) {
    constexpr int kLastPedal = 69;
    const int controller = message >> 8 & 0x7f;
    return (message & 0xf0) == kControlChange && controller >= kPedalController &&
           controller <= kLastPedal;
}

// The sound that goes with a note to devices that take notes with their sound.
struct SoundRequest {
    int32_t channel = 0; // 0 to 15
    int32_t staveIndex = 0;
    MIDIPatch patch;

    bool operator==(const SoundRequest&) const = default;
};
