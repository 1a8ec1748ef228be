#pragma once

#include "sounds/midi_message.h"

#include <cstdint>

// A message that somebody has just played.
struct MIDIInEvent {
    int32_t time = 0; // ms since the input was opened
    ShortMessage message = 0;

    int GetStatus() const { return message & 0xf0; }
    int GetChannel() const { return message & 15; }
    int GetKey() const { return message >> 8 & 0x7f; } // or the number of a controller
    int GetVelocity() const { return message >> 16 & 0x7f; }
    bool IsNoteOn() const { return GetStatus() == kNoteOn && GetVelocity() > 0; }
    bool IsNoteOff() const {
        return GetStatus() == kNoteOff || (GetStatus() == kNoteOn && GetVelocity() == 0);
    }
};
