#pragma once

#include "playback/libraries/library_playback.h"
#include "playback/render/midi_renderer.h"

// Every sound that a stave asks of its device when the score is played through: its own, unless the
// music begins with another one, and those that its texts choose. Devices that load their sounds
// have to know them in advance.
class StaveSounds {
public:
    // All of these have to outlive it.
    StaveSounds(const Music& music, const StaveOutputs& outputs, const PerformanceOrder& order,
                const TracedBars& traces, const PlaybackPreferences& preferences);

    std::vector<MIDIPatch> Find(int stave);

private:
    const Music& music_;
    const PerformanceOrder& order_;
    const TracedBars& traces_;
    const LibraryPlayback libraries_;
    const std::unique_ptr<PreparedLibraries> preparedLibraries_;
    MIDIRenderer follower_; // knows what the texts mean
};
