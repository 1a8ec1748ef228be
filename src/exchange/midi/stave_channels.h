#pragma once

#include "sounds/midi_message.h"

#include <vector>

class Music;

// The channels that staves have in a MIDI file. Both hands of a piano play on one channel, so that
// they share its pedal. In a file each has its own as long as there are free ones: so whoever reads
// it knows what belongs to which hand.
class StaveChannels {
public:
    explicit StaveChannels(const Music& music);

    // Where a message of a stave goes: a note to the stave's own channel, others to those of all
    // staves that share the one they are for.
    std::vector<ShortMessage> Distribute(int stave, ShortMessage message) const;

private:
    struct Entry {
        const void* instrument;
        int played; // channel
        int written;
    };
    std::vector<Entry> staves_;
};
