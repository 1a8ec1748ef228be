#pragma once

#include "sounds/midi_message.h"

#include <map>
#include <utility>
#include <vector>

// The keys of a device that written notes hold down. A device lets go of a key with the first
// note-off, so where several notes of a channel share one, such as two voices or two hands in
// unison, their note-offs wait for the last.
class SharedKeys {
public:
    void Press(int channel, int key, int stave);
    // Answers how many note-offs have to be sent now. None for a note that was not heard to begin.
    int Release(int channel, int key, int stave);
    std::vector<ShortMessage> ReleaseAll(int stave); // the same for all that it holds
    void Forget(int channel);
    void ForgetAll() { keys_.clear(); }

private:
    struct Key {
        std::vector<int> staves; // that hold it, one for each note
        int waiting = 0;         // note-offs
    };
    std::map<std::pair<int, int>, Key> keys_; // by channel and key
};
