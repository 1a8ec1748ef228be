#pragma once

#include "playback/states/play_state.h"
#include "score/signatures/meter.h"

// Where playing stands on the system stave: what all staves share.
class MeterPlayState : public PlayState {
public:
    using PlayState::PlayState;

    void Reset() override;

    const Meter& GetMeter() const { return meter_; }
    void SetMeter(const Meter& meter) { meter_ = meter; }

private:
    bool Perform(PlayEffect& effect, MIDIRenderer& renderer, bool sounds) override {
        return effect.PerformOnMeter(*this, renderer, sounds);
    }

    Meter meter_;
};
