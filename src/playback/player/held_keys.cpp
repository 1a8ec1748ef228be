/*
 * Keeps what would have to be sent if the music broke off now: a note-off for each written note
 * that is still down, and a centred bend for each bent channel. Follow must see the events in
 * playing order; MakeNoteOffs copies both lists, gives them one time and leaves them as they are.
 */
#include "playback/player/held_keys.h"

#include <algorithm>

void HeldKeys::Follow(const MIDIEvent& event) {
    if (event.kind == EventKind::Channel && (event.message & 0xf0) == kPitchBend) {
        // 0 and 64 are the low and high seven bits of 64 * 128 = 8192, the middle of the bend's
        // 14-bit range.
        const ShortMessage centre = PackMessage(kPitchBend | (event.message & 15), 0, 64);
        // Dropping the old entry first leaves at most one for a channel of a port.
        std::erase_if(bent_, [&](const MIDIEvent& other) {
            return other.message == centre && other.port == event.port;
        });
        if (event.message == centre) return;
        bent_.push_back(event);
        bent_.back().message = centre;
        return;
    }
    // Notes that texts order, and keys that switch sounds, are none of the music's.
    if (event.kind != EventKind::Channel || !event.isExpressive) return;
    MIDIEvent noteOff = event;
    noteOff.message = PackMessage(kNoteOff | (event.message & 15), event.message >> 8 & 0x7f);
    if (!event.IsNoteOff()) {
        down_.push_back(std::move(noteOff));
        return;
    }
    const auto own = std::ranges::find_if(down_, [&](const MIDIEvent& other) {
        return other.message == noteOff.message && other.staveIndex == event.staveIndex &&
               other.port == event.port;
    });
    // One note-off takes away one entry, as a key can be held down twice.
    if (own != down_.end()) down_.erase(own);
}

std::vector<MIDIEvent> HeldKeys::MakeNoteOffs(int32_t time) const {
    std::vector<MIDIEvent> events = down_;
    events.insert(events.end(), bent_.begin(), bent_.end());
    for (MIDIEvent& event : events)
        event.time = time;
    return events;
}
