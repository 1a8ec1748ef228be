/*
 * Puts a pitch bend ahead of a note wherever its channel has to change between ordinary tuning and
 * a quarter tone up. Bend goes through the sorted events from where the last call stopped, and
 * Follow keeps, for each port and channel, which keys are down or held by the pedal and how the
 * channel is bent. A change is made only when no key is down; SoundsAlone then looks ahead to
 * decide whether the note can have the bend. Calls have to go forward in time, since that state is
 * not rewound.
 */
#include "playback/render/quarter_tones.h"

#include "playback/render/midi_renderer.h"

#include <algorithm>

namespace {

constexpr int kCentre = 64;      // the high byte of a bend
// The high byte has 64 steps for two semitones up, so 16 of them are half a semitone.
constexpr int kQuarterTone = 16; // so much more, of a range of two semitones

enum Controller { kDataHigh = 6, kSustain = 64, kParameterNumber = 100 };
constexpr int kBendRange = 0; // such a parameter

// Keys that switch the sound of a library are no notes.
bool IsNoteOn(const MIDIEvent& event) {
    return event.isExpressive && event.kind == EventKind::Channel &&
           (event.message & 0xf0) == kNoteOn && !event.IsNoteOff();
}

int ChannelOf(const MIDIEvent& event) {
    return static_cast<int>(event.message & 15);
}

int FirstByte(const MIDIEvent& event) {
    return static_cast<int>(event.message >> 8 & 0x7f);
}

int SecondByte(const MIDIEvent& event) {
    return static_cast<int>(event.message >> 16 & 0x7f);
}

bool IsController(const MIDIEvent& event, Controller controller) {
    return event.kind == EventKind::Channel && (event.message & 0xf0) == kControlChange &&
           FirstByte(event) == controller;
}

bool IsPedalDown(const MIDIEvent& event) {
    constexpr int half = 64;
    return SecondByte(event) >= half;
}

} // namespace

void QuarterTones::Follow(const MIDIEvent& event, Channel& channel) {
    if (IsNoteOn(event)) {
        channel.keys.push_back({FirstByte(event), event.isQuarterTone});
    } else if (event.IsNoteOff()) {
        // Only a key still down can be let go. Of two equal ones the first ends, and a note-off
        // that finds none changes nothing.
        const auto down = std::ranges::find_if(channel.keys, [&](const Key& key) {
            return key.key == FirstByte(event) && !key.isPedalled;
        });
        if (down == channel.keys.end()) return;
        if (channel.hasPedal)
            down->isPedalled = true;
        else
            channel.keys.erase(down);
    } else if (IsController(event, kSustain)) {
        channel.hasPedal = IsPedalDown(event);
        if (!channel.hasPedal) std::erase_if(channel.keys, &Key::isPedalled);
    } else if (IsController(event, kParameterNumber)) {
        channel.setsBendRange = SecondByte(event) == kBendRange;
    } else if (IsController(event, kDataHigh) && channel.setsBendRange) {
        // Any other range means that the bends are a glissando's own, so Bend leaves the channel
        // alone until the ordinary range returns.
        channel.isGliding = SecondByte(event) != MIDIRenderer::kOrdinaryBendRange;
    } else if ((event.message & 0xf0) == kPitchBend) {
        channel.isBent = !channel.isGliding && SecondByte(event) == kCentre + kQuarterTone;
    }
}

// Whether only quarter tones sound on its channel until the note has faded.
bool QuarterTones::SoundsAlone(const std::vector<MIDIEvent>& events, size_t note,
                               const Channel& channel) {
    if (!std::ranges::all_of(channel.keys, &Key::isQuarterTone)) return false;
    const int32_t end = events[note].time + events[note].duration;
    bool hasPedal = channel.hasPedal;
    // While the pedal is down the note rings on past its end: with an end at 480 and the pedal
    // lifted at 960, an ordinary note at 700 still counts.
    for (size_t i = note; i < events.size() && (hasPedal || events[i].time < end); ++i) {
        if (events[i].port != events[note].port || ChannelOf(events[i]) != ChannelOf(events[note]))
            continue;
        if (IsController(events[i], kSustain)) hasPedal = IsPedalDown(events[i]);
        if (IsNoteOn(events[i]) && !events[i].isQuarterTone) return false;
    }
    return true;
}

void QuarterTones::Bend(std::vector<MIDIEvent>& events, int32_t until) {
    // At equal times note-offs come first; the events must be sorted that way for the search below
    // to work.
    const auto isBefore = [](const MIDIEvent& event, int32_t time) {
        return event.time < time || (event.time == time && event.IsNoteOff());
    };
    size_t next = std::ranges::partition_point(
                      events, [&](const auto& event) { return isBefore(event, done_); }) -
                  events.begin();
    for (; next < events.size() && isBefore(events[next], until); ++next) {
        if (events[next].kind != EventKind::Channel) continue;
        Channel& channel = channels_[{events[next].port, ChannelOf(events[next])}];
        const bool isFree =
            !channel.isGliding && std::ranges::all_of(channel.keys, &Key::isPedalled);
        if (IsNoteOn(events[next]) && isFree) {
            const bool isBent = events[next].isQuarterTone && SoundsAlone(events, next, channel);
            if (isBent != channel.isBent) {
                MIDIEvent bend = events[next];
                bend.message = PackMessage(kPitchBend | ChannelOf(bend), 0,
                                           kCentre + (isBent ? kQuarterTone : 0));
                bend.isExpressive = false;
                bend.duration = 0;
                channel.isBent = isBent;
                events.insert(events.begin() + static_cast<ptrdiff_t>(next), std::move(bend));
                // The insertion moved the note one place on. Follow needs the note, as the bend is
                // already entered in isBent.
                ++next;
            }
        }
        Follow(events[next], channel);
    }
    done_ = until;
}
