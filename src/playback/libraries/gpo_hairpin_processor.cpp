#include "playback/libraries/gpo_hairpin_processor.h"

#include "playback/libraries/gpo_text_processor.h"
#include "playback/libraries/stave_sound_state.h"
#include "score/bar.h"
#include "score/lines/hairpin.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>
#include <cmath>

namespace {

using Levels = GPOTextProcessor::Levels;

int FindEndLevel(const Hairpin& hairpin, int start) {
    constexpr double perVolume = 1.27;
    constexpr int highest = 127;
    const int value = hairpin.IsDelta() ? hairpin.GetDeltaVolume() : hairpin.GetFinalVolume();
    const int level = static_cast<int>(std::lround(value * perVolume));
    if (!hairpin.IsDelta()) return std::clamp(level, 0, highest);
    return std::clamp(hairpin.IsCrescendo() ? start + level : start - level, 0, highest);
}

// The first dynamic where a hairpin ends, or up to a crotchet later.
std::optional<Levels> FindTarget(int32_t end, const StaveSoundState& state,
                                 const GPOPlaybackSettings& settings) {
    const PlayedTimes& times = state.GetTimes();
    const int32_t from = end - 1;
    const int32_t until = end + kQuarterNote;
    for (int playedBar = times.Locate(from, PlayedTimes::Edge::Start).playedBar;
         playedBar < times.GetOrder().GetCount() && times.GetStart(playedBar) <= until;
         ++playedBar) {
        const Bar* const bar = state.GetBarAt(playedBar);
        if (!bar) continue;
        for (const Item* item : bar->Items()) {
            const int32_t tick = ResolveBarPosition(item->Position(), times.GetBarStart(playedBar),
                                                    bar->GetLength());
            if (tick < from || !times.GetOrder()[playedBar].Covers(item->Position())) continue;
            if (tick > until) break;
            if (const auto levels = GPOTextProcessor::FindDynamic(*item, state, settings))
                return levels;
        }
    }
    return std::nullopt;
}

} // namespace

void GPOHairpinProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    if (item.TypeId() != TypeCode::CrescendoLine && item.TypeId() != TypeCode::DiminuendoLine)
        return;
    const auto& hairpin = static_cast<const Hairpin&>(item);
    if (state.GetVolumeType() == VolumeType::Velocity || hairpin.GetDuration() <= 0) return;

    const int32_t start = state.GetTick(item);
    const int volume = state.GetVolume();
    const auto target = FindTarget(start + hairpin.GetDuration(), state, settings_);
    const bool isLedTo =
        target && (hairpin.IsCrescendo() ? target->volume > volume : target->volume < volume);
    if (hairpin.IsToSilence()) { // and as loud as before afterwards
        if (!state.IsSustained()) return;
        state.AddVolumeRamp(volume, 0, start, hairpin.GetDuration());
        return state.AddVolume(volume, start + hairpin.GetDuration());
    }
    if (hairpin.IsFromSilence()) {
        const Levels reached = target.value_or(Levels{volume, state.GetAttack()});
        if (state.IsSustained())
            state.AddVolumeRamp(0, reached.volume, start, hairpin.GetDuration());
        return state.SetLevels(reached.volume, reached.attack);
    }
    const Levels end =
        isLedTo ? *target
                : Levels{FindEndLevel(hairpin, volume), FindEndLevel(hairpin, state.GetAttack())};
    if (state.IsSustained()) state.AddVolumeRamp(volume, end.volume, start, hairpin.GetDuration());
    state.SetLevels(end.volume, end.attack);
}
