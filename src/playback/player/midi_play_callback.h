#pragma once

#include "playback/order/play_position.h"
#include "playback/player/play_output_listener.h"

// Hears what the player does: the transport, the mixer, the playback line. All on the thread of the
// windows.
class MIDIPlayCallback {
public:
    virtual ~MIDIPlayCallback() = default;

    virtual void OnPlayStateChanged(PlayerState /*before*/, PlayerState /*now*/) {}
    virtual void OnPlayPosition(const PlayPosition& /*place*/, bool /*isLate*/) {}
    virtual void OnPlayTime(int64_t /*time*/) {} // on the score's clock, in 10 microseconds
    virtual void OnTempoChanged(int /*beatsPerMinute*/) {}
    virtual void OnSpeedChanged(int /*percent*/) {}
    virtual void OnStaveLevel(int /*staveIndex*/, int /*level*/) {} // 0 to 127
};
