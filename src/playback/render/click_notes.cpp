/*
 * Steps through the beats or groups of a meter and adds a short note for each click, the accented
 * ones with the high sound.
 */
#include "playback/render/click_notes.h"

#include "playback/render/midi_renderer.h"
#include "score/instruments/stave_channel.h"
#include "score/signatures/meter.h"
#include "sounds/drum_notes.h"

#include <algorithm>

namespace {

constexpr int kBeatVelocity = 100;
constexpr int kOffbeatVelocity = 60;
constexpr uint8_t kHighKey = 64; // where the drum notes lack the sounds
constexpr uint8_t kLowKey = 66;

// Pitches count quarter tones, so key 64 becomes 128. A sound set in the score is used as it is,
// without doubling.
uint8_t FindPitch(int sound, const String& drum, uint8_t otherwise) {
    if (sound != ClickMIDIData::kUsualSound) return static_cast<uint8_t>(sound);
    return static_cast<uint8_t>(2 * FindDrumKey(GetDefaultDrumNotes(), drum).value_or(otherwise));
}

} // namespace

void RenderClicks(const ClickSpan& span, const Meter& meter, const ClickMIDIData& data,
                  MIDIRenderer& renderer) {
    const ClickStyle& style = renderer.GetClickStyle();
    const uint8_t high = FindPitch(data.GetAccentSound(), style.highSound, kHighKey);
    const uint8_t low = FindPitch(data.GetPlainSound(), style.lowSound, kLowKey);
    // At least 2, so that half a unit is still a tick long and the loops below move on.
    const int unit = std::max(meter.GetUnitLength(), 2);
    const int start = span.start + span.upbeat;
    const int end = span.end + span.upbeat;
    const int bar = std::max(span.bar + span.upbeat, 1);
    const auto click = [&](uint8_t pitch, int velocity, int at) {
        const int position = at - span.upbeat;
        // Drops clicks that fall into the missing part of a short bar.
        if (position < 0) return;
        renderer.AddTimedNote({.pitch = pitch,
                               .velocity = velocity,
                               .start = position,
                               .end = std::min(position + unit / 2, span.end)});
    };

    int group = 0;
    int at = 0;
    // Skips whole groups up to the start. With an upbeat of 288, a click at 288 sounds at position
    // 0.
    while (at < start)
        at += std::max(meter.GetGroupLength(group++), unit);
    while (at < end) {
        // With a `bar` of 384, the clicks at 0 and 384 are accented.
        const bool isAccented = at % bar == 0;
        click(isAccented ? high : low, kBeatVelocity, at);
        const int length = style.usesGroups ? meter.GetGroupLength(group) : meter.GetBeatLength();
        const int step = std::max(length, unit);
        // A unit of 48 in a step of 144 gives soft clicks 48 and 96 after the beat.
        if (style.hasOffbeats)
            for (int between = unit; between < step && at + between < end; between += unit)
                click(low, kOffbeatVelocity, at + between);
        at += step;
        ++group;
    }
}
