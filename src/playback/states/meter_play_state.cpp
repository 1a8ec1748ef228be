/*
 * Keeps the tempo, meter and swing that hold at the place reached on the system stave. Slopes of
 * tempo are applied piecemeal: applied_ marks how far the bar is done, so that ApplyTempoSlopes
 * covers no stretch of it twice, and BeginBar sets it anew.
 */
#include "playback/states/meter_play_state.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/swing_pattern.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

#include <algorithm>

void MeterPlayState::Reset() {
    PlayState::Reset();
    BeginSong();
    meter_ = {};
    markedTempo_ = firstMarkedTempo_ = kFirstTempo;
    applied_ = 0;
}

void MeterPlayState::BeginSong() {
    const StyleId& swing = GetMusic().GetPlaybackData().options.GetSwing();
    SetSwing(GetMusic().GetHouseStyle().SwingPatterns().Find(swing), 0);
    firstMark_.reset();
}

void MeterPlayState::BeginBar(int position) {
    applied_ = position;
    swings_.erase(swings_.begin(), swings_.end() - 1);
}

const SwingPattern* MeterPlayState::GetSwing(int position) const {
    // The first entry is not tested: it holds from the start of the bar, whatever position it had
    // in an earlier one.
    const auto last = std::find_if(swings_.rbegin(), swings_.rend() - 1,
                                   [&](const auto& change) { return change.position <= position; });
    return last->swing;
}

void MeterPlayState::ApplyTempoSlopes(MIDIRenderer& renderer, int position) {
    if (position <= applied_) return;
    for (const auto& effect : GetActiveEffects())
        effect->ApplyOnMeter(*this, renderer, applied_, position);
    applied_ = position;
}

void MeterPlayState::NoteTempoMark(const PlayTime& time, double tempo) {
    if (!firstMark_) firstMark_ = time;
    // Of several marks at the first one's time the last counts; later ones change nothing until
    // BeginSong.
    if (*firstMark_ == time) firstMarkedTempo_ = tempo;
}
