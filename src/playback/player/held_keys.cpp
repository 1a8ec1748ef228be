#include "playback/player/held_keys.h"

int HeldKeys::Follow(const MIDIEvent& event) {
    // Notes that texts order, and keys that switch sounds, are sent as they are.
    if (event.kind != EventKind::Channel || !event.isExpressive) return 1;

    const int number = event.message >> 8 & 0x7f;
    const std::pair place(event.staveIndex, number);
    if (!event.IsNoteOff()) {
        Key& key = keys_[place];
        if (key.notes++ == 0) {
            key.noteOff = event;
            key.noteOff.message = PackMessage(kNoteOff | (event.message & 15), number);
        }
        return 1;
    }
    const auto key = keys_.find(place);
    if (key == keys_.end()) return 1;
    ++key->second.waiting;
    if (--key->second.notes > 0) return 0;
    const int count = key->second.waiting;
    keys_.erase(key);
    return count;
}

std::vector<MIDIEvent> HeldKeys::MakeNoteOffs(int32_t time) const {
    std::vector<MIDIEvent> events;
    for (const auto& [place, key] : keys_) {
        events.insert(events.end(), key.notes + key.waiting, key.noteOff);
        for (MIDIEvent& event : events)
            event.time = time;
    }
    return events;
}
