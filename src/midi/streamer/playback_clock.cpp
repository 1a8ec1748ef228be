/*
 * Keeps the time at which the music handed out so far will end. Advance moves that end on, Pause
 * turns it into a remaining length and Resume turns it back.
 */
#include "midi/streamer/playback_clock.h"

#include "score/bars/bar_position.h"

#include <algorithm>
#include <cmath>

void PlaybackClock::Reset(std::optional<uint32_t> limit, int speedPercent) {
    *this = PlaybackClock();
    limit_ = limit;
    // At least 1, because lengths are divided by the speed.
    speed_ = std::max(speedPercent, 1);
}

void PlaybackClock::Pause(StreamTime now) {
    if (end_ == kNever) return;
    remaining_ = std::max<StreamTime>(end_ - now, 0);
    end_ = kNever;
}

void PlaybackClock::Resume(StreamTime now) {
    if (end_ == kNever) end_ = now + remaining_;
}

void PlaybackClock::SetSpeed(int percent, StreamTime now) {
    const int old = speed_;
    speed_ = std::max(percent, 1);
    // Only the part still to come is rescaled: 600 ms left at speed 100 become 300 ms at 200.
    if (end_ == kNever)
        remaining_ = remaining_ * old / speed_;
    else if (end_ > now)
        end_ = now + (end_ - now) * old / speed_;
}

double PlaybackClock::GetQuartersPerMinute() const {
    return 60e6 / std::max(tempo_, 1u) * speed_ / 100;
}

void PlaybackClock::Advance(int32_t ticks) {
    ticks_ += ticks;
    nominal_ += ticks * static_cast<int64_t>(tempo_) / kQuarterNote;
    end_ += GetLength(ticks);
}

// 128 ticks at tempo 500000 and speed 50 last 500000 microseconds.
StreamTime PlaybackClock::GetLength(int64_t ticks) const {
    return ticks * tempo_ * 100 / (kQuarterNote * speed_);
}

// Counts back from the end: with 250 ms left at 500 ms a quarter, it is 128 ticks before ticks_.
int32_t PlaybackClock::GetTicksAt(StreamTime time) const {
    const StreamTime toEnd = end_ == kNever ? remaining_ : end_ - time;
    const double ticks = static_cast<double>(toEnd) /
                         std::max(GetLength(kQuarterNote), StreamTime{1}) * kQuarterNote;
    return static_cast<int32_t>(ticks_ - std::lround(ticks));
}

bool PlaybackClock::IsPastLimit() const {
    return limit_ && nominal_ / kMillisecond > *limit_;
}
