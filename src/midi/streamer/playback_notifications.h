#pragma once

#include "gui/application/message_poster.h"
#include "midi/streamer/playback_clock.h"
#include "sounds/event_block.h"

#include <deque>
#include <functional>
#include <map>
#include <mutex>

class PlayOutputListener;

// Something that the player is told on the thread of the windows.
struct PlaybackNotification {
    enum class Kind {
        BlockPlayed,
        Position,
        EndOfRange,
        TimeCode,
        Tempo,
        BarStart,
        BarEnd,
        Level,
        DeviceFailed,
    };

    Kind kind = Kind::EndOfRange;
    int64_t value = 0; // a time code, a bar marker, a level from 0 to 127 or an error's code
    int32_t staveIndex = 0;
    int32_t playedBar = 0;
    int16_t bar = 0;
    int16_t position = 0;
    float beatsPerMinute = 0;
    EventBlock::Label block{};
};

// What the application is posted, with an error's code, when music ends for want of its device.
constexpr intptr_t kPlaybackFailed = 1;

// Brings the player what the playback thread has to say. Of the staves' levels, which come by the
// hundred, it keeps the last of each; all else arrives, in order.
class PlaybackNotifications : private PostReceiver {
public:
    using Now = StreamTime (*)();
    PlaybackNotifications(PlayOutputListener& listener, Now now);
    ~PlaybackNotifications() override;

    void Push(const PlaybackNotification& notification);
    void Clear(); // of what an earlier play has left

    // On the thread of the windows; for at most 50 ms, the rest follows by itself.
    void Deliver();

private:
    struct Waiting {
        PlaybackNotification notification;
        StreamTime time;
    };
    void Post(); // with the lock held
    void OnPost(int code, void* data, intptr_t value) override;
    void Dispatch(const PlaybackNotification& notification, bool isLate);
    void DeliverLevels();

    PlayOutputListener& listener_;
    const Now now_;
    MessagePoster poster_;
    bool isDelivering_ = false;

    std::mutex mutex_; // of the rest
    std::deque<Waiting> waiting_;
    std::map<int, Waiting> levels_; // by stave
    bool isPosted_ = false;
};
