#include "playback/states/meter_play_state.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/swing_pattern.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

void MeterPlayState::Reset() {
    PlayState::Reset();
    BeginSong();
    meter_ = {};
    markedTempo_ = firstMarkedTempo_ = kFirstTempo;
    applied_ = 0;
}

void MeterPlayState::BeginSong() {
    const StyleId& swing = GetMusic().GetPlaybackData().options.GetSwing();
    swing_ = GetMusic().GetHouseStyle().SwingPatterns().Find(swing);
    firstMark_.reset();
}

void MeterPlayState::ApplyTempoSlopes(MIDIRenderer& renderer, int position) {
    if (position <= applied_) return;
    for (const auto& effect : GetActiveEffects())
        effect->ApplyOnMeter(*this, renderer, applied_, position);
    applied_ = position;
}

void MeterPlayState::NoteTempoMark(const PlayTime& time, double tempo) {
    if (!firstMark_) firstMark_ = time;
    if (*firstMark_ == time) firstMarkedTempo_ = tempo;
}
