#pragma once

#include "core/text/utf16_string.h"
#include "score/playback/midi_patch.h"

#include <cstdint>
#include <vector>

// A MIDI message that a text orders behind a tilde: "~C64,127" sends 127 to controller 64.
struct TextMessage {
    enum class Kind {
        ChannelPressure, // A
        PitchBend,       // B: low and high 7 bits
        Controller,      // C
        Data,            // D
        NoteOn,          // N: key, velocity
        NoteOff,         // O: key, and the speed of its release
        Program,         // P counts from 0, p from 1
        SystemExclusive, // S
        Tempo,           // T
        RawData,         // X
        KeyPressure,     // a: key, pressure
    };

    Kind kind = Kind::Controller;
    int first = 0;
    int second = -1;   // -1: not given
    MIDIPatch patch{}; // of a program; without one the program is the channel's own bank's
    std::vector<uint8_t> bytes{};

    // As it can be typed; empty when there is nothing to send.
    String ToText() const;
};

// Everything from the first tilde on is read for messages. What is out of range or incomplete is
// left out.
std::vector<TextMessage> ReadTextMessages(const String& text);
