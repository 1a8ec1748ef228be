#pragma once

#include <cstdint>
#include <optional>

// Microseconds of the system's steady clock.
using StreamTime = int64_t;
constexpr StreamTime kMillisecond = 1000;
constexpr StreamTime kNever = INT64_MAX;

// Turns the ticks of the music, 256 to a quarter note, into time under the tempo and speed in
// force. It knows how far the music has been given times, and goes on from there, so that neither
// late steps nor rounding add up.
class PlaybackClock {
public:
    static constexpr uint32_t kFirstTempo = 500'000; // 120 quarter notes a minute

    // The limit is in milliseconds at speed 100. The clock stands still until Resume.
    void Reset(std::optional<uint32_t> limit, int speedPercent);
    void Pause(StreamTime now);
    void Resume(StreamTime now);

    void SetTempo(uint32_t microsecondsPerQuarter) { tempo_ = microsecondsPerQuarter; }
    void SetSpeed(int percent, StreamTime now);
    uint32_t GetTempo() const { return tempo_; }
    int GetSpeed() const { return speed_; }
    double GetQuartersPerMinute() const; // as heard

    void Advance(int32_t ticks);
    StreamTime GetEnd() const { return end_; } // of the ticks so far; kNever while it stands still
    int32_t GetTicksAt(StreamTime time) const;
    bool IsPastLimit() const;

private:
    StreamTime GetLength(int64_t ticks) const;

    uint32_t tempo_ = kFirstTempo; // microseconds to a quarter note
    int speed_ = 100;              // percent
    std::optional<uint32_t> limit_;
    int64_t ticks_ = 0;
    int64_t nominal_ = 0; // microseconds at speed 100
    StreamTime end_ = kNever;
    StreamTime remaining_ = 0; // when the clock was stopped
};
