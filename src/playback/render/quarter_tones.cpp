#include "playback/render/quarter_tones.h"

#include <algorithm>

namespace {

constexpr int kCentre = 64;      // the high byte of a bend
constexpr int kQuarterTone = 16; // so much more, of a range of two semitones

// Keys that switch the sound of a library are no notes.
bool IsNoteOn(const MIDIEvent& event) {
    return event.isExpressive && event.kind == EventKind::Channel &&
           (event.message & 0xf0) == kNoteOn && !event.IsNoteOff();
}

int ChannelOf(const MIDIEvent& event) {
    return static_cast<int>(event.message & 15);
}

} // namespace

void QuarterTones::Follow(const MIDIEvent& event, Channel& channel) const {
    const int key = static_cast<int>(event.message >> 8 & 0x7f);
    if (IsNoteOn(event)) {
        channel.keys.emplace_back(key, event.isQuarterTone);
    } else if (event.IsNoteOff()) {
        const auto down = std::ranges::find(channel.keys, key, &std::pair<int, bool>::first);
        if (down != channel.keys.end()) channel.keys.erase(down);
    } else if ((event.message & 0xf0) == kPitchBend) {
        channel.isBent = false; // a glissando, which ends without
    }
}

void QuarterTones::Bend(std::vector<MIDIEvent>& events, int32_t until) {
    const auto isBefore = [](const MIDIEvent& event, int32_t time) {
        return event.time < time || (event.time == time && event.IsNoteOff());
    };
    size_t next = std::ranges::partition_point(
                      events, [&](const auto& event) { return isBefore(event, done_); }) -
                  events.begin();
    for (; next < events.size() && isBefore(events[next], until); ++next) {
        if (events[next].kind != EventKind::Channel) continue;
        Channel& channel = channels_[{events[next].port, ChannelOf(events[next])}];
        if (IsNoteOn(events[next])) {
            // All that begin together count.
            bool isMixed = false;
            const bool isBent = events[next].isQuarterTone;
            for (size_t i = next; i < events.size() && events[i].time == events[next].time; ++i)
                isMixed |= IsNoteOn(events[i]) && events[i].port == events[next].port &&
                           ChannelOf(events[i]) == ChannelOf(events[next]) &&
                           events[i].isQuarterTone != isBent;
            isMixed |= std::ranges::count(channel.keys, !isBent, &std::pair<int, bool>::second) > 0;
            if (!isMixed && isBent != channel.isBent) {
                MIDIEvent bend = events[next];
                bend.message = PackMessage(kPitchBend | ChannelOf(bend), 0,
                                           kCentre + (isBent ? kQuarterTone : 0));
                bend.isExpressive = false;
                bend.duration = 0;
                channel.isBent = isBent;
                events.insert(events.begin() + static_cast<ptrdiff_t>(next), std::move(bend));
                ++next;
            }
        }
        Follow(events[next], channel);
    }
    done_ = until;
}
