#include "playback/states/meter_play_state.h"

void MeterPlayState::Reset() {
    PlayState::Reset();
    meter_ = {};
}
