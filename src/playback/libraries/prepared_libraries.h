#pragma once

#include "playback/libraries/playback_overlay.h"
#include "playback/libraries/played_times.h"
#include "score/playback/playback_dictionary.h"

#include <memory>

class StaveOutputs;
class StaveSoundState;
class TracedBars;
class VellomarSoundsPlaybackManager;

// What the sample libraries of a score's staves are told while it is played in one order. It is
// worked out as the bars are asked for, and holds until the score is edited.
class PreparedLibraries {
public:
    using Managers = std::vector<std::unique_ptr<VellomarSoundsPlaybackManager>>;

    // All of these have to outlive it.
    PreparedLibraries(const Managers& managers, const Music& music, const StaveOutputs& outputs,
                      const PerformanceOrder& order);
    PreparedLibraries(const PreparedLibraries&) = delete;
    PreparedLibraries& operator=(const PreparedLibraries&) = delete;
    ~PreparedLibraries();

    // Playing starts there and goes on. What comes before is followed only where it leaves traces,
    // which is why this has to be said before anything is asked.
    void StartAt(int playedBar, const TracedBars& traces);
    // Null when the stave belongs to no library, or the place to no order.
    const PlayedBarChanges* Find(const Stave& stave, int playedBar);

private:
    struct PreparedStave {
        int index;
        const VellomarSoundsPlaybackManager& manager;
        std::unique_ptr<StaveSoundState> state;
    };

    const PlaybackDictionary words_;
    const PlayedTimes times_;
    PlaybackOverlay overlay_;
    std::vector<PreparedStave> staves_;
    int next_ = 1; // the first bar of the order that wasn't gone through
    int firstWhole_ = 0;
    const TracedBars* traces_ = nullptr; // for the bars before that one
};
