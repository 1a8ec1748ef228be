#include "playback/player/held_keys.h"

#include <algorithm>

std::vector<MIDIEvent> HeldKeys::Follow(const MIDIEvent& event, bool isSilent) {
    // Notes that texts order, and keys that switch sounds, are sent as they are.
    if (event.kind != EventKind::Channel || !event.isExpressive) return {event};

    const int channel = event.message & 15;
    const int number = event.message >> 8 & 0x7f;
    const std::tuple place(event.port, channel, number);
    if (!event.IsNoteOff()) {
        if (isSilent) return {event};
        MIDIEvent noteOff = event;
        noteOff.message = PackMessage(kNoteOff | channel, number);
        keys_[place].down.push_back(std::move(noteOff));
        return {event};
    }
    const auto found = keys_.find(place);
    if (found == keys_.end()) return {event};
    Key& key = found->second;
    const auto own = std::ranges::find(key.down, event.staveIndex, &MIDIEvent::staveIndex);
    if (own == key.down.end()) return {event};
    key.down.erase(own);
    key.waiting.push_back(event);
    if (!key.down.empty()) return {};
    std::vector<MIDIEvent> noteOffs = std::move(key.waiting);
    keys_.erase(found);
    return noteOffs;
}

std::vector<MIDIEvent> HeldKeys::MakeNoteOffs(int32_t time) const {
    std::vector<MIDIEvent> events;
    for (const auto& [place, key] : keys_) {
        events.insert(events.end(), key.waiting.begin(), key.waiting.end());
        events.insert(events.end(), key.down.begin(), key.down.end());
    }
    for (MIDIEvent& event : events)
        event.time = time;
    return events;
}
