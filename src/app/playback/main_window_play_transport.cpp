// What the transport and remote controls do beside starting and stopping: speed and winding.

#include "app/playback/vellomar_main_window_play.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "document/open_score.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

#include <algorithm>

namespace {

// Winding: percent of the speed while it plays, and steps of a time while it stands.
constexpr int kWindSpeed = 175;
// A stage holds once the button has been down for longer than its time. The table goes from the
// longest time to the shortest, because the first match is taken.
struct WindStage {
    int after; // ms
    int speedPercent;
    int steps;
};
constexpr WindStage kWindStages[] = {{3000, 800, 8}, {1500, 600, 2}, {-1, kWindSpeed, 1}};

// A slider snaps to the written speed.
constexpr int kNearly = 10; // percent

// After 2000 ms the first stage fails (2000 > 3000) and the second holds: 600 percent, 2 steps.
// The last stage's -1 matches 0 and above, so the search finds one for any time the timer tells.
const WindStage& GetWindStage(int milliseconds) {
    return *std::find_if(std::begin(kWindStages), std::end(kWindStages),
                         [&](const WindStage& stage) { return milliseconds > stage.after; });
}

} // namespace

// The state is stored before anyone is told, and an equal one ends here, so a listener that sets
// the same state again starts no endless round. Listeners are handed state_ itself, so later ones
// get the newest.
void VellomarMainWindowPlay::SetTransportState(const TransportState& state) {
    if (state == state_) return;
    state_ = state;
    const std::vector<TransportHostCallback*> listeners = listeners_; // they may leave meanwhile
    for (TransportHostCallback* const listener : listeners)
        if (std::find(listeners_.begin(), listeners_.end(), listener) != listeners_.end())
            listener->TransportChanged(state_);
}

void VellomarMainWindowPlay::AddTransportListener(TransportHostCallback& listener) {
    listeners_.push_back(&listener);
}

void VellomarMainWindowPlay::RemoveTransportListener(TransportHostCallback& listener) {
    std::erase(listeners_, &listener);
}

void VellomarMainWindowPlay::SetSpeed(int percent) {
    // 91 to 109 become 100; 90 and 110 stay.
    if (percent > 100 - kNearly && percent < 100 + kNearly) percent = 100;
    if (score_) score_->GetMusic().GetPlaybackData().options.SetPlaybackTempoPercent(percent);
    SetTransportState({state_.isPlaying, state_.wind, percent});
    if (!IsStopped()) player_.SetSpeed(percent);
    window_.GetObservers().PlaybackSpeedChanged(percent);
}

void VellomarMainWindowPlay::SetWindMode(WindMode mode) {
    if (mode == state_.wind || !score_) return;
    if (mode != WindMode::Normal && recorder_.IsRecording()) return;
    SetTransportState({state_.isPlaying, mode, state_.speedPercent});
    if (IsPaused()) return;

    player_.SetDirection(mode == WindMode::Rewind);
    const int factor = mode == WindMode::Normal ? 100 : kWindSpeed;
    // At a speed of 150 this gives 150 * 175 / 100 = 262. While stopped, the timer moves the line
    // instead.
    if (IsPlaying()) player_.SetSpeed(state_.speedPercent * factor / 100);
    if (mode == WindMode::Normal)
        timer_.Stop();
    else
        timer_.Start();
}

void VellomarMainWindowPlay::OnWinding(int milliseconds) {
    if (!score_) return timer_.Stop();
    const WindStage& stage = GetWindStage(milliseconds);
    if (IsPlaying()) return player_.SetSpeed(state_.speedPercent * stage.speedPercent / 100);

    // The timer comes every 100 ms and a step is a fifth of a second, so one step moves the line
    // at twice real time and eight at sixteen times.
    const int64_t distance = kStep * stage.steps;
    const int64_t now = GetLineTime();
    ScoreDataCache& times = *score_->GetScoreDataCache();
    // The first time need not be 0, so it is reckoned back from the end.
    const int64_t start = times.EndTime() - times.Duration();
    const int64_t time = state_.wind == WindMode::Rewind ? now - distance : now + distance;
    SetTime(time);
    if (time <= start || time >= times.EndTime()) SetWindMode(WindMode::Normal);
}

// From a MIDI device.
bool VellomarMainWindowPlay::OnRemoteCommand(const RemoteCommand& command) {
    if (command.kind == RemoteCommand::Kind::Transport) return OnTransportCommand(command);
    if (command.kind != RemoteCommand::Kind::Speed) return false;
    constexpr int kSlowest = 10, kFastest = 200, kHighest = 127;
    // 127 gives 127 * 199 / 127 + 1 = 200; 64 gives 101, which SetSpeed snaps to 100; 0 gives 1,
    // raised to 10.
    SetSpeed(std::clamp(command.first * (kFastest - 1) / kHighest + 1, kSlowest, kFastest));
    return true;
}

bool VellomarMainWindowPlay::OnTransportCommand(const RemoteCommand& command) {
    if (!score_) TakeView(window_.GetCurrentView());
    switch (command.first) {
    case RemoteCommand::Play:
        PlayOrStop();
        return true;
    case RemoteCommand::Stop:
        Stop();
        return true;
    case RemoteCommand::Rewind:
        // A value other than 0 begins the winding and 0 ends it.
        SetWindMode(command.second ? WindMode::Rewind : WindMode::Normal);
        return true;
    case RemoteCommand::FastForward:
        SetWindMode(command.second ? WindMode::FastForward : WindMode::Normal);
        return true;
    default:
        return false;
    }
}
