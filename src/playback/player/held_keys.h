#pragma once

#include "sounds/midi_event.h"

#include <vector>

// The keys that written notes hold down as events go out in order, and the channels that are bent.
class HeldKeys {
public:
    void Follow(const MIDIEvent& event);
    // For playing that goes on elsewhere.
    std::vector<MIDIEvent> MakeNoteOffs(int32_t time) const;

private:
    std::vector<MIDIEvent> down_; // the note-offs that are still to come
    std::vector<MIDIEvent> bent_; // the same of bends
};
