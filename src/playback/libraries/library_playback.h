#pragma once

#include "playback/libraries/prepared_libraries.h"
#include "playback/libraries/vellomar_sounds_playback_manager.h"

#include <memory>

class PlayOutput;
struct PlaybackPreferences;
struct SoundRequest;

// The sample libraries that scores can be played with.
class LibraryPlayback {
public:
    explicit LibraryPlayback(const PlaybackPreferences& preferences); // they have to outlive it

    // For the staves that play through a library; null when none does. All of these have to
    // outlive the answer, as this does.
    std::unique_ptr<PreparedLibraries> Prepare(const Music& music, const StaveOutputs& outputs,
                                               const PerformanceOrder& order) const;
    // Brings their instruments back to ordinary playing.
    void Finish(const Music& music, const StaveOutputs& outputs, PlayOutput& output) const;

    // Some sounds have to be told how loud they are before a note is played for itself: by the
    // modulation wheel.
    static bool NeedsVolume(const Stave& stave, const SoundRequest& sound,
                            const StaveOutputs& outputs);
    static void SendVolume(const Stave& stave, const SoundRequest& sound, int volume,
                           const StaveOutputs& outputs, PlayOutput& output);

private:
    const PlaybackPreferences& preferences_;
    PreparedLibraries::Managers managers_;
};
