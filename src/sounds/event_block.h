#pragma once

#include "sounds/midi_event.h"

#include <vector>

// A stretch of timed events on its way from the player to the output. The player owns the blocks
// and fills them; the output reads one from its submission until it reports the block as played.
class EventBlock {
public:
    // What the player knows a block by.
    struct Label {
        int32_t playedBar = 0;
        int32_t number = 0; // since the start of the playing
        int32_t slot = 0;   // in the player's ring
    };

    struct Record {
        int32_t delta = 0; // ticks since the record before
        EventKind kind = EventKind::Channel;
        MetaType metaType = MetaType::None;
        ShortMessage message = 0;
        int64_t value = 0; // of a meta event; the length of a beat in ticks for a time signature
        int32_t dataStart = 0; // of system-exclusive bytes
        int32_t dataLength = 0;
        int32_t port = 0;
        int32_t staveIndex = 0;
        int32_t playedBar = 0;
        int16_t bar = 0;
        int16_t position = 0;
        int16_t duration = 0;
        bool isWritten = false; // a note of the music, not one that switches a sound
        MIDIPatch patch;

        SoundRequest GetSound() const {
            return {static_cast<int32_t>(message & 15), staveIndex, patch};
        }
    };

    Label label;

    // False, and nothing is stored, for events that are of no use to an output.
    bool AppendEvent(const MIDIEvent& event, int32_t delta);
    void Clear();

    bool IsEmpty() const { return records_.empty(); }
    // The record that is to be played next; null when all have been.
    const Record* GetCurrent() const {
        return cursor_ < records_.size() ? &records_[cursor_] : nullptr;
    }
    void MoveOn() { ++cursor_; }
    const uint8_t* GetData(const Record& record) const { return data_.data() + record.dataStart; }

private:
    std::vector<Record> records_;
    std::vector<uint8_t> data_;
    size_t cursor_ = 0;
};
