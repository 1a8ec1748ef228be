#pragma once

#include "sounds/midi_event.h"

#include <map>
#include <tuple>
#include <vector>

// The keys that are down as events go out in order. Devices let go of a key with the first
// note-off, so where several notes of a channel share one, such as two voices or two hands in
// unison, all their note-offs wait for the last.
class HeldKeys {
public:
    // What has to be sent now that the event has come: note-offs can wait, and go out together.
    // Notes of staves that are silent keep no key down.
    std::vector<MIDIEvent> Follow(const MIDIEvent& event, bool isSilent);
    // Note-offs for all that is down, for playing that goes on elsewhere.
    std::vector<MIDIEvent> MakeNoteOffs(int32_t time) const;

private:
    // Each note-off belongs to its stave, which can be muted.
    struct Key {
        std::vector<MIDIEvent> down; // the note-offs that are still to come
        std::vector<MIDIEvent> waiting;
    };
    std::map<std::tuple<int, int, int>, Key> keys_; // by output, channel and key
};
