#include "playback/libraries/prepared_libraries.h"

#include "playback/libraries/stave_sound_state.h"
#include "playback/libraries/vellomar_sounds_playback_manager.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/stave.h"

#include <algorithm>

PreparedLibraries::PreparedLibraries(const Managers& managers, const Music& music,
                                     const StaveOutputs& outputs, const PerformanceOrder& order)
    : words_(music.GetPlaybackData().staveKeywords), times_(music, order) {
    for (const auto& stave : music.Staves())
        for (const auto& manager : managers) {
            if (!manager->UsesLibrary(*stave, outputs)) continue;
            staves_.push_back(
                {*manager, std::make_unique<StaveSoundState>(*stave, outputs, manager->GetTables(),
                                                             words_, times_, overlay_)});
            manager->BeginStave(*staves_.back().state);
        }
}

PreparedLibraries::~PreparedLibraries() = default;

// Notes that were recorded early can reach into the bar before theirs.
const PlayedBarChanges* PreparedLibraries::Find(const Stave& stave, int playedBar) {
    const int last = std::min(playedBar + 1, times_.GetOrder().GetCount() - 1);
    for (; next_ <= last; ++next_)
        for (const PreparedStave& each : staves_)
            each.manager.ProcessBar(next_, *each.state);
    return overlay_.Find(stave, playedBar);
}
