#pragma once

#include "midi/streamer/playback_clock.h"
#include "platform/types.h"

#include <condition_variable>
#include <functional>
#include <mutex>

// The thread on which music leaves. It sleeps until the next message is due.
class PlaybackThread {
public:
    using Tick =
        std::function<StreamTime()>; // does what is due, and answers when it wants to go on
    explicit PlaybackThread(Tick tick);
    ~PlaybackThread(); // waits for its end
    PlaybackThread(const PlaybackThread&) = delete;
    PlaybackThread& operator=(const PlaybackThread&) = delete;

    void Wake(); // something else may be due
    // While music plays it goes before all others.
    void SetPlaying(bool isPlaying);

    static StreamTime Now();

private:
    void Run();

    Tick tick_;
    std::mutex mutex_;
    std::condition_variable changed_;
    bool isWoken_ = false;
    bool isEnding_ = false;
    HANDLE thread_;
};
