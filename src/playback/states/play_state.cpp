/*
 * Keeps a place in the music and the effects that last beyond it. ProcessEffects performs new ones
 * and stores those whose Perform returns true; ExpireEffects and FinishEffects take them out
 * again, with Finish called on each before it goes.
 */
#include "playback/states/play_state.h"

#include "core/logging/exceptions.h"
#include "score/bars/bar.h"

#include <algorithm>

const Bar& PlayState::GetBar() const {
    if (!bar_) throw Exception(String(u"No bar set in play state - this is a bug"));
    return *bar_;
}

int PlayState::GetBarNumber() const {
    return bar_ ? bar_->GetIndex() : 0;
}

int32_t PlayState::GetBarTime() const {
    return bar_ ? bar_->GetStartPosition() : 0;
}

int PlayState::GetBarLength() const {
    return bar_ ? bar_->GetLength() : 0;
}

PlayTime PlayState::GetTime() const {
    // Brings kBarStart and kBarEnd into the bar's own range; without a bar both parts are 0.
    return {GetBarTime(), std::clamp<int>(position_, 0, GetBarLength())};
}

void PlayState::Reset() {
    // Effects still active are dropped here without a call to Finish.
    active_.Clear();
    bar_ = nullptr;
    position_ = 0;
}

void PlayState::ProcessEffects(PlaySet effects, MIDIRenderer& renderer, bool sounds) {
    for (auto& effect : effects) {
        if (!effect->HasTime()) effect->SetTime(GetTime());
        if (Perform(*effect, renderer, sounds)) active_.Insert(std::move(effect));
    }
}

void PlayState::ExpireEffects(MIDIRenderer& renderer, bool sounds) {
    if (active_.IsEmpty()) return;
    const PlayTime now = GetTime();
    active_.RemoveIf([&](const auto& effect) {
        if (!effect->IsExpired(now)) return false;
        Finish(*effect, renderer, sounds);
        return true;
    });
}

void PlayState::FinishEffects(MIDIRenderer& renderer, bool (*areMeant)(const PlayEffect&)) {
    active_.RemoveIf([&](const auto& effect) {
        if (!areMeant(*effect)) return false;
        Finish(*effect, renderer, true);
        return true;
    });
}

void PlayState::FinishEffects(MIDIRenderer& renderer) {
    // Taken out first, so that Finish can touch the active set without disturbing this loop.
    PlaySet active = std::move(active_);
    active_.Clear();
    for (auto& effect : active)
        Finish(*effect, renderer, true);
}
