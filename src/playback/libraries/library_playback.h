#pragma once

#include "playback/libraries/playback_overlay.h"
#include "playback/libraries/vellomar_sounds_playback_manager.h"

#include <memory>

class PlayOutput;

// The sample libraries that scores can be played with.
class LibraryPlayback {
public:
    LibraryPlayback();

    // What the libraries of a score's staves are to be told while the order is played.
    PlaybackOverlay Prepare(const Music& music, const StaveOutputs& outputs,
                            const PerformanceOrder& order) const;
    // Brings their instruments back to ordinary playing.
    void Finish(const Music& music, const StaveOutputs& outputs, PlayOutput& output) const;

private:
    std::vector<std::unique_ptr<VellomarSoundsPlaybackManager>> managers_;
};
