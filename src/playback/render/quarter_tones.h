#pragma once

#include "sounds/midi_event.h"

#include <map>
#include <vector>

// Keys are semitones. A quarter tone is the key below it, bent, and with it all that sounds on its
// channel: where other notes sound there, it stays as it is. Glissandi bend their notes themselves.
class QuarterTones {
public:
    // Sends bends ahead of the notes that come before the time. All of them have to be there.
    void Bend(std::vector<MIDIEvent>& events, int32_t until);

private:
    struct Key {
        int key;
        bool isQuarterTone;
        bool isPedalled = false; // let go, but the pedal holds it
    };
    struct Channel {
        bool isBent = false;
        bool isGliding = false;
        bool hasPedal = false;
        bool setsBendRange = false;
        std::vector<Key> keys;
    };
    static void Follow(const MIDIEvent& event, Channel& channel);
    static bool SoundsAlone(const std::vector<MIDIEvent>& events, size_t note,
                            const Channel& channel);

    std::map<std::pair<int, int>, Channel> channels_; // by port and number
    int32_t done_ = INT32_MIN;                        // the events before it, and note-offs there
};
