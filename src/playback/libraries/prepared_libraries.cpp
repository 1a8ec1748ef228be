/*
 * Pairs staves with the managers that use their library, and has the managers write into one
 * overlay as playback asks for bars. Find goes through the order with a counter that moves
 * forward, so a bar is processed once and later questions are answered from the overlay.
 */
#include "playback/libraries/prepared_libraries.h"

#include "playback/libraries/stave_sound_state.h"
#include "playback/libraries/vellomar_sounds_playback_manager.h"
#include "playback/states/traced_bars.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"

#include <algorithm>

PreparedLibraries::PreparedLibraries(const Managers& managers, const Music& music,
                                     const StaveOutputs& outputs, const PerformanceOrder& order)
    : words_(music.GetPlaybackData().staveKeywords), times_(music, order) {
    for (int i = 0; i < music.GetNumStaves(); ++i)
        for (const auto& manager : managers) {
            const Stave& stave = music.GetStaveAt(i);
            if (!manager->UsesLibrary(stave, outputs)) continue;
            // The state keeps references to words_, times_ and overlay_, which is why those
            // members are declared before staves_ and outlive it.
            staves_.push_back(
                {i, *manager,
                 std::make_unique<StaveSoundState>(stave, outputs, manager->GetTables(), words_,
                                                   times_, overlay_)});
            manager->BeginStave(*staves_.back().state);
        }
}

// Defined here because the unique_ptr needs the complete StaveSoundState to delete it, and the
// header only declares that class.
PreparedLibraries::~PreparedLibraries() = default;

// A melody goes on from the notes of the bar before.
void PreparedLibraries::StartAt(int playedBar, const TracedBars& traces) {
    firstWhole_ = playedBar - 1;
    traces_ = &traces;
}

// Notes that were recorded early can reach into the bar before theirs.
const PlayedBarChanges* PreparedLibraries::Find(const Stave& stave, int playedBar) {
    const int last = std::min(playedBar + 1, times_.GetOrder().GetCount() - 1);
    // Bars have to come in order, since the state of a stave carries over from one to the next.
    for (; next_ <= last; ++next_)
        for (const PreparedStave& each : staves_)
            if (next_ >= firstWhole_ || times_.IsReturnedTo(times_.GetOrder()[next_].bar) ||
                traces_->HasTraces(each.index, times_.GetOrder()[next_].bar))
                each.manager.ProcessBar(next_, *each.state);
    return overlay_.Find(stave, playedBar);
}
