/*
 * Answers what state a stave is in at any place, by following it from a kept state instead of from
 * its start. GetPlayState holds two further states, for the start of the bar last asked for and
 * for a position in it, so that asking there again costs little. ScorePlayStateCache has one such
 * cache for each stave and a renderer that they share, and cuts them back or rebuilds them after
 * an edit.
 */
#include "playback/states/play_state_cache.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

const StavePlayState& StavePlayStateCache::GetPlayState(int bar, int16_t position,
                                                        MIDIRenderer& follower) {
    bar = std::clamp(bar, 0, stave_.GetNumBarEntries() - 1);
    if (bar != bar_) {
        barState_ = MakeState(bar, follower);
        bar_ = bar;
        positionState_ = nullptr;
    }
    if (!positionState_ || position != position_) {
        // A copy is followed, so that barState_ stays at the start of the bar for other positions.
        auto state = std::make_unique<StavePlayState>(*barState_);
        follower.Follow(*state, {.bar = bar, .start = kBarStart, .end = position});
        positionState_ = std::move(state);
        position_ = position;
    }
    return *positionState_;
}

// At most so many bars are followed as lie between two kept states, once they are known.
std::unique_ptr<const StavePlayState> StavePlayStateCache::MakeState(int bar,
                                                                     MIDIRenderer& follower) {
    if (kept_.empty()) kept_.push_back(std::make_unique<StavePlayState>(stave_));
    // With states kept for bars 0 and 30, bar 95 starts from 30 and follows bars 30 to 94, keeping
    // 60 and 90 on the way; bar 100 then starts from 90.
    const int index = std::min(bar / kInterval, static_cast<int>(kept_.size()) - 1);
    auto state = std::make_unique<StavePlayState>(*kept_[index]);
    for (int i = index * kInterval; i < bar;) {
        follower.Follow(*state, {.bar = i});
        if (++i == static_cast<int>(kept_.size()) * kInterval)
            kept_.push_back(std::make_unique<StavePlayState>(*state));
    }
    return state;
}

void StavePlayStateCache::InvalidateFrom(int bar) {
    // Bar 65 gives 3: the states at bars 0, 30 and 60 stay, as they hold nothing of bar 65.
    const size_t left = bar / kInterval + 1; // states at or before the bar
    if (kept_.size() > left) kept_.resize(left);
    // The state at the start of the changed bar itself still holds.
    if (bar_ > bar) bar_ = -1;
    positionState_ = nullptr;
}

ScorePlayStateCache::ScorePlayStateCache(const Music& music,
                                         std::unique_ptr<const StaveOutputs> outputs)
    : music_(music), outputs_(std::move(outputs)) {
    Restart();
}

void ScorePlayStateCache::Restart() {
    follower_ = std::make_unique<MIDIRenderer>(music_, *outputs_, MIDIRenderer::Purpose::Playing);
    // The caches refer to staves, so they are made anew from the present ones.
    staves_.clear();
    for (const auto& stave : music_.Staves())
        staves_.emplace_back(*stave);
}

const StavePlayState& ScorePlayStateCache::GetPlayState(int stave, int bar, int16_t position) {
    return staves_[stave].GetPlayState(bar, position, *follower_);
}

void ScorePlayStateCache::OnScoreChanged(const EditContext& edit) {
    const ChangedBars& changes = edit.Changes();
    if (changes.InstrumentsChanged() || changes.StavesReordered() || changes.OptionsChanged() ||
        changes.StavePlaybackChanged() || staves_.size() != music_.Staves().size())
        return Restart();
    for (StavePlayStateCache& stave : staves_)
        stave.InvalidateFrom(changes.FirstChangedInEdit());
}
