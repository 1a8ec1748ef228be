/*
 * Runs a callback on a thread of its own and sleeps until the time that the callback returned, or
 * until Wake.
 */
#include "midi/streamer/playback_thread.h"

#include "core/logging/diagnostics_options.h"
#include "platform/time.h"

#include <chrono>

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::microseconds;

} // namespace

PlaybackThread::PlaybackThread(Tick tick) : tick_(std::move(tick)) {
    const THREADPROC run = [](void* self) -> DWORD {
        static_cast<PlaybackThread*>(self)->Run();
        return 0;
    };
    // Created suspended, so that thread_ is set and the priority chosen before the first tick.
    thread_ = CreateThread(nullptr, 0, run, this, CREATE_SUSPENDED, nullptr);
    SetPlaying(false);
    ResumeThread(thread_);
}

// A tick under way is finished first. Called on the playback thread itself, this would wait for
// ever.
PlaybackThread::~PlaybackThread() {
    {
        const std::lock_guard lock(mutex_);
        isEnding_ = true;
        changed_.notify_all();
    }
    WaitForSingleObject(thread_, INFINITE);
    CloseHandle(thread_);
}

void PlaybackThread::Wake() {
    const std::lock_guard lock(mutex_);
    isWoken_ = true;
    changed_.notify_all();
}

void PlaybackThread::SetPlaying(bool isPlaying) {
    constexpr auto kGroup = DiagnosticsGroup::WindowsOptions;
    // Read once, at the first call; later changes to the options have no effect.
    static const int playing =
        GetDiagnosticsInt(kGroup, u"PlaybackThreadPriority", THREAD_PRIORITY_TIME_CRITICAL);
    static const int idle =
        GetDiagnosticsInt(kGroup, u"PlaybackThreadIdlePriority", THREAD_PRIORITY_LOWEST);
    SetThreadPriority(thread_, isPlaying ? playing : idle);
}

StreamTime PlaybackThread::Now() {
    return std::chrono::duration_cast<microseconds>(Clock::now().time_since_epoch()).count();
}

void PlaybackThread::Run() {
    std::unique_lock lock(mutex_);
    while (!isEnding_) {
        // Cleared before the tick, which runs without the lock. A Wake during the tick thus sets
        // it again, and the wait below returns at once.
        isWoken_ = false;
        lock.unlock();
        const StreamTime next = tick_();
        lock.lock();
        const auto isCalled = [this] { return isWoken_ || isEnding_; };
        if (next == kNever)
            changed_.wait(lock, isCalled);
        else
            changed_.wait_until(lock, Clock::time_point(microseconds(next)), isCalled);
    }
}
