#pragma once

#include "sounds/midi_event.h"

#include <map>
#include <utility>
#include <vector>

// The keys that are down as events go out in order. Devices let go of a key with the first
// note-off, so where several notes of a stave share one, such as two voices in unison, all their
// note-offs wait for the last.
class HeldKeys {
public:
    // How many times the event has to be sent: note-offs can wait, and go out together.
    int Follow(const MIDIEvent& event);
    // Note-offs for all that is down, for playing that goes on elsewhere.
    std::vector<MIDIEvent> MakeNoteOffs(int32_t time) const;

private:
    struct Key {
        MIDIEvent noteOff;
        int notes = 0;
        int waiting = 0; // note-offs
    };
    std::map<std::pair<int, int>, Key> keys_; // by stave and key
};
