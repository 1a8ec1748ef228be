/*
 * Follows hairpins and words such as "cresc." on staves whose volume is not sent as velocity. Each
 * one looks ahead in the written music for a dynamic to reach, draws a volume ramp if the sound is
 * sustained, and in most cases stores the levels reached in the stave's state. The next item
 * starts from those levels, so items have to come in playing order.
 */
#include "playback/libraries/gpo_hairpin_processor.h"

#include "playback/items/next_dynamic.h"
#include "playback/libraries/gpo_text_processor.h"
#include "playback/libraries/stave_sound_state.h"
#include "playback/words/played_text.h"
#include "score/bars/bar.h"
#include "score/lines/hairpin.h"
#include "score/playback/volume_slope.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>
#include <cmath>

namespace {

using Levels = GPOTextProcessor::Levels;

// Scales volumes by 1.27, so that 100 becomes 127. A delta moves the start level, while a final
// volume replaces it. From 80, a crescendo with a delta of 20 adds 25 and ends at 105.
int FindEndLevel(const Hairpin& hairpin, int start) {
    constexpr double perVolume = 1.27;
    constexpr int highest = 127;
    const int value = hairpin.IsDelta() ? hairpin.GetDeltaVolume() : hairpin.GetFinalVolume();
    const int level = static_cast<int>(std::lround(value * perVolume));
    if (!hairpin.IsDelta()) return std::clamp(level, 0, highest);
    return std::clamp(hairpin.IsCrescendo() ? start + level : start - level, 0, highest);
}

struct Goal {
    int distance; // ticks
    Levels levels;
};

// The first dynamic so far behind an item, as the music is written: a repeat doesn't change it.
std::optional<Goal> FindGoal(const Item& item, int nearest, int furthest,
                             const StaveSoundState& state, const GPOPlaybackSettings& settings) {
    const StaveBase& stave = item.GetBar()->GetStave();
    const int32_t start = item.GetStart();
    for (int i = item.GetBar()->GetIndex(); const Bar* const bar = stave.GetBarAt(i); ++i) {
        // Relies on bars and items being in order of time: the first one beyond the range ends the
        // search.
        if (bar->GetStartPosition() - start > furthest) break;
        for (const Item* const next : bar->Items()) {
            const int distance = next->GetStart() - start;
            if (distance < nearest) continue;
            if (distance > furthest) break;
            if (const auto levels = GPOTextProcessor::FindDynamic(*next, state, settings))
                return Goal{distance, *levels};
        }
    }
    return std::nullopt;
}

// No further than the music goes on: a repeat begins anew.
void Swell(int from, int to, int32_t start, int length, StaveSoundState& state) {
    if (!state.IsSustained()) return;
    const int room = state.GetTimes().GetNextJump(state.GetPlayedBar()) - start;
    // A ramp cut short keeps its slope: 40 to 80 over 1024 ticks, with room for 512, stops at 60.
    if (room < length) to = from + (to - from) * room / length;
    state.AddVolumeRamp(from, to, start, std::min(length, room));
}

} // namespace

void GPOHairpinProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    if (state.GetVolumeType() == VolumeType::Velocity) return;
    if (const auto* hairpin = As<Hairpin>(item))
        FollowHairpin(*hairpin, state);
    else if (item.TypeId() == TypeCode::Text)
        FollowWord(static_cast<const Text&>(item), state);
}

void GPOHairpinProcessor::FollowWord(const Text& text, StaveSoundState& state) const {
    constexpr int longest = 32 * kWholeNote;
    if (!IsPlayed(text) || text.IsChordSymbol()) return;
    if (FindVolumeSlope(text.GetStyledString().GetPlainText(PartSelection())) == 0) return;
    // A dynamic at the word's own tick is where the change starts, not where it leads, so the
    // search begins one tick later.
    const auto goal = FindGoal(text, 1, FindNextSlope(text, longest), state, settings_);
    if (!goal) return;
    Swell(state.GetVolume(), goal->levels.volume, state.GetTick(text), goal->distance, state);
    state.SetLevels(goal->levels.volume, goal->levels.attack);
}

void GPOHairpinProcessor::FollowHairpin(const Hairpin& hairpin, StaveSoundState& state) const {
    const int length = hairpin.GetDuration();
    if (length <= 0) return;

    const int32_t start = state.GetTick(hairpin);
    const int volume = state.GetVolume();
    // The goal may stand from one tick before the hairpin's end to a quarter note after it.
    const auto goal = FindGoal(hairpin, length - 1, length + kQuarterNote, state, settings_);
    if (hairpin.IsToSilence()) { // and as loud as before afterwards
        Swell(volume, 0, start, length, state);
        // The stored levels are left alone here, so only the sounding volume has to be put back.
        if (state.IsSustained()) state.AddVolume(volume, start + length);
        return;
    }
    if (hairpin.IsFromSilence()) {
        const Levels reached = goal ? goal->levels : Levels{volume, state.GetAttack()};
        Swell(0, reached.volume, start, length, state);
        return state.SetLevels(reached.volume, reached.attack);
    }
    // A dynamic that contradicts the hairpin is not its goal: a crescendo from 80 with a 60 behind
    // it ends at a level from FindEndLevel instead.
    const bool isLedTo = goal && (hairpin.IsCrescendo() ? goal->levels.volume > volume
                                                        : goal->levels.volume < volume);
    // Without a goal, volume and attack each move from their own start. A final volume makes both
    // equal.
    const Levels end =
        isLedTo ? goal->levels
                : Levels{FindEndLevel(hairpin, volume), FindEndLevel(hairpin, state.GetAttack())};
    Swell(volume, end.volume, start, length, state);
    state.SetLevels(end.volume, end.attack);
}
