/*
 * Carries notifications from the thread that pushes them to the listener on the thread of the
 * windows. Push stores them with their time under the lock and posts one message; OnPost then lets
 * Deliver empty the queue. The listener is called without the lock, so it may push or clear in its
 * turn. Levels are handed over after the queue, and how long an entry has waited decides whether
 * it counts as late.
 */
#include "midi/streamer/playback_notifications.h"

#include "core/application_hook.h"
#include "core/logging/errors.h"
#include "playback/player/play_output_listener.h"

#include <utility>

namespace {

constexpr StreamTime kLate = 50 * kMillisecond;
constexpr StreamTime kLongestTurn = 50 * kMillisecond;

struct Turn {
    bool& isDelivering;
    ~Turn() { isDelivering = false; } // also when the player throws
};

} // namespace

PlaybackNotifications::PlaybackNotifications(PlayOutputListener& listener, Now now)
    : listener_(listener), now_(now), poster_(1) {}

PlaybackNotifications::~PlaybackNotifications() = default;

void PlaybackNotifications::Push(const PlaybackNotification& notification) {
    const std::lock_guard lock(mutex_);
    // A new level replaces the stave's old one, time included, so its age is that of the latest.
    if (notification.kind == PlaybackNotification::Kind::Level)
        levels_[notification.staveIndex] = {notification, now_()};
    else
        waiting_.push_back({notification, now_()});
    Post();
}

// A message already posted stays on its way; it then finds nothing to deliver.
void PlaybackNotifications::Clear() {
    const std::lock_guard lock(mutex_);
    waiting_.clear();
    levels_.clear();
}

// At most one message is under way at a time, however many notifications come in.
void PlaybackNotifications::Post() {
    if (!std::exchange(isPosted_, true)) poster_.Post(this, 0);
}

void PlaybackNotifications::OnPost(int, void*, intptr_t) {
    {
        const std::lock_guard lock(mutex_);
        // Cleared before the delivery, so that a Push during it posts a new message.
        isPosted_ = false;
    }
    Deliver();
}

void PlaybackNotifications::Deliver() {
    // The outer call goes on with the queue, so nothing is lost by returning.
    if (std::exchange(isDelivering_, true)) return; // the player let messages in
    const Turn turn{isDelivering_};
    const StreamTime start = now_();
    for (;;) {
        Waiting next;
        {
            const std::lock_guard lock(mutex_);
            if (waiting_.empty()) break;
            // Copied and taken out under the lock, which is released before the listener is
            // called: std::mutex must not be locked twice by one thread.
            next = waiting_.front();
            waiting_.pop_front();
        }
        Dispatch(next.notification, now_() - next.time >= kLate);
        // The time is checked after the dispatch, so each turn delivers at least one entry if
        // there is one. Afterwards the windows get their share before the posted message
        // continues.
        if (now_() - start < kLongestTurn) continue;
        const std::lock_guard lock(mutex_);
        Post();
        break;
    }
    DeliverLevels();
}

void PlaybackNotifications::DeliverLevels() {
    std::map<int, Waiting> levels;
    {
        const std::lock_guard lock(mutex_);
        levels.swap(levels_);
    }
    // A level that has waited 50 ms or more is dropped instead of being shown late.
    for (const auto& [stave, level] : levels)
        if (now_() - level.time < kLate)
            listener_.OnStaveLevel(stave, static_cast<int>(level.notification.value));
}

void PlaybackNotifications::Dispatch(const PlaybackNotification& notification, bool isLate) {
    using Kind = PlaybackNotification::Kind;
    switch (notification.kind) {
    case Kind::BlockPlayed: {
        const PlayerState state = listener_.GetState();
        // Also during a pause: without new blocks the music would end after it.
        if (state == PlayerState::Playing || state == PlayerState::Reversed ||
            state == PlayerState::Paused)
            listener_.OnBlockPlayed(notification.block);
        break;
    }
    case Kind::Position:
        listener_.OnPosition(notification.playedBar, notification.bar, notification.position,
                             isLate);
        break;
    case Kind::EndOfRange:
        listener_.OnEndOfRange();
        break;
    case Kind::TimeCode:
        listener_.OnTimeCode(notification.value, isLate);
        break;
    case Kind::Tempo:
        listener_.ReportTempo(notification.beatsPerMinute);
        break;
    case Kind::BarStart:
        listener_.OnBarStart(static_cast<int32_t>(notification.value));
        break;
    case Kind::BarEnd:
        listener_.OnBarEnd(static_cast<int32_t>(notification.value));
        break;
    case Kind::Level:
        break; // see DeliverLevels
    case Kind::DeviceFailed:
        LogErrorf(u"MIDI output failed with error %d", notification.value);
        listener_.OnEndOfRange(); // nothing would be heard
        PostToApplication(kPlaybackFailed, notification.value);
        break;
    }
}
