#pragma once

#include "sounds/midi_event.h"

#include <map>
#include <vector>

// Keys are semitones. A quarter tone is the key below it, bent, and with it all that sounds on its
// channel: where other notes sound there, it stays as it is.
class QuarterTones {
public:
    // Sends bends ahead of the notes that come before the time. All of them have to be there.
    void Bend(std::vector<MIDIEvent>& events, int32_t until);

private:
    struct Channel {
        bool isBent = false;
        std::vector<std::pair<int, bool>> keys; // that are down, and whether they are quarter tones
    };
    void Follow(const MIDIEvent& event, Channel& channel) const;

    std::map<std::pair<int, int>, Channel> channels_; // by port and number
    int32_t done_ = INT32_MIN;                        // the events before it, and note-offs there
};
